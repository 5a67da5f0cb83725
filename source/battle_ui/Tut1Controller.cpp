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
#include "core/Instant.h"
#include "core/UiAnimateController.h"
#include "core/UiButtonController.h"
#include "enemies/EnemyController.h"
#include "engine/data/TypeOf.h"
#include "engine/interface/Interface.h"
#include "persistence/SaveDataController.h"
#include "things/ItemController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(Tut1Controller);

using PanelType = Panel::PanelType;

namespace {
constexpr float ABOVE_ETHER = 30, ABOVE_FRIEND = 50, ABOVE_TARGET = 20;
constexpr float CARD_FLASH = 0.5f, CARD_FLASH_TIME = 0.5f;
constexpr vec3 ON_FRIEND{0, 30, 0}, DOT_ON_HAND{0, -8, 0};
constexpr vec3 CARD_HANGS{0, -39, 0};  // offset from the position of the button
constexpr vec3 GRIP{-46, 0, 0};        // where the hand holds the card, without covering the price or the unit's health
constexpr float DRAG_TIME = 1.5f, LET_GO_AFTER = 1, TRAIL_GROWS = 1.2f;
constexpr const char* GROW = "Drag the card to yourself. There will be room for one more.";

bool SomebodyCanUpgrade() {
    for (const PlayerController* unit : PlayerController::enabledFollowers.All())
        if (unit->CanUpgrade()) return true;
    return false;
}
}  // namespace

void Tut1Controller::OnCreated() {
    tut1 = this;
    PreparePointers();
    SaveDataController::onSlotChosen.Add(this, &Tut1Controller::ForgetPlayer);
}
void Tut1Controller::OnEnabled() {
    if (upgradeButton) upgradeButton->onButtonPress.Add(this, &Tut1Controller::OnButtonPress);
}
void Tut1Controller::OnDisabled() {
    if (upgradeButton) upgradeButton->onButtonPress.Remove(this, &Tut1Controller::OnButtonPress);
}

void Tut1Controller::OnFrame() {
    const bool isLevelLesson =
        prevTut1Type == Tut1Type::PointAtAvailableUnit || prevTut1Type == Tut1Type::PointAtLevelUpCard;
    if (isLevelLesson && !SomebodyCanUpgrade()) {
        // The mana was spent on something else. The battle would wait for ever.
        Helper::AddOnce(_usedTuts, Tut1Type::PointAtLevelUpCard);
        return Disable();
    }
    const bool isCardLesson = prevTut1Type == Tut1Type::PointAtUpgradeCard || prevTut1Type == Tut1Type::PointAtSummoner;
    // A unit was dismissed and a slot is free, so the book shows units instead of the summoner's card.
    if (isCardLesson && SpellBookPage::CurSpellBookState() == SpellBookState::ShowSummonCards) return Disable();
    const bool isStill = prevTut1Type == Tut1Type::PointAtLevelUpCard || prevTut1Type == Tut1Type::PointAtStartButton;
    if (isStill || !ScreenInterrupted()) {
        FollowTargets();
        if (tapHint->object->Active()) tapHint->object->LocalPosition(dragFinger->object->LocalPosition());
    } else if (prevTut1Type != Tut1Type::PointAtSummonSlot && prevTut1Type != Tut1Type::PointAtSummoner) {
        DisablePointArrow();
    }
}

// ---- conditions, and what the lesson blocks

const Tut0Controller::Lesson Tut1Controller::LESSON{
    "Level 1", &Lesson::Settings::enableTut1, &Lesson::Settings::enableTut1ForTesting, &Lesson::Settings::triggerTuts1};

bool Tut1Controller::CanOpen() { return tut1 && IsPlayed(LESSON); }
bool Tut1Controller::TutIsOpen(Tut1Type type) {
    return CurrentOpenTut() == type && UiGameController::PanelIsOpen(PanelType::Tut1);
}
Tut1Type Tut1Controller::CurrentOpenTut() { return tut1 ? tut1->prevTut1Type : Tut1Type::None; }
bool Tut1Controller::IsDue(Tut1Type type) {
    return tut1 && tut1->dueType == type && UiGameController::PanelIsOpen(PanelType::Tut1);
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

Tut1Controller::SetUp Tut1Controller::SetUpOf(Tut1Type type) {
    using Me = Tut1Controller;
    static constexpr SetUp SET_UPS[] = {&Me::PointAtNothing,        &Me::PointAtEther,       &Me::PointAtAvailableUnit,
                                        &Me::PointAtLevelUpCard,    &Me::PointAtNothing,     &Me::PointAtDisguisedEnemy,
                                        &Me::PointAtProvidedTarget, &Me::PointAtUpgradeCard, &Me::PointAtSummoner,
                                        &Me::PointAtSummonCard,     &Me::PointAtSummonSlot,  &Me::PointAtDragCardToSlot,
                                        &Me::PointAtStartButton};
    return SET_UPS[static_cast<int>(type)];
}

void Tut1Controller::InitTut(Tut1Type type, bool overrideCanOpenCheck, Object* target) {
    if (!tut1 || type == Tut1Type::None || (!overrideCanOpenCheck && !CanOpen())) return;
    UiGameController::OpenPanelOverlay(PanelType::Tut1, true, true);
    tut1->DisableSprites();
    tut1->ForgetTargets();
    tut1->dueType = type;
    const SummonerController* summoner = SummonerController::summoner;
    if (!summoner || SummonerController::IsCameraFocused()) return tut1->Open(type, target);
    TweenOptions options;
    options.then = WhileAlive(tut1.Get(), &Tut1Controller::Open, type, Ref<Object>(target));
    GameController::CameraFocusTo(summoner->object->Position(), 1, options);
}

void Tut1Controller::Open(Tut1Type type, Ref<Object> target) {
    // The lesson may have ended, or another battle may have begun, while the camera was moving.
    if (!IsDue(type)) return;
    providedTarget = target;
    prevTut1Type = type;
    Helper::AddOnce(_usedTuts, type);
    if (type == Tut1Type::PointAtUpgradeCard || type == Tut1Type::PointAtSummoner) Say(GROW);
    (this->*SetUpOf(type))();
}

void Tut1Controller::PutAway() {
    tut1->DisableSprites();
    tut1->ForgetTargets();
    tut1->prevTut1Type = tut1->dueType = Tut1Type::None;
    UiGameController::OpenPanelOverlay(PanelType::Tut1, false, true);
}
void Tut1Controller::Disable() {
    if (!tut1) return;
    PutAway();
    GameController::AllowCameraMove(true);
}

void Tut1Controller::ForgetBattle() {
    if (!tut1) return;
    PutAway();
    if (Helper::Contains(tut1->_usedTuts, Tut1Type::PointAtLevelUpCard)) return;
    tut1->_usedTuts.clear();
    tut1->usedTuts.clear();
}
void Tut1Controller::ForgetPlayer(const SaveSlot&) {
    _usedTuts.clear();
    usedTuts.clear();
}

void Tut1Controller::CheckTrigger(const std::string& triggerName) {
    if (!CanOpen()) return;
    for (const std::string& step : tut1->StepsOf(LESSON, triggerName))
        InitTut(FromText<Tut1Type>(step).value_or(Tut1Type::None));
}
void Tut1Controller::CheckPointAtStartButton() {
    if (CanOpen() && !PlayerController::enabledFollowers.Empty()) InitTut(Tut1Type::PointAtStartButton);
}
void Tut1Controller::ShowPointArrow(bool isShow) {
    if (tut1) tut1->pointArrow->object->Active(isShow);
}

void Tut1Controller::InitiateTrigger(Tut1Type type) {
    PathPointController::InitiateTriggerEvent("tut1 - " + ToText(type));
}

void Tut1Controller::DisableSprites() {
    Tut0Controller::DisableSprites();
    for (const UISprite* part : {levelUpCard.Get(), tapHint.Get()}) {
        Tween::CancelAll(part->object);
        part->object->Active(false);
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
    PointAbove(ether->object, ABOVE_ETHER);
}
void Tut1Controller::PointAtAvailableUnit() {
    if (const PlayerController* unit = PlayerController::enabledFollowers.First())
        PointAbove(unit->object, ABOVE_FRIEND);
}
void Tut1Controller::PointAtDisguisedEnemy() {
    if (!EnemyController::GetEnabledEnemies(EnemySpawnMode::Disguised).empty()) GameController::AllowCameraMove(true);
}

void Tut1Controller::PointAtProvidedTarget() {
    if (!providedTarget || !providedTarget->Get<EnemyController>()) return;
    PointAbove(providedTarget, ABOVE_TARGET);
    pointTargetType = PointType::Finger;
    tapHint->object->Active(true);
    tapHint->object->Get<UiAnimateController>()->Play(true);
    EnableDragFinger(true);
    dragFinger->object->Get<UiAnimateController>()->Play(true);
}

void Tut1Controller::PointAtUpgradeCard() {
    const SummonCard* card = SummonCardsPanel::UpgradeCard();
    const SummonerController* summoner = SummonerController::summoner;
    if (!card || !card->object->ActiveWithParents() || !summoner) return;
    const TargetNOffset target{summoner->object};
    Demonstrate(card->Pivot(), target.UiPos(), target, TargetNOffset{card->object});
}
void Tut1Controller::PointAtSummoner() {
    const SummonerController* summoner = SummonerController::summoner;
    if (summoner) PointArrow(TargetNOffset{summoner->object, {0, ABOVE_FRIEND, 0}}.UiPos(), PointDir::DOWN);
}

// ---- a unit's next level

void Tut1Controller::OnButtonPress(bool isPressed) {
    if (isPressed && TutIsOpen(Tut1Type::PointAtLevelUpCard))
        InitTut(Tut1Type::DragLevelUpCard_noUse);
    else if (!isPressed && TutIsOpen(Tut1Type::DragLevelUpCard_noUse))
        InitTut(Tut1Type::PointAtLevelUpCard);
}

Sequence Tut1Controller::DrawLevelUpCardAnim() {
    const vec3 button{UiInfoBarController::upgradeBtnPosX(), UiInfoBarController::upgradeBtnPosY(), 0};
    const vec3 place = button + CARD_HANGS, start = place + GRIP;
    Object *hand = dragFinger->object, *card = levelUpCard->object, *trail = dragTrail->object, *dot = tapDot->object;
    const TweenOptions sway = Instant::Hash(TweenType::easeInOutQuint);
    while (true) {
        const PlayerController* unit = PlayerController::ChosenUnit();
        const vec3 end = unit ? TargetNOffset{unit->object, ON_FRIEND}.UiPos() : start;
        const vec3 way = end - start;
        PointDragFinger(start, PointDir::UP);
        PointDragTrail(start, PointDir::UP);
        card->Active(true);
        card->LocalPosition(place);
        Helper::ChangeSprite(dragFinger, RAISED);
        Helper::rescaleX(trail, 0);
        Helper::rescaleY(trail, glm::length(way));
        Helper::rerotateZ(trail, glm::degrees(std::atan2(-way.x, way.y)));
        dragTrail->Alpha(0);
        levelUpCard->Alpha(0);
        Helper::AlphaTween(dragFinger, 0, 1, 0.5f);
        co_await Seconds(0.5f);

        Helper::AlphaTween(levelUpCard, 0, 0.5f, 0.5f, Instant::Hash(0.2f));
        co_await Seconds(0.7f);

        Helper::ChangeSprite(dragFinger, PRESSED);
        ResetTapDot();
        TapDotExpand(1);
        Tween::MoveLocal(card, end - GRIP, DRAG_TIME, sway);
        Tween::MoveLocal(hand, end, DRAG_TIME, sway);
        Tween::MoveLocal(dot, end + DOT_ON_HAND, DRAG_TIME, sway);
        dragTrail->Alpha(1);
        Tween::ScaleX(trail, TRAIL_GROWS * dragTrailInitScale.x, DRAG_TIME, sway);
        Helper::AlphaTween(levelUpCard, 0.5f, 0, 0.5f, Instant::Hash(LET_GO_AFTER));
        Helper::AlphaTween(dragTrail, 1, 0, 0.5f, Instant::Hash(LET_GO_AFTER));
        Helper::AlphaTween(dragFinger, 1, 0, 0.5f, Instant::Hash(LET_GO_AFTER));
        co_await Seconds(LET_GO_AFTER);

        Helper::ChangeSprite(dragFinger, RAISED);
        TapDotContract(1);
        co_await Seconds(DRAG_TIME - LET_GO_AFTER);
        for (const Object* part : {hand, card, trail, dot}) Tween::CancelAll(part);
    }
}
void Tut1Controller::CancelTweening() {
    if (tut1 && tut1->prevTut1Type == Tut1Type::PointAtLevelUpCard) tut1->DisableSprites();
}

// ---- the summoner's next level

void Tut1Controller::FlashUpgradeCard() {
    const std::vector<SummonCard*> cards = SummonCardsPanel::ActiveCards(SpellBookState::ShowUpgradeCards);
    if (cards.empty()) return;
    UISprite* flash = cards.front()->flash;
    const bool canUpgrade = CanOpen() && cards.front()->object->Active() && SummonerController::Level() <= 1 &&
                            SpellBookPage::CurSpellBookState() == SpellBookState::ShowUpgradeCards &&
                            SummonerController::CanUpgrade();
    if (!canUpgrade) {
        Tween::CancelAll(flash->object);
        flash->Enabled(false);
        return;
    }
    flash->Enabled(true);
    if (!Tween::IsTweening(flash->object)) {
        flash->object->LocalScale(cards.front()->background->object->LocalScale());
        Helper::AlphaTween(flash, CARD_FLASH, 0, CARD_FLASH_TIME,
                           Instant::HashLoop(TweenType::notUsed, TweenType::pingPong));
    }
    if (!TutIsOpen(Tut1Type::PointAtUpgradeCard)) InitTut(Tut1Type::PointAtUpgradeCard);
}
