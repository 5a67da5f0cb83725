#include "menus/UiLevelCard.h"

#include <algorithm>
#include <cmath>

#include "core/Helper.h"
#include "core/MainController.h"
#include "core/ParticleHandler.h"
#include "core/UiAnimateController.h"
#include "core/UiButtonController.h"
#include "engine/data/Preferences.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "menus/TutLevelSelectController.h"
#include "menus/UiLevelDetailController.h"
#include "menus/UiLevelSelectController.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(UiLevelCard);

namespace {
constexpr float CARD_Z = -5, TRAIL_Z = -1;
constexpr float BOB_HEIGHT = 10, BOB_SECONDS = 1;
constexpr float CARD_SHOW_SECONDS = 0.5f, CARD_SHOW_START_SCALE = 0.01f;
constexpr float SPARKLES_Z = 3;  // behind the card, in front of the map
constexpr float RAYS_TURN_SECONDS = 18;

using Mode = SceneInfoData::Mode;

const GameData::GameSettings* Settings() {
    const GameData* data = MainController::GameData();
    return data && data->gameSettings ? &*data->gameSettings : nullptr;
}
/// Returns the key in the preferences under which `LevelWithUnseenWin` is stored for the active slot.
std::string UnseenWinKey() {
    return "WinToShow_" + SaveDataController::SlotName(SaveDataController::selectedGameSlot());
}
bool UsesLevelUnlock() { return Settings() && Settings()->useLevelUnlock; }
}  // namespace

/// Moves the origin of the card down to the lower edge of its shadow, because a new card grows from its origin. The
/// card looks the same as before.
void UiLevelCard::OnCreated() {
    levelName = object->name;
    Helper::reposLocalZ(object, CARD_Z);

    // Measure how far the lower edge is below the origin: 53 units if the edge is at y = -53.
    shadowSprite->MovePivot(UISide::Bottom);  // the position of the shadow is now the middle of its lower edge
    const float distanceToLowerEdge = -shadowSprite->object->LocalPosition().y;

    // Move the card down by this distance, and its sprites and its collider up again.
    Helper::reposLocalY(object, object->LocalPosition().y - distanceToLowerEdge);
    for (const UISprite* sprite : {cardSprite.Get(), starSprite.Get(), shadowSprite.Get(), emblem.Get()})
        Helper::reposLocalY(sprite->object, sprite->object->LocalPosition().y + distanceToLowerEdge);
    cardSpriteOriPos = cardSprite->object->LocalPosition();
    // `std::abs` would matter only if the lower edge were above the origin.
    if (BoxCollider* collider = CachedBoxCollider()) collider->center = {0, std::abs(distanceToLowerEdge), 0};
}

void UiLevelCard::OnEnabled() {
    if (UiButtonController* button = ButtonCtrl()) button->onButtonClick.Add(this, &UiLevelCard::OnButtonClick);
}

void UiLevelCard::OnDisabled() {
    if (UiButtonController* button = ButtonCtrl()) button->onButtonClick.Remove(this, &UiLevelCard::OnButtonClick);
    Stop(&UiLevelCard::AskQuestionsAfterDelay);
    ShowCardOrLock(/*isUnlocked=*/false);
    starSprite->Enabled(false);
    _currentState = State::None;
}

void UiLevelCard::OnDestroyed() { newLevelCards.clear(); }

UiAnimateController* UiLevelCard::CardAnimator() {
    if (!_cardAnimator) _cardAnimator = cardSprite->object->Get<UiAnimateController>();
    return _cardAnimator;
}
UiAnimateController* UiLevelCard::StarAnimator() {
    if (!_starAnimator) _starAnimator = starSprite->object->Get<UiAnimateController>();
    return _starAnimator;
}
UiButtonController* UiLevelCard::ButtonCtrl() {
    if (!_buttonCtrl) _buttonCtrl = object->Get<UiButtonController>();
    return _buttonCtrl;
}

bool UiLevelCard::isSpecialLevel() const { return Progress::IsSpecialLevel(levelName); }

/// The level whose first win the map still has to show. The name is stored in the preferences, because the player may
/// close the game before the map opens.
std::string UiLevelCard::LevelWithUnseenWin() { return Preferences::Text(UnseenWinKey()); }
void UiLevelCard::LevelWithUnseenWin(const std::string& level) {
    if (level.empty())
        Preferences::Delete(UnseenWinKey());
    else
        Preferences::Text(UnseenWinKey(), level);
}

void UiLevelCard::ClearProgress() {
    _currentStarCount = prevStarCount = completedLevel = 0;
    playModeAnim = playStarAnim = isLevelUnlocked = false;
}

bool UiLevelCard::IsQueuedAsNew() const {
    return std::any_of(newLevelCards.begin(), newLevelCards.end(), [this](const auto& card) { return card == this; });
}

void UiLevelCard::CheckClearNewLevelCards() {
    if (newLevelCards.size() < std::size(Progress::SPECIAL_LEVELS) && isSpecialLevel()) newLevelCards.clear();
}

// ---- state

/// Shows the player's progress in the level: whether it is locked, new or won, and with how many stars.
void UiLevelCard::CheckLevelProgress() {
    prevStarCount = _currentStarCount;
    _currentStarCount = 0;
    const bool wasUnlocked = isLevelUnlocked;
    isLevelUnlocked = SaveDataController::LevelIsUnlocked(levelName, Mode::Story);
    if (!isLevelUnlocked) return CurrentState(State::Locked);

    // The best result in both modes and at all difficulties counts.
    bool isEndless = false, isCompleted = false;
    Mode hardestWonMode = Mode::Story;
    for (const Mode mode : Progress::MODES)
        for (const SceneInfoData::Difficulty difficulty : Progress::DIFFICULTIES) {
            const SceneProgress* progress = SaveDataController::GetSceneProgress(levelName, difficulty, mode);
            if (!progress) continue;
            isEndless |= progress->isEndless;
            if (!progress->isCompleted) continue;
            isCompleted = true;
            _currentStarCount = std::max(_currentStarCount, progress->stars);
            hardestWonMode = std::max(hardestWonMode, mode);
        }

    // An endless level keeps the state Endless, no matter how often it has been played.
    if (isEndless || !isCompleted) {
        if (!wasUnlocked) QueueIfNew();
        CurrentState(isEndless ? State::Endless : State::New);
    } else {
        CurrentState(hardestWonMode == Mode::Story ? State::Completed : State::Challenged);
    }
}

/// If the last battle has unlocked the level, adds the card to `newLevelCards`, the cards that the map will reveal.
void UiLevelCard::QueueIfNew() {
    if (!UsesLevelUnlock()) return;  // all levels are unlocked from the start
    const bool isFirstLevel = levelName == Settings()->unlockLevelFrom;
    if (isFirstLevel) return;

    if (!isSpecialLevel()) {
        // A battle unlocks only one ordinary level, so the flag is reset as soon as its card is found.
        const bool hasUnlockedLevel = SaveDataController::NewLevelUnlocked();
        if (!hasUnlockedLevel) return;
        newLevelCards.push_back(this);
        SaveDataController::NewLevelUnlocked(false);
    } else if (SaveDataController::gameIsJustCompleted()) {
        // The end of the story unlocks all special levels together, so the flags are reset after the last card.
        newLevelCards.push_back(this);
        const auto queuedSpecialLevels =
            std::ranges::count_if(newLevelCards, [](auto& card) { return card->isSpecialLevel(); });
        const bool areSpecialCardsMissing = queuedSpecialLevels < std::ssize(Progress::SPECIAL_LEVELS);
        if (areSpecialCardsMissing) return;
        SaveDataController::NewLevelUnlocked(false);
        SaveDataController::gameIsJustCompleted(false);
    }
}

/// Shows the card of a locked, new or won level, and starts the animations for what a won battle has changed.
void UiLevelCard::CurrentState(State state) {
    if (state == _currentState) return;
    _currentState = state;
    if (!mapTrailAnim) mapTrailAnim = UiLevelSelectController::GetMapTrail(levelName);
    Tween::CancelAll(cardSprite->object);
    cardSprite->object->LocalPosition(cardSpriteOriPos);
    ShowRays(/*shouldShow=*/false);
    emblem->Enabled(state == State::Completed || state == State::Challenged);
    if (mapTrailAnim) {
        Helper::reposLocalZ(mapTrailAnim->object, TRAIL_Z);
        mapTrailAnim->object->Active(true);
        mapTrailAnim->Alpha(0);
    }

    switch (state) {
        case State::Locked:
            Helper::ChangeSprite(cardSprite, "levelcard_1");
            ShowCardOrLock(/*isUnlocked=*/false);
            starSprite->Enabled(false);
            break;
        case State::New:
            if (!IsQueuedAsNew()) CardNew();  // otherwise the card stays hidden until its turn comes
            break;
        case State::Completed:
            waitForStarAnim = playStarAnim;
            ShowCompleted();
            break;
        case State::Challenged:
            Helper::ChangeSprite(cardSprite, "levelcard_2");
            ShowCompleted();
            break;
        case State::Endless:
            Helper::ChangeSprite(cardSprite, "levelcard_4");
            if (IsQueuedAsNew()) break;
            ShowCardOrLock(/*isUnlocked=*/true);
            Unlocked();
            // Only developers can win an endless level, so this does not happen in the game.
            if (completedLevel > 0) AskQuestionsSoon();
            break;
        case State::None:
            break;
    }
}

void UiLevelCard::ShowCardOrLock(bool isUnlocked) {
    cardSprite->Enabled(isUnlocked);
    shadowSprite->Enabled(isUnlocked);
    lock->Active(!isUnlocked);
    if (UiButtonController* button = ButtonCtrl()) button->Enabled(isUnlocked);
    if (BoxCollider* collider = CachedBoxCollider()) collider->Enabled(isUnlocked);
}

void UiLevelCard::ShowCompleted() {
    cardSprite->Enabled(true);
    CardDone();
    CheckStarSprite();
    ShowCardOrLock(/*isUnlocked=*/true);
}

void UiLevelCard::CardNew() {
    Helper::ChangeSprite(cardSprite, _currentState == State::New ? "levelcard_1" : "levelcard_4");
    CheckStarSprite();
    ShowCardOrLock(/*isUnlocked=*/true);
    if (UsesLevelUnlock()) Unlocked();
}

/// Shows the stamp on the card of a won level, and the trail to the next level. If the stamp is new, an animation adds
/// it.
void UiLevelCard::CardDone() {
    if (!CardAnimator())  // without animations, a picture shows the stamp
        return Helper::ChangeSprite(cardSprite, _currentState == State::Challenged ? "levelcard_3" : "levelcard_2");

    const bool isStampNew = playModeAnim;
    playModeAnim = false;
    // New stars wait for a new stamp. Their animation reads these flags.
    waitForCardAnim = isStampNew;
    hasStamp = !isStampNew;

    // The first stamp is for the first win in the story. The emblem appears together with it.
    const bool isFirstStamp = isStampNew && _currentState != State::Challenged;
    emblem->Enabled(!isFirstStamp);

    if (isStampNew) {
        Start(PlayCardAnim());  // adds the stamp
        const bool isStoryWin = _currentState == State::Completed;
        if (isStoryWin) {
            // These levels unlock buttons on the map.
            if (levelName == "Level 0") TutLevelSelectController::justDoneLevel0 = true;
            if (levelName == "Level 1") TutLevelSelectController::justDoneLevel1 = true;
            return;  // the trail is new, too, and an animation draws it after the stamp
        }
    } else {
        // No new stamp: show the old one.
        _cardAnimator->Idle(WonClipName());
        // After the end of the story, `completedLevel` counts the wins in this level, and the map may ask the player to
        // rate the game. If there are new stars, `PlayStarAnim` first adds the stars and then asks.
        const bool mayAskForRating = completedLevel > 0;
        const bool hasNewStars = playStarAnim;
        if (mayAskForRating && !hasNewStars) AskQuestionsSoon();
    }

    // The trail is not new. Show it without an animation.
    if (!mapTrailAnim) return;
    mapTrailAnim->Alpha(1);
    mapTrailAnim->Stop();
    Helper::PlayOnce(mapTrailAnim, levelName + " Idle");
}

/// Shows the stars of the level, or starts the animation that adds new ones.
void UiLevelCard::CheckStarSprite() {
    // New stars stay hidden until their animation begins.
    starSprite->Enabled(_currentStarCount > 0 && !playStarAnim);
    if (_currentStarCount <= 0) return;
    if (!StarAnimator()) {  // the layout of this card has no animations, so a picture shows the stars
        starSprite->Enabled(true);
        Helper::ChangeSprite(starSprite, "levelstar_" + std::to_string(_currentStarCount));
    } else if (playStarAnim) {
        playStarAnim = false;
        // Show the old stars until the animation adds the new ones.
        if (prevStarCount > 0) {
            _starAnimator->Idle(StarClipName(prevStarCount));
            starSprite->Enabled(true);
        }
        Start(PlayStarAnim());
    } else {
        _starAnimator->Idle(StarClipName(_currentStarCount));  // shows the stars without an animation
    }
    shadowSprite->Enabled(true);  // a card with stars is never locked, so it also has its shadow
}

/// Makes the card of a new or endless level move up and down and sparkle.
void UiLevelCard::Unlocked() {
    Object* card = cardSprite->object;
    Tween::CancelAll(card);
    Tween::MoveLocalY(card, cardSpriteOriPos.y + BOB_HEIGHT, BOB_SECONDS, {.loopType = TweenType::pingPong});
    ShowRays(_currentState == State::New);

    ParticleHandler* sparkles = UsesLevelUnlock() ? UiLevelSelectController::GetCardUnlockParticle() : nullptr;
    if (!sparkles) return;
    const Object* shadow = shadowSprite->object;
    const float bottomOfShadow = shadow->LocalPosition().y;
    const float topOfShadow = bottomOfShadow + shadow->LocalScale().y;
    sparkles->object->Parent(object, Transform::KeepLocal);
    sparkles->object->LocalPosition({0, topOfShadow, SPARKLES_Z});
    sparkles->Enabled(true);
    sparkles->Emit(/*disableAfterwards=*/true);
}

/// Shows or hides the rotating rays behind the card of a new level.
void UiLevelCard::ShowRays(bool shouldShow) {
    if (!rays) return;
    rays->Active(shouldShow);
    Tween::CancelAll(rays);
    if (!shouldShow) return;
    rays->LocalEulerAngles(vec3(0));
    Tween::TurnZ(rays, -360, RAYS_TURN_SECONDS, {.loopType = TweenType::clamp});  // `clamp` repeats the turn for ever
}

/// Makes the card of a new level pop up, and then calls its `CardNew`. Returns the duration in seconds.
float UiLevelCard::CardShow() {
    lock->Active(false);
    object->LocalScale(vec3(CARD_SHOW_START_SCALE));
    cardSprite->Enabled(true);
    Tween::Scale(object, vec3(1), CARD_SHOW_SECONDS,
                 {.ease = TweenType::easeOutElastic, .onComplete = "CardNew", .onCompleteTarget = object});
    return CARD_SHOW_SECONDS;
}

/// Opens the details of the level, unless the map is busy with something else.
void UiLevelCard::OnButtonClick() {
    using Map = UiLevelSelectController;
    if (!ButtonCtrl()->Enabled() || !Map::uiLevelSelect->CanOpenNewUI()) return;
    const bool isAnimationRunning =
        UiLevelDetailController::IsExiting() || Map::IsPlayingCardAnim() || Map::IsPlayingStarAnim();
    if (isAnimationRunning) return;
    selectedScene = levelName;
    Map::OpenScreen([] { UiLevelDetailController::Open(); });
}
