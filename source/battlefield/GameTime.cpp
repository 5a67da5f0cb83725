/*
 * Splits a changed time into minutes, total seconds and tenths.
 */
#include "battlefield/GameTime.h"

#include <cmath>

void GameTime::Total(float seconds) {
    if (seconds == _total) return;
    _total = seconds;
    // Tenths: 75.5 gives 5.
    _milliSeconds = static_cast<int>(std::fmod(seconds, 1.0f) * 10);
    _seconds = static_cast<int>(seconds);
    _minutes = _seconds / 60;
}
