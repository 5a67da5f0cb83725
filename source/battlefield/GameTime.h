#pragma once

#include <cmath>

/// The duration of the fight, without the battle's opening and pauses.
class GameTime {
public:
    float Total() const { return _total; }
    void Total(float seconds) { _total = seconds; }
    int Minutes() const { return static_cast<int>(_total) / 60; }
    int Seconds() const { return static_cast<int>(_total) % 60; }
    /// Despite its name, returns tenths of a second, from 0 to 9.
    int MilliSeconds() const { return static_cast<int>(std::fmod(_total, 1.0f) * 10); }

private:
    float _total = 0;
};
