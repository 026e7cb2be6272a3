#include "frame/entry.h"

#include <fcntl.h>
#include <unistd.h>

#include <csignal>
#include <new>
#include <span>

#include "frame/arguments.h"
#include "frame/ending.h"

namespace frame {

namespace {

/// Opens the standard streams that were closed when the program started. A result file that took the place of one
/// would get the messages meant for it.
void complete_standard_streams() {
    int stream = 0;
    while (stream >= 0 && stream <= STDERR_FILENO) stream = ::open("/dev/null", O_RDWR);
    if (stream >= 0) ::close(stream);
}

}  // namespace

void run_program(std::string_view name, int argc, const char* const* argv, Status (*main_routine)()) {
    complete_standard_streams();
    std::set_new_handler(out_of_memory);  // in place of an exception that nobody could handle
    std::signal(SIGXFSZ, SIG_IGN);        // a file at its size limit is a failed write, which has its message
    const std::span words(argv, std::size_t(argc));
    const std::string line = join_arguments(words.subspan(words.empty() ? 0 : 1));
    ReadArguments(name, "/NOHEADER /NAME=" + std::string(name) + line);
    STOPEX(main_routine().failed() ? 1 : 0);
}

}  // namespace frame
