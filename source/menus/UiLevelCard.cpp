#include "menus/UiLevelCard.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "core/ParticleHandler.h"
#include "core/UiAnimateController.h"
#include "core/UiButtonController.h"
#include "engine/data/Preferences.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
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

void UiLevelCard::OnCreated() {
    levelName = object->name;
    Helper::reposLocalZ(object, CARD_Z);
    // Move the object's origin to the bottom of the shadow, without moving the sprites.
    shadowSprite->MovePivot(UISide::Bottom);
    const float shadowBottomY = shadowSprite->object->LocalPosition().y;
    Helper::reposLocalY(object, object->LocalPosition().y + shadowBottomY);
    for (const UISprite* sprite : {cardSprite.Get(), starSprite.Get(), shadowSprite.Get(), emblem.Get()})
        Helper::reposLocalY(sprite->object, sprite->object->LocalPosition().y - shadowBottomY);
    cardSpriteOriPos = cardSprite->object->LocalPosition();
    if (BoxCollider* collider = CachedBoxCollider()) collider->center = {0, std::abs(shadowBottomY), 0};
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

/// Updates the stars and the state of the card from the saved game.
void UiLevelCard::CheckLevelProgress() {
    prevStarCount = _currentStarCount;
    _currentStarCount = 0;
    const bool wasUnlocked =
        std::exchange(isLevelUnlocked, SaveDataController::LevelIsUnlocked(levelName, Mode::Story));
    if (!isLevelUnlocked) return CurrentState(State::Locked);

    bool isEndless = false, isCompleted = false;
    Mode bestMode = Mode::Story;
    for (const Mode mode : Progress::MODES)
        for (const SceneInfoData::Difficulty difficulty : Progress::DIFFICULTIES) {
            const SceneProgress* progress = SaveDataController::GetSceneProgress(levelName, difficulty, mode);
            if (!progress) continue;
            isEndless |= progress->isEndless;
            if (!progress->isCompleted) continue;
            isCompleted = true;
            _currentStarCount = std::max(_currentStarCount, progress->stars);
            bestMode = std::max(bestMode, mode);
        }

    if (isEndless || !isCompleted) {
        if (!wasUnlocked) QueueIfNew();
        CurrentState(isEndless ? State::Endless : State::New);
    } else {
        CurrentState(bestMode == Mode::Story ? State::Completed : State::Challenged);
    }
}

/// Adds the card to `newLevelCards` if its level has just been unlocked. Ordinary levels are added one at a time, the
/// three special ones together.
void UiLevelCard::QueueIfNew() {
    if (!UsesLevelUnlock() || levelName == Settings()->unlockLevelFrom) return;
    if (!isSpecialLevel()) {
        if (!SaveDataController::NewLevelUnlocked()) return;
        newLevelCards.push_back(this);
        SaveDataController::NewLevelUnlocked(false);
    } else if (SaveDataController::gameIsJustCompleted()) {
        newLevelCards.push_back(this);
        const auto queuedSpecialLevels =
            std::ranges::count_if(newLevelCards, [](auto& card) { return card->isSpecialLevel(); });
        if (queuedSpecialLevels < std::ssize(Progress::SPECIAL_LEVELS)) return;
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
    ShowRays(false);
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
            if (!IsQueuedAsNew()) CardNew();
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

/// Shows the stamp on the card of a won level, or starts the animation that adds the stamp.
void UiLevelCard::CardDone() {
    if (!CardAnimator())
        return Helper::ChangeSprite(cardSprite, _currentState == State::Challenged ? "levelcard_3" : "levelcard_2");

    waitForCardAnim = playModeAnim;
    hasStamp = !playModeAnim;
    // After a first win, the animation adds the emblem.
    emblem->Enabled(hasStamp || _currentState == State::Challenged);
    if (playModeAnim) {
        playModeAnim = false;
        Start(PlayCardAnim());
        if (_currentState == State::Completed) {
            if (levelName == "Level 0") TutLevelSelectController::justDoneLevel0 = true;
            if (levelName == "Level 1") TutLevelSelectController::justDoneLevel1 = true;
            return;  // the trail is drawn after the card has been stamped
        }
    } else {
        _cardAnimator->Idle(WonClipName());
        // New stars are shown first.
        if (completedLevel > 0 && !playStarAnim) AskQuestionsSoon();
    }
    if (!mapTrailAnim) return;
    mapTrailAnim->Alpha(1);
    mapTrailAnim->Stop();
    Helper::PlayOnce(mapTrailAnim, levelName + " Idle");
}

/// Shows the stars of the level, or starts the animation that adds new ones.
void UiLevelCard::CheckStarSprite() {
    starSprite->Enabled(_currentStarCount > 0 && !playStarAnim);
    if (_currentStarCount <= 0) return;
    if (!StarAnimator()) {
        starSprite->Enabled(true);
        Helper::ChangeSprite(starSprite, "levelstar_" + std::to_string(_currentStarCount));
    } else if (playStarAnim) {
        playStarAnim = false;
        if (prevStarCount > 0) {
            _starAnimator->Idle(StarClipName(prevStarCount));
            starSprite->Enabled(true);
        }
        Start(PlayStarAnim());
    } else {
        _starAnimator->Idle(StarClipName(_currentStarCount));
    }
    shadowSprite->Enabled(true);
}

/// Makes the card move up and down and sparkle, because its level can be played.
void UiLevelCard::Unlocked() {
    Object* card = cardSprite->object;
    Tween::CancelAll(card);
    Tween::MoveLocalY(card, cardSpriteOriPos.y + BOB_HEIGHT, BOB_SECONDS, Instant::Hash(TweenType::pingPong));
    ShowRays(_currentState == State::New);

    ParticleHandler* sparkles = UsesLevelUnlock() ? UiLevelSelectController::GetCardUnlockParticle() : nullptr;
    if (!sparkles) return;
    const Object* shadow = shadowSprite->object;
    sparkles->object->Parent(object, Transform::KeepLocal);
    sparkles->object->LocalPosition({0, shadow->LocalPosition().y + shadow->LocalScale().y, SPARKLES_Z});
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
    Tween::TurnZ(rays, -360, RAYS_TURN_SECONDS, Instant::Hash(TweenType::clamp));  // again and again
}

/// Makes the card of a new level pop up. Returns the duration in seconds.
float UiLevelCard::CardShow() {
    lock->Active(false);
    object->LocalScale(vec3(CARD_SHOW_START_SCALE));
    cardSprite->Enabled(true);
    Tween::Scale(object, vec3(1), CARD_SHOW_SECONDS, Instant::Hash(TweenType::easeOutElastic, "CardNew", object));
    return CARD_SHOW_SECONDS;
}

void UiLevelCard::OnButtonClick() {
    using Map = UiLevelSelectController;
    if (!ButtonCtrl()->Enabled() || !Map::uiLevelSelect->CanOpenNewUI() || UiLevelDetailController::IsExiting() ||
        Map::IsPlayingCardAnim() || Map::IsPlayingStarAnim())
        return;
    selectedScene = levelName;
    Map::OpenScreen([] { UiLevelDetailController::Open(); });
}
