// The two kinds of outcome that routines hand back, kept apart by the compiler.
#pragma once

/// Outcome of a routine of the analysis: 0 done, below 0 an error, above 0 a condition that the caller may
/// accept (10 halt on request, 7304 record cut to the room given).
struct [[nodiscard]] Status {
    int code = 0;

    constexpr bool done() const { return code == 0; }
    constexpr bool failed() const { return code < 0; }
    friend constexpr bool operator==(Status, Status) = default;
};

/// Outcome of a transfer to or from a file: 0 done, anything else an error with a text of its own.
/// True when done: `if (!in.read(nper, nbeta)) ...`.
struct [[nodiscard]] IoStatus {
    int code = 0;

    constexpr explicit operator bool() const { return code == 0; }
    friend constexpr bool operator==(IoStatus, IoStatus) = default;
};
