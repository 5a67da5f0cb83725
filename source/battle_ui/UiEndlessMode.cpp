#include "battle_ui/UiEndlessMode.h"

#include "battle_ui/UIScoreBoard.h"
#include "battlefield/EndlessModeHandler.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UiEndlessMode);
DESCRIBED_BEHAVIOUR(UIScoreBoard);

/// Returns the display of the endless stage, or null. CachedTransformObject is the base class of many behaviours, and
/// offers them shortcuts to a few objects. This shortcut is not used yet.
UiEndlessMode* CachedTransformObject::UI_ENDLESS() { return UiEndlessMode::Instance(); }

// ---- the board

/// Hides the board above the screen. When the board is enabled later, OnEnabled lets it slide in.
void UIScoreBoard::OnCreated() {
    Helper::reposLocalY(container, hideY);
    Enabled(false);
}
void UIScoreBoard::OnEnabled() {
    scoreLabel->text = "0";
    Tween::CancelAll(container);
    Tween::MoveLocalY(container, showY, tweenSpeed, {.ease = TweenType::easeOutBack});
}
void UIScoreBoard::OnDisabled() {
    if (!container) return;
    Tween::CancelAll(container);
    Tween::MoveLocalY(container, hideY, tweenSpeed, {.ease = TweenType::easeInBack});
}

// ---- score and wave

/// Stays hidden until an endless battle begins. Then shows its score and the number of the wave.
void UiEndlessMode::OnCreated() {
    Singleton::OnCreated();
    SetWaveVisible(false);
    Enabled(false);
    EndlessModeHandler::onRunningChanged.Add(this, &UiEndlessMode::OnRunningChanged);
    EndlessModeHandler::onScoreChanged.Add(this, &UiEndlessMode::UpdateScore);
    EndlessModeHandler::onWaveStarted.Add(this, &UiEndlessMode::UpdateWaveCount);
}
void UiEndlessMode::OnEnabled() {
    curScore = 0;
    uiScoreBoard->Enabled(true);
}
void UiEndlessMode::OnDisabled() {
    Tween::Cancel(scoreTween);
    if (uiScoreBoard) uiScoreBoard->Enabled(false);
    SetWaveVisible(false);
}

void UiEndlessMode::SetWaveVisible(bool isVisible) {
    if (waveCount) waveCount->Enabled(isVisible);
    if (wavePlate) wavePlate->Enabled(isVisible);
}

void UiEndlessMode::UpdateScore(int score) {
    curScore = score;
    uiScoreBoard->scoreLabel->text = std::to_string(score);
}

void UiEndlessMode::UpdateScoreWithTween(int score) {
    Tween::Cancel(scoreTween);
    if (score <= curScore) return UpdateScore(score);
    const float seconds = scoreTweenPerUnit * static_cast<float>(score - curScore);
    const auto showValue = [this](float value) { UpdateScore(Helper::round(value)); };
    scoreTween = Tween::Value(this, static_cast<float>(curScore), static_cast<float>(score), seconds, showValue);
}

/// Shows the number of the current wave, for example "2nd Wave".
void UiEndlessMode::UpdateWaveCount(int wave) {
    if (!showWaveCount) return;  // the layout does not want the number
    SetWaveVisible(true);
    // The suffixes for the last digits 0 to 3. All others have "th", and so do 11, 12 and 13.
    static constexpr const char* SUFFIXES[] = {"th", "st", "nd", "rd"};
    const int lastDigit = wave % 10;
    const bool isTeen = wave / 10 % 10 == 1;
    const std::string suffix = lastDigit > 3 || isTeen ? "th" : SUFFIXES[lastDigit];
    waveCount->text = std::to_string(wave) + Localized(suffix + " Wave");
}
