#pragma once

#include <string>

/// The result of reading a text: whether that has succeeded and, if not, the line and the reason.
struct Reading {
    bool ok = false;
    int line = 0;  // 0 if the whole text is at fault
    std::string reason;

    explicit operator bool() const { return ok; }
};

/// The result of reading a text, with the value that was read.
template <class T>
struct Result : Reading {
    T value{};

    T& operator*() { return value; }
    T* operator->() { return &value; }
};
