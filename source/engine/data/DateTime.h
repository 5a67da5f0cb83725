#pragma once

#include <compare>
#include <optional>
#include <string>
#include <string_view>

/// A date and time as calendars show it. The first day of the year 1 stands for "never".
struct DateTime {
    int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;
    friend auto operator<=>(const DateTime&, const DateTime&) = default;

    /// Returns "2026-01-31T12:00:00", with ".250" if there are milliseconds.
    std::string Text() const;
    /// Reads a text in the form that `Text` returns, and ignores a time zone at its end. Returns nullopt if the text
    /// has another form, or if there is no such date, such as February 30.
    static std::optional<DateTime> From(std::string_view text);
};
