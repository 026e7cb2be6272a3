/*
 * Answers questions about the clock, the machine, the user and the process by asking the operating
 * system. Times are read anew at each call, while names sit in function-local statics that the
 * first call fills, so a later change of the host name goes unseen. The texts about the machine
 * draw on one uname result, and a failed uname leaves them empty.
 */
#include "platform/system.h"

#include <pwd.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <vector>

namespace platform {

namespace {

std::string local_time(const char* form) {
    const std::time_t now = std::time(nullptr);
    std::tm parts{};
    ::localtime_r(&now, &parts);
    char text[16];
    return {text, std::strftime(text, sizeof text, form, &parts)};
}

const utsname& machine() {
    static const utsname names = [] {
        utsname got{};
        if (::uname(&got) != 0) got = {};
        return got;
    }();
    return names;
}

}  // namespace

int ElapsedCentis(int mark) {
    using namespace std::chrono;
    // The first call sets the zero point. With a step begun at 12.7 s the mark is 1200, and at
    // 15.2 s ElapsedCentis(1200) gives 1500 - 1200 = 300.
    static const auto base = steady_clock::now();
    return 100 * int(duration_cast<seconds>(steady_clock::now() - base).count()) - mark;
}

std::string DATNUM() { return local_time("%Y%m%d"); }
std::string NOWTIM() { return local_time("%H:%M:%S"); }

const std::string& COMPNM() {
    static const std::string name = machine().nodename;
    return name;
}

const std::string& CPUTYP() {
    static const std::string type = machine().machine;
    return type;
}

const std::string& OSVERS() {
    static const std::string version =
        machine().sysname[0] ? std::string(machine().sysname) + " " + machine().release : std::string();
    return version;
}

const std::string& USRNAM() {
    static const std::string name = [] {
        const passwd* user = ::getpwuid(::geteuid());
        return user ? std::string(user->pw_name) : GETENV("USER");
    }();
    return name;
}

int ProcessId() { return int(::getpid()); }

int MachineNumber() {
    namespace fs = std::filesystem;
    std::error_code error;
    std::vector<fs::path> adapters;
    for (fs::directory_iterator entry("/sys/class/net", error), end; !error && entry != end; entry.increment(error))
        if (entry->path().filename() != "lo") adapters.push_back(entry->path());
    // The directory lists adapters in no fixed order; sorting makes the same one win at each call.
    std::sort(adapters.begin(), adapters.end());
    for (const fs::path& adapter : adapters) {
        std::string address;
        std::getline(std::ifstream(adapter / "address") >> std::ws, address);
        unsigned b[6];
        if (std::sscanf(address.c_str(), "%2x:%2x:%2x:%2x:%2x:%2x", b, b + 1, b + 2, b + 3, b + 4, b + 5) != 6)
            continue;
        // The last four bytes tell the machines of one maker apart. The top bit stays clear.
        const int number = int((b[3] << 24 | b[2] << 16 | b[5] << 8 | b[4]) & 0x7fffffffu);
        // An address ending in 01:02:03:04 gives 0x02010403. One that comes out as 0 counts as
        // none, and the next adapter is tried.
        if (number != 0) return number;
    }
    return 0;
}

std::string GETENV(const std::string& name) {
    const char* value = std::getenv(name.c_str());
    return value ? value : "";
}

std::string GetErrnoText(int error) { return std::strerror(error); }

}  // namespace platform
