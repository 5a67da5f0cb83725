#pragma once

#include <stdexcept>
#include <string>

/// Thrown if the battle interface lacks a part that the caller needs.
class UiGameComponentNotFoundException : public std::runtime_error {
public:
    explicit UiGameComponentNotFoundException(const std::string& what = "") : runtime_error(what) {}
};
