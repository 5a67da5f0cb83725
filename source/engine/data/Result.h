#pragma once

#include <string>

/// Whether a text could be read. If not, also the line and reason of the fault.
struct Reading {
    bool ok = false;
    int line = 0;  // 0 if the whole text is at fault
    std::string reason;

    explicit operator bool() const { return ok; }
};

/// A Reading with the value that was read.
template <class T>
struct Result : Reading {
    T value{};

    T& operator*() { return value; }
    T* operator->() { return &value; }
};
