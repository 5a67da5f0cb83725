#include <cmath>

#include "core/Helper.h"
#include "core/UiAnimateController.h"
#include "core/UiMenuController.h"
#include "engine/draw/Animator.h"
#include "engine/interface/Interface.h"
#include "menus/MainMenuPanel.h"
#include "menus/TutLevelSelectController.h"
#include "menus/UIRatingPanel2.h"
#include "menus/UiDifficultiesPanel.h"
#include "menus/UiLevelCard.h"
#include "menus/UiLevelSelectController.h"
#include "menus/UiRatingPanel.h"
#include "menus/UiWorldMapDrag.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"

// The results of a won battle are shown one after the other: the stamp on the card, its stars, the trail to the next
// level, the new cards at its end, and then the game's questions. The sequences of the card and of the stars run at the
// same time. If both are needed, the sequence of the stars draws the trail.

namespace {
constexpr float UPPER_PART = 0.3f, LOWER_PART = 0.7f;  // of the screen height; beyond them the map scrolls
constexpr float BEFORE_THE_TRAIL = 0.5f;
constexpr float BETWEEN_CARDS = 0.7f;

/// Whether the map is visible. A slow device may still be fading out the loading screen.
bool IsInView() { return !UiLevelSelectController::IsCovered(); }
}  // namespace

Sequence UiLevelCard::PlayCardAnim() {
    UiLevelSelectController::IsPlayingCardAnim(true);
    co_await Seconds(defaultWait);
    co_await Until(IsInView);
    co_await Seconds(ScrollToCard());

    // Hide the emblem and the stars while the card turns over.
    const bool hasStars = starSprite->Enabled();
    emblem->Enabled(false);
    starSprite->Enabled(false);
    const float length = CardAnimator()->Play(DoneClip(), false);
    co_await Seconds(length);
    isStamped = true;
    emblem->Enabled(true);
    starSprite->Enabled(hasStars);
    if (_currentState == State::Completed && !waitForStarAnim) co_await PlayMapTrailAnim();
    if (_currentState == State::Challenged) ReleaseMap();
    UiLevelSelectController::IsPlayingCardAnim(false);
}

/// Scrolls the map to the card, or to the first new one. Returns the duration.
float UiLevelCard::ScrollToCard() {
    const auto height = static_cast<float>(UiMenuController::ManualHeight());
    const float picture = std::abs(cardSprite->object->LocalPosition().y);
    const auto request = [&](const UiLevelCard* card) {
        const float place = std::abs(card->object->LocalPosition().y) - picture;
        return place <= UPPER_PART * height ? -1 : place >= LOWER_PART * height ? 1 : 0;
    };
    int wanted = request(this);
    if (wanted == 0 && !newLevelCards.empty() && newLevelCards.front()) wanted = request(newLevelCards.front());
    return wanted == 0 ? 0 : UiWorldMapDrag::SetTweenRequest(wanted);
}

Sequence UiLevelCard::PlayStarAnim() {
    UiLevelSelectController::IsPlayingStarAnim(true);
    float wait = defaultWait;
    if (const UiSpriteAnim* stamp = waitForCardAnim ? CardAnimator()->GetAnim(DoneClip()) : nullptr)
        wait += stamp->time;
    co_await Seconds(wait);
    co_await Until([this] { return isStamped && IsInView(); });

    starSprite->Enabled(true);
    // Each clip begins with the clips for fewer stars. Only the part with the new stars is played.
    int firstFrame = 0;
    if (prevStarCount > 0)
        if (const UiSpriteAnim* before = StarAnimator()->GetAnim(StarClip(prevStarCount)))
            firstFrame = static_cast<int>(before->frames.size());
    float length = 0;
    if (prevStarCount < Progress::STORY_STARS)
        length = StarAnimator()->Play(StarClip(_currentStarCount), firstFrame, false);
    co_await Seconds(length);

    if (waitForCardAnim) {
        co_await PlayMapTrailAnim();
        waitForCardAnim = false;
    } else if (completedLevel > 0) {
        CheckPrompt();
    } else {
        ReleaseMap();
    }
    UiLevelSelectController::IsPlayingStarAnim(false);
}

Sequence UiLevelCard::PlayMapTrailAnim() {
    co_await Seconds(BEFORE_THE_TRAIL);
    if (mapTrailAnim) {
        mapTrailAnim->Alpha(1);
        Helper::PlayOnce(mapTrailAnim, levelName);
        co_await Seconds(Helper::ClipLength(mapTrailAnim, levelName));
    }
    while (!newLevelCards.empty()) {
        if (newLevelCards.front()) newLevelCards.front()->CardShow();
        co_await Seconds(BETWEEN_CARDS);
        if (!newLevelCards.empty()) newLevelCards.erase(newLevelCards.begin());
    }
    SaveDataController::NewLevelUnlocked(false);
    CheckPrompt();
}

void UiLevelCard::ReleaseMap() {
    WinToShow("");
    UiLevelSelectController::CanShowBackBtn(true);
    UiLevelSelectController::ShowBackBtn(true, true);
    TutLevelSelectController::CheckFeatureBtns();
}

// ---- questions after a level: each step waits until the panel of the previous one is closed

void UiLevelCard::CheckPromptSoon() {
    Stop(&UiLevelCard::PromptAfterALook);
    Start(PromptAfterALook());
}

Sequence UiLevelCard::PromptAfterALook() {
    co_await Until(IsInView);
    co_await Seconds(defaultWait);
    CheckPrompt();
}

void UiLevelCard::CheckPrompt() {
    // If the player has opened another screen, the questions wait until it is closed.
    if (!UiLevelSelectController::uiLevelSelect->CanOpenNewUI()) return CheckPromptSoon();
    UiLevelSelectController::WorldMapUiIsOpen(true);
    if (!UiRatingPanel::SetActivePanel(levelName)) return CheckPrompt_1();
    Helper::AddOnce(UiRatingPanel::onPanelClose, this, &UiLevelCard::CheckPrompt_1);
}

void UiLevelCard::CheckPrompt_1() {
    UiRatingPanel::onPanelClose.Remove(this, &UiLevelCard::CheckPrompt_1);
    if (!UiDifficultiesPanel::Open(levelName)) return CheckPrompt_3();
    Helper::AddOnce(UiDifficultiesPanel::onPanelClose, this, &UiLevelCard::CheckPrompt_3);
}

void UiLevelCard::CheckPrompt_3() {
    UiDifficultiesPanel::onPanelClose.Remove(this, &UiLevelCard::CheckPrompt_3);
    const bool mayAsk = MainMenuPanel::HasStorePage() && (completedLevel == 1 || completedLevel == 2);
    if (!mayAsk || !SaveDataController::PromptRatingUI(levelName)) return CheckPrompt_End();
    Helper::AddOnce(UI_RATING_2()->onPanelClose, this, &UiLevelCard::CheckPrompt_End);
}

void UiLevelCard::CheckPrompt_End() {
    if (UIRatingPanel2* rating = UI_RATING_2()) rating->onPanelClose.Remove(this, &UiLevelCard::CheckPrompt_End);
    completedLevel = 0;
    UiLevelSelectController::WorldMapUiIsOpen(false);
    ReleaseMap();
}
