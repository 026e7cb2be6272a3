// What exists once in a process: the standard units, the key store through which a main routine tells the start-up
// its files, and what the program tells of itself.
#pragma once

#include <string>
#include <string_view>

#include "records/file.h"

namespace frame {

/// The unit of the input file, and the unit of the print file, which also takes all messages.
struct Units {
    int input = 5;
    int print = 6;
};
Units STDUNI();
void STDUNI(Units units);
/// The file on the print unit.
records::File& print_file();

/// The key store: settings that pass between a main routine, the start-up and the libraries. Keys are compared exactly.
/// A new key beyond the 100th is ignored. The start-up reads
///   INPNAME  the input file; none is opened when it is missing
///   OUTNAME  the print file; NOOPEN opens none, a missing key takes the program's name and ".MLG"
void PUTGET(std::string_view key, std::string_view value);  ///< stores
std::string PUTGET(std::string_view key);                   ///< the value; empty when the key is missing

/// What a program tells of itself, for the run header.
struct Identity {
    std::string program;  ///< "KORVA"
    std::string title;
    std::string version;   ///< "9.1-02"
    std::string update;    ///< implementation update
    std::string notes;     ///< special notes for this version
    std::string released;  ///< "28-APR-2014"
};
/// The date on which the program was built, 28-APR-2014. `built` is __DATE__.
std::string release_date(std::string_view built);

/// The program's name as the start-up stored it; a name that is not blank is stored.
std::string PRGNAM();
void PRGNAM(std::string_view name);

/// Whether the argument RUN-MODE is BATCH.
bool RUNMOD();

}  // namespace frame
