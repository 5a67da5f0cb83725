#pragma once

#include <string>
#include <utility>

/// What came of reading a text: a value, or why there is none.
template <class T>
struct Result {
    T value{};
    bool ok = false;
    int line = 0;
    std::string reason;

    explicit operator bool() const { return ok; }
    T& operator*() { return value; }
    T* operator->() { return &value; }
};
