#pragma once

#include "engine/data/Describe.h"

/// How long the battle has been fought: its opening and its pauses do not count.
class GameTime {
public:
    float Total() const { return _total; }
    void Total(float seconds);
    int Minutes() const { return _minutes; }
    int Seconds() const { return _seconds % 60; }
    /// Tenths, which is what the clock shows.
    int MilliSeconds() const { return _milliSeconds; }

private:
    float _total = 0;
    int _minutes = 0, _seconds = 0, _milliSeconds = 0;
    DESCRIBE(GameTime, (), _total, _minutes, _seconds, _milliSeconds)
};
