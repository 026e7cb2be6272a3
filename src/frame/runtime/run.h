// Start and end of a run: the standard units, the key store through which a main routine tells the start-up its
// files, and the start-up and windup that every program shares.
//
//     PUTGET("INPNAME", "KORVA1.FEM");  PUTGET("OUTNAME", "KORVA1.LIS");
//     PRGINI(identity, "LONG");  ...  PRGFIN();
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

/// The common start-up: site configuration, print file, input file, run header. A print or input file that can't be
/// opened ends the run with exit code 1. The banner styles are those of BANNER; "NONE" writes no header.
void PRGINI(const Identity& identity, std::string_view banner);

/// The common windup: closes the print file. One that could not be written to its end ends the run with exit code 1.
void PRGFIN();

/// For a file that the run can't do without: tells "Error opening KORVA1.LIS" and the text of the status on standard
/// error, and ends the run with exit code 1.
[[noreturn]] void stop_for_file(const std::string& error, IoStatus status);

/// Closes all files and ends the process. A file that could not be written to its end turns exit code 0 into 1.
[[noreturn]] void STOPEX(int code);

/// The program's name as the start-up stored it; a name that is not blank is stored.
std::string PRGNAM();
void PRGNAM(std::string_view name);

/// Whether the argument RUN-MODE is BATCH.
bool RUNMOD();

/// Marks the end of a failed run on the print unit.
void WINDUP();

}  // namespace frame
