#pragma once

#include <stdexcept>
#include <string>

/// The battle's interface lacks a part that somebody cannot do without.
class UiGameComponentNotFoundException : public std::runtime_error {
public:
    explicit UiGameComponentNotFoundException(const std::string& what = "") : runtime_error(what) {}
};
