#pragma once

#include "core/Singleton.h"

class UILabel;
class UIScoreBoard;
class UISprite;

/// The display of the endless stage: its score and the number of its wave. Enabled only during that stage.
class UiEndlessMode final : public Singleton<UiEndlessMode> {
public:
    void UpdateScore(int score);
    /// Not used yet. Lets the number on the display count up to the new score. A lower score appears at once.
    void UpdateScoreWithTween(int score);
    void UpdateWaveCount(int wave);

    void OnRunningChanged(bool isRunning) { Enabled(isRunning); }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void SetWaveVisible(bool isVisible);

    Ref<UIScoreBoard> uiScoreBoard;
    Ref<UILabel> waveCount;
    Ref<UISprite> wavePlate;          // the plate behind `waveCount`
    bool showWaveCount = false;       // set by the layout; if false, only the score is shown
    float scoreTweenPerUnit = 0.01f;  // seconds that the display takes to count up by one point

    int curScore = 0;
    int scoreTween = Tween::NONE;
    DESCRIBE(UiEndlessMode, (CachedTransformObject), uiScoreBoard, waveCount, wavePlate, showWaveCount,
             scoreTweenPerUnit, curScore)
};
