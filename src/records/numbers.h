// Numbers as text: in fields of fixed width, in the shortest form that reads back, and from text.
#pragma once

#include <cstdint>
#include <string_view>

namespace records {

// Each fills exactly `width` characters from `out`, right-justified; with asterisks when the value has no room.
// A zero before the point goes when there is no room for it, and what prints as zero has no minus sign.

void put_integer(char* out, int width, std::int64_t value);
/// 12.50
void put_fixed(char* out, int width, int decimals, double value);
/// 0.628319E+00, or 6.283190E-01 with one digit before the point.
void put_exponent(char* out, int width, int decimals, int before_point, double value);
/// Fixed form with `count` significant digits and four blanks for 0 and 0.1 <= abs(value) < 10^count, else as
/// put_exponent with `count` decimals.
void put_general(char* out, int width, int count, int before_point, double value);

inline constexpr int longest_free = 32;
/// The shortest text that reads back to the same value, always with a point; returns its end.
char* put_free(char* out, float value);
char* put_free(char* out, double value);
char* put_free(char* out, std::int64_t value);

/// Takes a number from a text that holds nothing else, not even a blank. Exponents may come with E, D or only a sign.
/// 0, or io::beyond_single when it is beyond the type: then the value is 0 or the largest. -1: not a number.
template <class T>
int take_number(const char* first, const char* last, T& value);

inline bool is_blank(char c) { return c == ' ' || c == '\t' || c == '\r'; }
/// The same for a field of columns, with blanks around the number; nothing but blanks is 0. A blank inside is an error:
/// it parts two numbers, of which one has left its columns. Only an exponent may have one in place of its plus, as
/// old programs write it.
template <class T>
int take_column(std::string_view field, T& value);

}  // namespace records
