// A working directory of a test's own, so that tests may write files side by side.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

/// The test works in an empty directory while this lives; then the directory goes, with all that is in it.
class ScratchDirectory {
public:
    ScratchDirectory() : before_(std::filesystem::current_path()) {
        std::string name = std::filesystem::temp_directory_path() / "testXXXXXX";
        if (!::mkdtemp(name.data())) std::abort();
        here_ = name;
        std::filesystem::current_path(here_);
    }
    ~ScratchDirectory() {
        std::error_code ignored;
        std::filesystem::current_path(before_, ignored);
        std::filesystem::remove_all(here_, ignored);
    }
    ScratchDirectory(const ScratchDirectory&) = delete;
    ScratchDirectory& operator=(const ScratchDirectory&) = delete;

    const std::filesystem::path& path() const { return here_; }

private:
    std::filesystem::path before_, here_;
};

inline void write_file(const std::string& name, const std::string& text) {
    std::ofstream(name, std::ios::binary) << text;
}

inline std::string file_text(const std::string& name) {
    std::ifstream file(name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
