#pragma once

#include <string>

/// Whether a text could be read, and if not, where it goes wrong and why.
struct Reading {
    bool ok = false;
    int line = 0;  // 0 if it is the whole text
    std::string reason;

    explicit operator bool() const { return ok; }
};

/// The same with what was read.
template <class T>
struct Result : Reading {
    T value{};

    T& operator*() { return value; }
    T* operator->() { return &value; }
};
