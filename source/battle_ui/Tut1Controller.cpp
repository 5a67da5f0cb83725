#include "battle_ui/Tut1Controller.h"

#include <cmath>

#include "battle_ui/SpellBookPage.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/UiAnimateController.h"
#include "core/UiButtonController.h"
#include "enemies/EnemyController.h"
#include "engine/data/TypeOf.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "persistence/SaveDataController.h"
#include "things/ItemController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(Tut1Controller);

using PanelType = Panel::PanelType;

namespace {
constexpr float ETHER_ARROW_HEIGHT = 30, UNIT_ARROW_HEIGHT = 50, ENEMY_HAND_HEIGHT = 20;
constexpr float LEVEL_CARD_FLASH_ALPHA = 0.5f, LEVEL_CARD_FLASH_SECONDS = 0.5f;
constexpr vec3 UNIT_DROP_OFFSET{0, 30, 0}, HAND_DOT_OFFSET{0, -8, 0};
constexpr vec3 LEVEL_CARD_OFFSET{0, -39, 0};  // from the position of the button
constexpr vec3 HAND_GRIP_OFFSET{-46, 0, 0};   // the hand must not cover the card's price or the unit's health
constexpr float CARD_DRAG_SECONDS = 1.5f, SECONDS_UNTIL_CARD_RELEASE = 1, TRAIL_WIDTH_FACTOR = 1.2f;
constexpr const char* SUMMONER_CARD_TEXT = "Drag the card to yourself. There will be room for one more.";

bool CanAnyUnitGainLevel() {
    for (const PlayerController* unit : PlayerController::enabledFollowers.All())
        if (unit->CanUpgrade()) return true;
    return false;
}
}  // namespace

void Tut1Controller::OnCreated() {
    tut1 = this;
    PreparePointers();
    SaveDataController::onSlotChosen.Add(this, &Tut1Controller::OnSaveSlotChosen);
}
void Tut1Controller::OnEnabled() {
    if (upgradeButton) upgradeButton->onButtonPress.Add(this, &Tut1Controller::OnButtonPress);
}
void Tut1Controller::OnDisabled() {
    if (upgradeButton) upgradeButton->onButtonPress.Remove(this, &Tut1Controller::OnButtonPress);
}

/// Called in every frame. Ends the lesson if the player can no longer do what the lesson asks. Otherwise moves the
/// lesson's hand and arrow together with the things at which they point.
void Tut1Controller::OnFrame() {
    // Two steps ask the player to buy the next level of a unit.
    const bool asksForUnitLevel =
        currentLesson == Tut1Type::PointAtAvailableUnit || currentLesson == Tut1Type::PointAtLevelUpCard;
    if (asksForUnitLevel && !CanAnyUnitGainLevel()) {
        // Unlocks summoning during the fight, which the lesson forbids until this list contains the step.
        Helper::AddOnce(_usedTuts, Tut1Type::PointAtLevelUpCard);
        return Disable();
    }

    // Two other steps ask him to buy the summoner's next level. Her card is gone when the spell book shows the cards
    // for summoning units instead.
    const bool asksForSummonerLevel =
        currentLesson == Tut1Type::PointAtUpgradeCard || currentLesson == Tut1Type::PointAtSummoner;
    const bool isSummonerCardGone =
        asksForSummonerLevel && SpellBookPage::CurSpellBookState() == SpellBookState::ShowSummonCards;
    if (isSummonerCardGone) return Disable();

    // A touch on the battlefield hides the hand and the arrow, except in these two steps.
    const bool ignoresTouches =
        currentLesson == Tut1Type::PointAtLevelUpCard || currentLesson == Tut1Type::PointAtStartButton;
    const bool isInterrupted = !ignoresTouches && ScreenInterrupted();  // during a touch, this call hides the hand
    if (isInterrupted) {
        // While the player drags a card, the arrow stays, because it shows where to drop the card.
        const bool isDraggingCard =
            currentLesson == Tut1Type::PointAtSummonSlot || currentLesson == Tut1Type::PointAtSummoner;
        if (!isDraggingCard) DisablePointArrow();
        return;
    }

    FollowTargets();
    // The ring under the tapping hand moves with the hand.
    if (tapHint->object->Active()) tapHint->object->LocalPosition(dragFinger->object->LocalPosition());
}

// ---- conditions, and what the lesson blocks

const Tut0Controller::Lesson Tut1Controller::LESSON{
    "Level 1", &Lesson::Settings::enableTut1, &Lesson::Settings::enableTut1ForTesting, &Lesson::Settings::triggerTuts1};

bool Tut1Controller::CanOpen() { return tut1 && IsLessonActive(LESSON); }
bool Tut1Controller::TutIsOpen(Tut1Type step) {
    return CurrentOpenTut() == step && UiGameController::PanelIsOpen(PanelType::Tut1);
}
Tut1Type Tut1Controller::CurrentOpenTut() { return tut1 ? tut1->currentLesson : Tut1Type::None; }
bool Tut1Controller::IsCurrentStep(Tut1Type step) {
    return tut1 && tut1->requestedLesson == step && UiGameController::PanelIsOpen(PanelType::Tut1);
}
const std::vector<Tut1Type>& Tut1Controller::UsedTuts() {
    static const std::vector<Tut1Type> none;
    return tut1 ? tut1->_usedTuts : none;
}

bool Tut1Controller::CanSummonUnit() {
    return !CanOpen() || Helper::Contains(UsedTuts(), Tut1Type::PointAtLevelUpCard);
}
bool Tut1Controller::CanDismissUnit(const PlayerController* unit) {
    if (!CanOpen()) return true;
    return CanSummonUnit() && (PlayerController::enabledFollowers.Count() != 1 || unit->Level() >= 2);
}

// ---- opening and closing a step

/// Returns the function that shows this step of the lesson, for example with an arrow.
Tut1Controller::StepFunction Tut1Controller::FunctionOfStep(Tut1Type step) {
    using Step = Tut1Type;
    using Self = Tut1Controller;
    struct Entry {
        Step step;
        StepFunction function;
    };
    static constexpr Entry ENTRIES[] = {
        {Step::PointAtEther, &Self::PointAtEther},
        {Step::PointAtAvailableUnit, &Self::PointAtAvailableUnit},
        {Step::PointAtLevelUpCard, &Self::PointAtLevelUpCard},
        {Step::PointAtDisguisedEnemy, &Self::PointAtDisguisedEnemy},
        {Step::PointAtProvidedTarget, &Self::PointAtProvidedTarget},
        {Step::PointAtUpgradeCard, &Self::PointAtUpgradeCard},
        {Step::PointAtSummoner, &Self::PointAtSummoner},
        {Step::PointAtSummonCard, &Self::PointAtSummonCard},
        {Step::PointAtSummonSlot, &Self::PointAtSummonSlot},
        {Step::PointAtDragCardToSlot, &Self::PointAtDragCardToSlot},
        {Step::PointAtStartButton, &Self::PointAtStartButton},
    };
    for (const Entry& entry : ENTRIES)
        if (entry.step == step) return entry.function;
    return &Self::PointAtNothing;  // the other steps show nothing
}

/// Moves the camera to the summoner, and then opens a step of the lesson. `target` is the enemy to point at, or null.
/// With `inAnyLevel`, the step also opens where the lesson is not active.
void Tut1Controller::InitTut(Tut1Type step, bool inAnyLevel, Object* target) {
    const bool canOpenHere = inAnyLevel || CanOpen();
    if (!tut1 || step == Tut1Type::None || !canOpenHere) return;
    UiGameController::OpenPanelOverlay(PanelType::Tut1, /*isOpen=*/true, /*resetPosition=*/true);
    tut1->DisableSprites();
    tut1->ClearTargets();
    tut1->requestedLesson = step;

    const SummonerController* summoner = SummonerController::summoner;
    if (!summoner || SummonerController::IsCameraFocused()) return tut1->Open(step, target);
    TweenOptions options;
    options.then = WhileAlive(tut1.Get(), &Tut1Controller::Open, step, Ref<Object>(target));
    GameController::CameraFocusTo(summoner->object->Position(), /*seconds=*/1, options);
}

/// Opens the step that InitTut has requested. By now, the camera shows the summoner.
void Tut1Controller::Open(Tut1Type step, Ref<Object> target) {
    // While the camera was moving, the lesson may have ended, or another step may have been requested.
    const bool isStillRequested = IsCurrentStep(step);
    if (!isStillRequested) return;
    providedTarget = target;
    currentLesson = step;
    Helper::AddOnce(_usedTuts, step);
    const bool isSummonerCardStep = step == Tut1Type::PointAtUpgradeCard || step == Tut1Type::PointAtSummoner;
    if (isSummonerCardStep) ShowText(SUMMONER_CARD_TEXT);  // the other steps have no text
    (this->*FunctionOfStep(step))();                       // points at something, if the step needs this
}

void Tut1Controller::CloseLesson() {
    tut1->DisableSprites();
    tut1->ClearTargets();
    tut1->currentLesson = tut1->requestedLesson = Tut1Type::None;
    UiGameController::OpenPanelOverlay(PanelType::Tut1, /*isOpen=*/false, /*resetPosition=*/true);
}
void Tut1Controller::Disable() {
    if (!tut1) return;
    CloseLesson();
    GameController::AllowCameraMove(true);
}

void Tut1Controller::ForgetBattle() {
    if (!tut1) return;
    CloseLesson();
    if (Helper::Contains(tut1->_usedTuts, Tut1Type::PointAtLevelUpCard)) return;
    tut1->_usedTuts.clear();
    tut1->usedTuts.clear();
}
void Tut1Controller::OnSaveSlotChosen(const SaveSlot&) {
    _usedTuts.clear();
    usedTuts.clear();
}

void Tut1Controller::CheckTrigger(const std::string& triggerName) {
    if (!CanOpen()) return;
    for (const std::string& step : tut1->TakeStepsForTrigger(LESSON, triggerName))
        InitTut(FromText<Tut1Type>(step).value_or(Tut1Type::None));
}
void Tut1Controller::CheckPointAtStartButton() {
    if (CanOpen() && !PlayerController::enabledFollowers.Empty()) InitTut(Tut1Type::PointAtStartButton);
}
void Tut1Controller::ShowPointArrow(bool isShown) {
    if (tut1) tut1->pointArrow->object->Active(isShown);
}

void Tut1Controller::InitiateTrigger(Tut1Type step) {
    PathPointController::InitiateTriggerEvent("tut1 - " + ToText(step));
}

void Tut1Controller::DisableSprites() {
    Tut0Controller::DisableSprites();
    for (const UISprite* sprite : {levelUpCard.Get(), tapHint.Get()}) {
        Tween::CancelAll(sprite->object);
        sprite->object->Active(false);
    }
}

// ---- what the steps point at

void Tut1Controller::PointAbove(Object* target, float height) {
    pointTarget = target;
    pointTargetOffsetPos = {0, height, 0};
    pointTargetType = PointType::Arrow;
}

void Tut1Controller::PointAtEther() {
    ItemController* ether = ItemController::GetEnabledItem(ItemType::Ether);
    if (!ether) return;
    ether->UseForTutorial();
    PointAbove(ether->object, ETHER_ARROW_HEIGHT);
}
void Tut1Controller::PointAtAvailableUnit() {
    if (const PlayerController* unit = PlayerController::enabledFollowers.First())
        PointAbove(unit->object, UNIT_ARROW_HEIGHT);
}
void Tut1Controller::PointAtDisguisedEnemy() {
    if (!EnemyController::GetEnabledEnemies(EnemySpawnMode::Disguised).empty()) GameController::AllowCameraMove(true);
}

/// Shows a hand that taps an enemy.
void Tut1Controller::PointAtProvidedTarget() {
    if (!providedTarget || !providedTarget->Get<EnemyController>()) return;
    PointAbove(providedTarget, ENEMY_HAND_HEIGHT);
    pointTargetType = PointType::Finger;  // a hand instead of the arrow
    tapHint->object->Active(true);        // a ring that spreads where the hand taps
    tapHint->object->Get<UiAnimateController>()->Play(/*shouldLoop=*/true);
    EnableDragFinger(true);
    dragFinger->object->Get<UiAnimateController>()->Play(/*shouldLoop=*/true);
}

/// Shows a hand that drags the card of the summoner's next level to her.
void Tut1Controller::PointAtUpgradeCard() {
    const SummonCard* card = SummonCardsPanel::UpgradeCard();
    const SummonerController* summoner = SummonerController::summoner;
    if (!card || !card->object->ActiveWithParents() || !summoner) return;
    const TargetNOffset target{summoner->object};
    DemonstrateDrag(card->Pivot(), target.UiPos(), /*fromTarget=*/TargetNOffset{card->object}, /*toTarget=*/target);
}
void Tut1Controller::PointAtSummoner() {
    const SummonerController* summoner = SummonerController::summoner;
    if (summoner) PointArrow(TargetNOffset{summoner->object, {0, UNIT_ARROW_HEIGHT, 0}}.UiPos(), PointDir::DOWN);
}

// ---- a unit's next level

/// While the player holds the card of a unit's next level, the lesson hides its hand.
void Tut1Controller::OnButtonPress(bool isPressed) {
    if (isPressed && TutIsOpen(Tut1Type::PointAtLevelUpCard))
        InitTut(Tut1Type::DragLevelUpCard_noUse);
    else if (!isPressed && TutIsOpen(Tut1Type::DragLevelUpCard_noUse))
        InitTut(Tut1Type::PointAtLevelUpCard);
}

/// Shows a hand that drags the card of the next level to the selected unit, again and again.
Sequence Tut1Controller::DemonstrateLevelCard() {
    const vec3 buttonPosition{UiInfoBarController::upgradeBtnPosX(), UiInfoBarController::upgradeBtnPosY(), 0};
    const vec3 cardStart = buttonPosition + LEVEL_CARD_OFFSET, handStart = cardStart + HAND_GRIP_OFFSET;
    Object *hand = dragFinger->object, *card = levelUpCard->object, *trail = dragTrail->object, *dot = tapDot->object;
    const TweenOptions smoothly{.ease = TweenType::easeInOutQuint};
    while (true) {
        const PlayerController* unit = PlayerController::ChosenUnit();
        const vec3 handEnd = unit ? TargetNOffset{unit->object, UNIT_DROP_OFFSET}.UiPos() : handStart;
        const vec3 dragVector = handEnd - handStart;
        PointDragFinger(handStart, PointDir::UP);
        PointDragTrail(handStart, PointDir::UP);
        card->Active(true);
        card->LocalPosition(cardStart);
        Helper::ChangeSprite(dragFinger, RAISED_HAND_SPRITE);
        Helper::rescaleX(trail, 0);
        Helper::rescaleY(trail, glm::length(dragVector));
        Helper::rerotateZ(trail, glm::degrees(std::atan2(-dragVector.x, dragVector.y)));
        dragTrail->Alpha(0);
        levelUpCard->Alpha(0);
        Helper::AlphaTween(dragFinger, 0, 1, 0.5f);
        co_await Seconds(0.5f);

        Helper::AlphaTween(levelUpCard, 0, 0.5f, 0.5f, {.delay = 0.2f});
        co_await Seconds(0.7f);

        Helper::ChangeSprite(dragFinger, PRESSED_HAND_SPRITE);
        ResetTapDot();
        TapDotExpand(1);
        Tween::MoveLocal(card, handEnd - HAND_GRIP_OFFSET, CARD_DRAG_SECONDS, smoothly);
        Tween::MoveLocal(hand, handEnd, CARD_DRAG_SECONDS, smoothly);
        Tween::MoveLocal(dot, handEnd + HAND_DOT_OFFSET, CARD_DRAG_SECONDS, smoothly);
        dragTrail->Alpha(1);
        Tween::ScaleX(trail, TRAIL_WIDTH_FACTOR * dragTrailInitScale.x, CARD_DRAG_SECONDS, smoothly);
        Helper::AlphaTween(levelUpCard, 0.5f, 0, 0.5f, {.delay = SECONDS_UNTIL_CARD_RELEASE});
        Helper::AlphaTween(dragTrail, 1, 0, 0.5f, {.delay = SECONDS_UNTIL_CARD_RELEASE});
        Helper::AlphaTween(dragFinger, 1, 0, 0.5f, {.delay = SECONDS_UNTIL_CARD_RELEASE});
        co_await Seconds(SECONDS_UNTIL_CARD_RELEASE);

        Helper::ChangeSprite(dragFinger, RAISED_HAND_SPRITE);
        TapDotContract(1);
        co_await Seconds(CARD_DRAG_SECONDS - SECONDS_UNTIL_CARD_RELEASE);
        for (const Object* part : {hand, card, trail, dot}) Tween::CancelAll(part);
    }
}
void Tut1Controller::CancelTweening() {
    if (tut1 && tut1->currentLesson == Tut1Type::PointAtLevelUpCard) tut1->DisableSprites();
}

// ---- the summoner's next level

/// While the player can buy the summoner's second level, makes the card for this level flash and points at the card.
void Tut1Controller::FlashUpgradeCard() {
    const std::vector<SummonCard*> cards = SummonCardsPanel::ActiveCards(SpellBookState::ShowUpgradeCards);
    if (cards.empty()) return;
    const SummonCard* card = cards.front();  // the only card for the summoner's levels
    const bool isCardShown =
        card->object->Active() && SpellBookPage::CurSpellBookState() == SpellBookState::ShowUpgradeCards;
    const bool canBuyLevel2 = SummonerController::Level() <= 1 && SummonerController::CanUpgrade();
    const bool isLessonActive = CanOpen();
    const bool shouldFlash = isLessonActive && isCardShown && canBuyLevel2;

    UISprite* flash = card->flash;
    if (!shouldFlash) {
        Tween::CancelAll(flash->object);
        flash->Enabled(false);
        return;
    }

    flash->Enabled(true);
    const bool isFlashing = Tween::IsTweening(flash->object);
    if (!isFlashing) {
        flash->object->LocalScale(card->background->object->LocalScale());
        const TweenOptions backAndForth{.ease = TweenType::linear, .loopType = TweenType::pingPong};
        Helper::AlphaTween(flash, LEVEL_CARD_FLASH_ALPHA, 0, LEVEL_CARD_FLASH_SECONDS, backAndForth);
    }
    if (!TutIsOpen(Tut1Type::PointAtUpgradeCard)) InitTut(Tut1Type::PointAtUpgradeCard);
}
