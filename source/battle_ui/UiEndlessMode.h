#pragma once

#include "core/Singleton.h"

class UILabel;
class UIScoreBoard;
class UISprite;

/// Shows the score and the wave of the endless stage while it is enabled.
class UiEndlessMode final : public Singleton<UiEndlessMode> {
public:
    void UpdateScore(int score);
    /// Counts up to the new score. A lower score is shown at once.
    void UpdateScoreWithTween(int score);
    void UpdateWaveCount(int wave);

    void OnRunningChanged(bool isRunning) { Enabled(isRunning); }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ShowWave(bool isVisible);

    Ref<UIScoreBoard> uiScoreBoard;
    Ref<UILabel> waveCount;
    Ref<UISprite> wavePlate;  // the plate behind `waveCount`
    bool showWaveCount = false;
    float scoreTweenPerUnit = 0.01f;  // seconds in which the display counts up by one point

    int curScore = 0;
    int scoreTween = Tween::NONE;
    DESCRIBE(UiEndlessMode, (CachedTransformObject), uiScoreBoard, waveCount, wavePlate, showWaveCount,
             scoreTweenPerUnit, curScore)
};
