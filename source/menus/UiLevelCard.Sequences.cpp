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
/// The map scrolls to cards that are above the first or below the second of these limits. The limits are distances from
/// the top of the map, as fractions of the screen height.
constexpr float UPPER_SCROLL_LIMIT = 0.3f, LOWER_SCROLL_LIMIT = 0.7f;
constexpr float SECONDS_BEFORE_TRAIL = 0.5f;
constexpr float SECONDS_BETWEEN_NEW_CARDS = 0.7f;

/// Whether the map is visible. A slow device may still be fading out the loading screen.
bool IsMapVisible() { return !UiLevelSelectController::IsCovered(); }
}  // namespace

/// Adds a new stamp to the card of a won level, then draws the trail to the next level.
///
/// If the level also has new stars, `PlayStarAnim` runs at the same time: it waits for the stamp and adds the stars. In
/// that case, `PlayStarAnim` draws the trail, and this function does not.
Sequence UiLevelCard::PlayCardAnim() {
    UiLevelSelectController::IsPlayingCardAnim(true);
    co_await Seconds(defaultWait);
    co_await Until(IsMapVisible);
    const float scrollSeconds = ScrollToCard();
    co_await Seconds(scrollSeconds);

    // Add the stamp. The emblem and the stars are hidden meanwhile.
    const bool hasStars = starSprite->Enabled();
    emblem->Enabled(false);
    starSprite->Enabled(false);
    const float clipSeconds = CardAnimator()->Play(WonClipName(), /*shouldLoop=*/false);
    co_await Seconds(clipSeconds);
    hasStamp = true;
    emblem->Enabled(true);
    starSprite->Enabled(hasStars);

    // After a win in the story, draw the trail to the next level. A won challenge has no new trail, so the map shows
    // its buttons at once.
    const bool hasNewStars = waitForStarAnim;
    if (_currentState == State::Completed && !hasNewStars) co_await PlayMapTrailAnim();
    if (_currentState == State::Challenged) ShowMapButtons();
    UiLevelSelectController::IsPlayingCardAnim(false);
}

/// Scrolls the map to its upper or lower end, so that this card is visible. Returns the duration in seconds.
///
/// A card near the middle is always visible. In that case, the map scrolls to the first new card. If that card is also
/// near the middle, or if there is none, the map stays.
float UiLevelCard::ScrollToCard() {
    const auto screenHeight = static_cast<float>(UiMenuController::ManualHeight());
    const float pictureDistanceAboveCard = std::abs(cardSprite->object->LocalPosition().y);
    constexpr int TO_UPPER_END = -1, TO_LOWER_END = 1, STAY = 0;
    const auto scrollDirectionTo = [&](const UiLevelCard* card) {
        const float cardDistanceFromTop = std::abs(card->object->LocalPosition().y);
        const float pictureDistanceFromTop = cardDistanceFromTop - pictureDistanceAboveCard;
        if (pictureDistanceFromTop <= UPPER_SCROLL_LIMIT * screenHeight) return TO_UPPER_END;
        return pictureDistanceFromTop >= LOWER_SCROLL_LIMIT * screenHeight ? TO_LOWER_END : STAY;
    };

    int direction = scrollDirectionTo(this);
    const bool isNearMiddle = direction == STAY;
    if (isNearMiddle && !newLevelCards.empty() && newLevelCards.front())
        direction = scrollDirectionTo(newLevelCards.front());
    if (direction == STAY) return 0;

    return UiWorldMapDrag::SetTweenRequest(direction);  // starts to scroll
}

/// Adds new stars to the card of a won level. If the card also gets a new stamp, `PlayCardAnim` runs at the same time
/// and adds the stamp first.
Sequence UiLevelCard::PlayStarAnim() {
    UiLevelSelectController::IsPlayingStarAnim(true);

    // The stars appear when the card has its stamp and the map is visible, but not before `minWaitSeconds` have passed.
    float minWaitSeconds = defaultWait;
    if (const UiSpriteAnim* newStampClip = waitForCardAnim ? CardAnimator()->GetAnim(WonClipName()) : nullptr)
        minWaitSeconds += newStampClip->time;
    co_await Seconds(minWaitSeconds);
    co_await Until([this] { return hasStamp && IsMapVisible(); });

    // Skip the stars that the card already had. For example, the clip for three stars begins with the same frames as
    // the clip for two stars. If the card had two stars, play only the rest.
    starSprite->Enabled(true);
    int firstFrame = 0;
    if (prevStarCount > 0)
        if (const UiSpriteAnim* previousClip = StarAnimator()->GetAnim(StarClipName(prevStarCount)))
            firstFrame = static_cast<int>(previousClip->frames.size());
    float clipSeconds = 0;
    const bool hadAllStars = prevStarCount >= Progress::STORY_STARS;
    if (!hadAllStars)
        clipSeconds = StarAnimator()->Play(StarClipName(_currentStarCount), firstFrame, /*shouldLoop=*/false);
    co_await Seconds(clipSeconds);

    const bool isStampNew = waitForCardAnim;
    const bool mayAskForRating = completedLevel > 0;  // counts the wins after the end of the story
    if (isStampNew) {
        co_await PlayMapTrailAnim();  // draws the trail to the next level
        waitForCardAnim = false;
    } else if (mayAskForRating) {
        CheckPrompt();  // may ask the player to rate the game
    } else {
        ShowMapButtons();
    }
    UiLevelSelectController::IsPlayingStarAnim(false);
}

/// Draws the trail to the next level, reveals the new cards at its end, and starts the questions to the player.
Sequence UiLevelCard::PlayMapTrailAnim() {
    co_await Seconds(SECONDS_BEFORE_TRAIL);
    if (mapTrailAnim) {
        mapTrailAnim->Alpha(1);
        Helper::PlayOnce(mapTrailAnim, levelName);
        co_await Seconds(Helper::ClipLength(mapTrailAnim, levelName));
    }
    while (!newLevelCards.empty()) {
        if (newLevelCards.front()) newLevelCards.front()->CardShow();
        co_await Seconds(SECONDS_BETWEEN_NEW_CARDS);
        // This check is only for safety. If the map closes, the list is cleared, but this sequence ends, too.
        if (!newLevelCards.empty()) newLevelCards.erase(newLevelCards.begin());
    }
    SaveDataController::NewLevelUnlocked(false);  // the map has shown it now
    CheckPrompt();                                // asks for a rating, for example
}

/// Shows the buttons of the map again, because all animations and questions after a win are over.
void UiLevelCard::ShowMapButtons() {
    LevelWithUnseenWin("");  // the map has shown the win now
    UiLevelSelectController::CanShowBackBtn(/*canShow=*/true);
    UiLevelSelectController::ShowBackBtn(/*shouldShow=*/true, /*isAnimated=*/true);
    TutLevelSelectController::CheckFeatureBtns();
}

// ---- questions after a level: each step waits until the panel of the previous one is closed

void UiLevelCard::AskQuestionsSoon() {
    Stop(&UiLevelCard::AskQuestionsAfterDelay);
    Start(AskQuestionsAfterDelay());
}

Sequence UiLevelCard::AskQuestionsAfterDelay() {
    co_await Until(IsMapVisible);
    co_await Seconds(defaultWait);
    CheckPrompt();
}

/// Starts the questions after a won level. The first one may ask for a rating.
void UiLevelCard::CheckPrompt() {
    // If the player has opened another screen, the questions wait until it is closed.
    if (!UiLevelSelectController::uiLevelSelect->CanOpenNewUI()) return AskQuestionsSoon();
    UiLevelSelectController::WorldMapUiIsOpen(true);  // until the last question, cards and buttons ignore taps
    if (!UiRatingPanel::SetActivePanel(levelName)) return CheckPrompt_1();
    Helper::AddOnce(UiRatingPanel::onPanelClose, this, &UiLevelCard::CheckPrompt_1);
}

/// The second question: whether the game is too hard or too easy.
void UiLevelCard::CheckPrompt_1() {
    UiRatingPanel::onPanelClose.Remove(this, &UiLevelCard::CheckPrompt_1);
    if (!UiDifficultiesPanel::Open(levelName)) return CheckPrompt_3();
    Helper::AddOnce(UiDifficultiesPanel::onPanelClose, this, &UiLevelCard::CheckPrompt_3);
}

/// The third question: asks for a rating after one of the special levels, which follow the story.
void UiLevelCard::CheckPrompt_3() {
    UiDifficultiesPanel::onPanelClose.Remove(this, &UiLevelCard::CheckPrompt_3);
    const bool canAskForRating = MainMenuPanel::HasStorePage() && (completedLevel == 1 || completedLevel == 2);
    if (!canAskForRating || !SaveDataController::PromptRatingUI(levelName)) return CheckPrompt_End();
    Helper::AddOnce(UI_RATING_2()->onPanelClose, this, &UiLevelCard::CheckPrompt_End);
}

void UiLevelCard::CheckPrompt_End() {
    if (UIRatingPanel2* rating = UI_RATING_2()) rating->onPanelClose.Remove(this, &UiLevelCard::CheckPrompt_End);
    completedLevel = 0;
    UiLevelSelectController::WorldMapUiIsOpen(false);
    ShowMapButtons();
}
