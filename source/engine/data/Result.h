#pragma once

#include <string>

/// The outcome of reading a text: whether it succeeded, and if not, in which line it failed and why.
struct Reading {
    bool ok = false;
    int line = 0;  // 0 if the whole text is at fault
    std::string reason;

    explicit operator bool() const { return ok; }
};

/// The outcome of reading a text, with the value that was read.
template <class T>
struct Result : Reading {
    T value{};

    T& operator*() { return value; }
    T* operator->() { return &value; }
};
