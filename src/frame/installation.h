// The computer and the user of a run, as the run header and interface files name them.
#pragma once

#include <string>

namespace frame {

struct Installation {
    std::string name;         ///< from the site configuration, then the computer's name; at most 50 characters
    std::string processor;    ///< type of the processor
    std::string system;       ///< operating system and version
    int machine = 0;          ///< as MACHNO
    bool upper_case = false;  ///< as UPCFLG
};
/// Found out at the first call; the same throughout a run.
const Installation& INSTID();

/// A positive number that stands for the computer, the same in all of a run. Year and month when it has no network.
int MACHNO();

/// Whether the site wants the run header in upper case.
bool UPCFLG();

struct UserAccount {
    std::string user;
    std::string account;  ///< always empty: accounts are not kept here
    bool batch = false;   ///< as RUNMOD
};
UserAccount USRACC();

/// First part of the names of scratch files: directory of temporary files, user, four digits of the process number.
const std::string& SCRDIR();

}  // namespace frame
