// Clock, names and numbers that the operating system gives. Texts that don't change in a run are asked for once; one
// that the system can't give is empty.
#pragma once

#include <string>

namespace platform {

/// Hundredths of a second since the first call, in whole seconds, less `mark`: ElapsedCentis() gives the mark of a
/// step's start, ElapsedCentis(mark) the time since then.
int ElapsedCentis(int mark = 0);

std::string DATNUM();  ///< today as CCYYMMDD
std::string NOWTIM();  ///< the time of day as HH:MM:SS

const std::string& COMPNM();  ///< computer name
const std::string& CPUTYP();  ///< processor type
const std::string& OSVERS();  ///< operating system and its version
const std::string& USRNAM();  ///< name of the user
int ProcessId();
int MachineNumber();  ///< a number from the address of the first network adapter; 0 when there is none

std::string GETENV(const std::string& name);  ///< empty when the variable is not set

/// The system's text for an error number.
std::string GetErrnoText(int error);

}  // namespace platform
