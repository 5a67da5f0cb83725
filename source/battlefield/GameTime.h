#pragma once

#include <cmath>

/// How long the battle has been fought: its opening and its pauses do not count.
class GameTime {
public:
    float Total() const { return _total; }
    void Total(float seconds) { _total = seconds; }
    int Minutes() const { return static_cast<int>(_total) / 60; }
    int Seconds() const { return static_cast<int>(_total) % 60; }
    /// Tenths, which is what the clock shows.
    int MilliSeconds() const { return static_cast<int>(std::fmod(_total, 1.0f) * 10); }

private:
    float _total = 0;
};
