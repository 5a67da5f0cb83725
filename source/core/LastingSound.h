#pragma once

#include <cstddef>
#include <string>

/// A cue that belongs to something that may end before it: when this goes, in whatever way, it fades.
class LastingSound {
public:
    explicit LastingSound(const std::string& cue);
    LastingSound(const LastingSound&) = delete;
    LastingSound& operator=(const LastingSound&) = delete;
    ~LastingSound() { End(); }
    void End();
    /// It goes on by itself.
    void Release() { cue.clear(); }

private:
    std::size_t since;
    std::string cue;
};
