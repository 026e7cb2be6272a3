// Dates as texts, in digits (20140305) and with the name of the month (05-MAR-2014). The names are English in every
// locale. The time of day is platform::NOWTIM.
#pragma once

#include <string>
#include <string_view>

namespace frame {

/// Today's date, 05-MAR-2014.
std::string TODAY();

/// A date in the other of its two forms: YYMMDD and DD-MON-YY, CCYYMMDD and DD-MON-CCYY. Empty when it is in none.
std::string DATCNV(std::string_view date);

/// What `operation` asks of a date in either of the forms with a century; -1 when a date can't be read.
///   JULIAN  its day number
///   DIF     its day number less that of `other`
///   FORMAT  1 when it is in digits, 2 when it has the name of the month
///   LONG, SHORT  0, and `converted` gets it as DD-MON-CCYY or as CCYYMMDD
int DATOPS(std::string_view operation, std::string_view date, std::string_view other = {},
           std::string* converted = nullptr);

}  // namespace frame
