#pragma once

#include "core/Singleton.h"

/// Sends wave after wave in the endless stage. There is no battle yet.
class EndlessModeHandler : public Singleton<EndlessModeHandler> {
public:
    int TotalScore() const { return _totalScore; }
    void TotalScore(int score) { _totalScore = score; }

private:
    int _totalScore = 0;
};
