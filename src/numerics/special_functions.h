// The gamma function and its relatives in double precision. Arguments outside their domain go to the error handler
// (errors.h).
#pragma once

namespace numerics {

/// Gamma function.
double DGAMMA(double x);

/// Logarithm of the absolute value of the gamma function.
double DLNGAM(double x);

struct LogGamma {
    double value;  // ln |gamma(x)|
    double sign;   // of gamma(x), 1 or -1
};
LogGamma DLGAMS(double x);

/// Complementary incomplete gamma function: the integral of exp(-t) t^(a-1) from x to infinity, for any real a.
double DGAMIC(double a, double x);

}  // namespace numerics
