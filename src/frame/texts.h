// Small services on texts: trimming, numbers to text and back, and the look-up of abbreviated names.
// Blanks and NUL characters at the end of a text never count.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace frame {

/// Length without trailing blanks and NULs.
int LENTRM(std::string_view text);
/// The text without them.
inline std::string_view trimmed(std::string_view text) { return text.substr(0, std::size_t(LENTRM(text))); }

/// The letters a to z in upper case, whatever the locale.
char UPCHAR(char letter);
std::string UPCASE(std::string_view text);

/// The pieces of a text between blanks.
std::vector<std::string> words_of(std::string_view text);

/// Column (from 1) of the first character that is neither blank nor NUL: NBLPOS gives -1 when there is none, FIRSTC
/// the length and one.
int NBLPOS(std::string_view text);
int FIRSTC(std::string_view text);

/// Appends to a text after its last non-blank character and `nblank` blanks.
void ADDTXT(std::string& text, int nblank, std::string_view add);
void ADDINT(std::string& text, int nblank, std::int64_t value);

/// An integer as text. The first letter of `just` tells how it stands in the field: C centred, R to the right, Z to the
/// right behind zeros; any other letter ("Left") gives the number alone. Asterisks fill a field that is too narrow.
std::string JUSINT(std::int64_t value, std::string_view just = "Left", int width = 0);

/// A real as text: by `form` "Pretty" as short as `ndig` significant digits allow (0: six), "1.5", "2.5E+07"; or by a
/// layout "(F8.3)". `just` is C, R or Left as in JUSINT. Asterisks when it does not fit the width.
std::string REATXT(real value, std::string_view just, std::string_view form, int ndig, int width);

/// The number that a text holds; 0 for an empty one. Status -3: no digit; else the status of the conversion.
double TXTDBL(std::string_view text, Status& status);
/// The same cut to an integer. Status -2: it had a fraction; -1: beyond the integers, the nearest one is returned.
int TXTINT(std::string_view text, Status& status);

/// Edits a text of fixed length in place, by the first letters of `mode`:
///   Upper, LOwer; LEft, Right, Centre (to the left of the middle, "CentreL" to the right of it);
///   Initial capitals; H+ blanks to hyphens, H- back; T- tabs to blanks; ":Xabc" takes the characters a, b, c out.
void TXTMOD(std::string& text, std::string_view mode);

/// Position (from 1) of a name in a list, without regard to case. An exact match wins, else an abbreviation that fits
/// one entry only; each word between hyphens may be abbreviated by itself (P-F is PLOT-FORMAT), and one that fits and
/// is as long as its entry counts as exact. 0: none; -n: n entries fit.
int LOOKNM(std::string_view name, std::span<const std::string> list);

/// Whether a text matches a pattern: "*" stands for any run of characters, "&" for exactly one.
bool WILDCM(std::string_view text, std::string_view pattern);

}  // namespace frame
