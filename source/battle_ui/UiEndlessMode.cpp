#include "battle_ui/UiEndlessMode.h"

#include "battle_ui/UIScoreBoard.h"
#include "battlefield/EndlessModeHandler.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/LocalizationManager.h"
#include "engine/interface/Interface.h"

DESCRIBED_BEHAVIOUR(UiEndlessMode);

/// Gives every behaviour access to the display. It is defined here, because the base class cannot include this header.
UiEndlessMode* CachedTransformObject::UI_ENDLESS() { return UiEndlessMode::Instance(); }
DESCRIBED_BEHAVIOUR(UIScoreBoard);

// ---- the board

void UIScoreBoard::OnCreated() {
    Helper::reposLocalY(container, hideY);
    Enabled(false);
}
void UIScoreBoard::OnEnabled() {
    scoreLabel->text = "0";
    Tween::CancelAll(container);
    Tween::MoveLocalY(container, showY, tweenSpeed, Instant::Hash(TweenType::easeOutBack));
}
void UIScoreBoard::OnDisabled() {
    if (!container) return;
    Tween::CancelAll(container);
    Tween::MoveLocalY(container, hideY, tweenSpeed, Instant::Hash(TweenType::easeInBack));
}

// ---- score and wave

void UiEndlessMode::OnCreated() {
    Singleton::OnCreated();
    ShowWave(false);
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
    ShowWave(false);
}

void UiEndlessMode::ShowWave(bool isVisible) {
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

void UiEndlessMode::UpdateWaveCount(int wave) {
    if (!showWaveCount) return;
    // English ordinal numbers: 1st, 2nd, 3rd, 4th, but 11th to 13th.
    static constexpr const char* SUFFIXES[] = {"th", "st", "nd", "rd"};
    const int lastDigit = wave % 10;
    const bool endsInTeen = wave / 10 % 10 == 1;
    ShowWave(true);
    const std::string suffix = SUFFIXES[lastDigit > 3 || endsInTeen ? 0 : lastDigit];
    waveCount->text = std::to_string(wave) + Localized(suffix + " Wave");
}
