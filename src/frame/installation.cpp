// Each answer is found out at the first call and kept, so that it is the same in all files of a run.
#include "frame/installation.h"

#include <cstdlib>

#include "frame/files.h"
#include "frame/process.h"
#include "frame/site_configuration.h"
#include "frame/texts.h"
#include "platform/system.h"

namespace frame {

const Installation& INSTID() {
    static const Installation own = [] {
        std::string name = CFGGET("GET", "INSTALLATION", 1).values[0];
        ADDTXT(name, 1, platform::COMPNM());
        // The cut to 50 comes after the computer's name is appended, so a long site name shortens
        // or loses that name, never its own beginning.
        return Installation{name.substr(0, 50), platform::CPUTYP(), platform::OSVERS(), MACHNO(), UPCFLG()};
    }();
    return own;
}

int MACHNO() {
    static const int number = [] {
        // The sign is dropped because callers expect a positive number; 0 means that the computer
        // has none to give. Then the first six characters of the date, such as 201404, serve
        // instead, and the static keeps them even if the month changes during the run.
        const int adapter = std::abs(platform::MachineNumber());
        return adapter != 0 ? adapter : std::atoi(platform::DATNUM().substr(0, 6).c_str());
    }();
    return number;
}

bool UPCFLG() { return CFGGET("GET", "LETTER-CASE", 1).values[0] == "UPPER"; }

UserAccount USRACC() { return {platform::USRNAM(), "", RUNMOD()}; }

const std::string& SCRDIR() {
    static const std::string stem = [] {
        std::string dir = platform::GETENV("TMPDIR");
        // FILNAM puts no separator between its parts, so the "/" must be there already. Without
        // TMPDIR the stem has no directory.
        if (!dir.empty() && !dir.ends_with('/')) dir += '/';
        const std::string& user = platform::USRNAM();
        // The remainder keeps the number within four digits: process 70012 gives 0012.
        return FILNAM(dir, user.empty() ? "TMP" : user, JUSINT(platform::ProcessId() % 10000, "Zero", 4));
    }();
    return stem;
}

}  // namespace frame
