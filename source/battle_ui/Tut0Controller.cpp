#include "battle_ui/Tut0Controller.h"

#include <algorithm>
#include <array>
#include <span>

#include "battle_ui/BattleFingers.h"
#include "battle_ui/BattleOpening.h"
#include "battle_ui/SkillTutorial.h"
#include "battle_ui/SpellBookPage.h"
#include "battle_ui/StartGamePanel.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiMainController.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiMenuController.h"
#include "engine/data/TypeOf.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "records/ComponentType.h"
#include "records/EnemySpawn.h"
#include "records/PlayerClassType.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(Tut0Controller);

using PanelType = Panel::PanelType;

namespace {
constexpr vec3 SLOT_ARROW_OFFSET{0, 20, 0}, SLOT_HAND_OFFSET{0, 5, 0};
constexpr vec3 START_BUTTON_ARROW_OFFSET{0, 50, 0}, UNIT_ARROW_OFFSET{0, 50, 0};
constexpr vec3 UNIT_HAND_OFFSET{5, 20, 0}, BESIDE_SUMMONER_OFFSET{-90, 90, 0};
constexpr vec3 SKILL_SIGN_OFFSET{0, 100, 0};
constexpr float SUMMON_CARD_FLASH_ALPHA = 0.5f, SUMMON_CARD_FLASH_SECONDS = 0.5f;

constexpr const char *MOVE_UNIT_TEXT = "Drag friends to where you need them.",
                     *MOVE_ARCHER_TEXT = "Drag friends to where you need them. Archers like it behind.",
                     *HEAL_TEXT = "Somebody hurt? Drag the heart to them. It costs nothing.",
                     *LOOK_AROUND_TEXT = "Drag the ground to look ahead.";
struct StepText {
    Tut0Type step;
    const char* text;
};
constexpr auto STEP_TEXTS =
    std::to_array<StepText>({{Tut0Type::PointAtRegenSkill, HEAL_TEXT},
                             {Tut0Type::PointAtInjuredUnit, HEAL_TEXT},
                             {Tut0Type::PointAtMapPan, LOOK_AROUND_TEXT},
                             {Tut0Type::PointAtEnemyWaveWithTimer, Tut0Controller::TAP_RING_HINT}});

/// An enemy group whose countdown ring the lesson explains. With the offset, the hand does not cover the enemies.
struct TaughtGroup {
    const char* name;
    vec3 handOffset;
};
constexpr auto TAUGHT_GROUPS = std::to_array<TaughtGroup>(
    {{"Group 3_convert", {25, 25, 0}}, {"Group 4_Convert", {25, -25, 0}}, {"Group 5 Convert", {-25, -25, 0}}});
// Other points at which the hand can touch the ring, as offsets from its centre.
constexpr vec3 RING_POINTS[] = {{95, 0, 0}, {-95, 0, 0}, {0, 60, 0}, {-60, 0, 0}, {0, -45, 0}, {60, 0, 0}};
// Points on the hand, as offsets from the fingertip. The first five are close to the fingertip.
constexpr vec2 HAND_POINTS[] = {{0, 0},     {-20, 0},  {20, 0},     {0, -20},  {0, 20},
                                {-25, -70}, {50, -70}, {-10, -135}, {50, -135}};
constexpr std::span<const vec2> WHOLE_HAND = HAND_POINTS, FINGERTIP = WHOLE_HAND.first(5);
const TaughtGroup* FindTaughtGroup(const std::string& name) {
    return Helper::FindByMember(TAUGHT_GROUPS, &TaughtGroup::name, name);
}

vec3 DrawnUiPosition(const Object* object) {
    return AddMaths::ToUiPos_IPAD(FigureSpacing::DrawnPosition(object), UISide::Center);
}

/// A lesson wants to show a hand near `position` on the battlefield. Returns whether the hand would cover a button or
/// panel. All offsets are in interface units:
/// - `fingertipOffset` is the way from `position` to the fingertip.
/// - `handPoints` are the points of the hand that are tested, measured from the fingertip.
bool HandCoversInterface(vec3 position, vec3 fingertipOffset, std::span<const vec2> handPoints) {
    const float pixelsPerUnit =
        static_cast<float>(Screen::Height()) / static_cast<float>(UiMenuController::ManualHeight());
    const vec2 fingertip(Camera::Main()->WorldToScreen(position) + fingertipOffset * pixelsPerUnit);
    return std::ranges::any_of(handPoints, [&](vec2 handPoint) -> bool {
        return BattleFingers::UiCamRaycastHitObj(fingertip + handPoint * pixelsPerUnit);
    });
}

/// Returns the offset from the ring's centre at which the hand touches the ring without covering buttons or panels. If
/// the hand always covers some, at least the fingertip covers none, if that is possible.
vec3 ChooseHandOffset(vec3 ringCentre, vec3 usualOffset) {
    if (!HandCoversInterface(ringCentre, usualOffset, WHOLE_HAND)) return usualOffset;
    for (const auto handPoints : {WHOLE_HAND, FINGERTIP})
        for (const vec3 ringPoint : RING_POINTS)
            if (!HandCoversInterface(ringCentre, ringPoint, handPoints)) return ringPoint;
    return usualOffset;
}

/// Returns the slot for the unit that the player is about to summon. The Archer gets another slot than the Knight.
Object* SlotForNextUnit() {
    const auto& slots = SummonerController::GetSummonSlots();
    if (slots.empty()) return nullptr;
    const std::size_t slotIndex = GameController::ClassToSummon() == PlayerClassType::Archer ? 2 : 1;
    return slots[std::min(slotIndex, slots.size() - 1)]->transform;
}

/// Returns the unit that the player should move: an Archer if there is one, because a Knight has to stay in front.
const PlayerController* UnitToMove() {
    for (const PlayerController* unit : PlayerController::enabledFollowers.All())
        if (unit->classType == PlayerClassType::Archer) return unit;
    return PlayerController::enabledFollowers.First();
}
const char* MoveText() {
    const PlayerController* unit = UnitToMove();
    return unit && unit->classType == PlayerClassType::Archer ? MOVE_ARCHER_TEXT : MOVE_UNIT_TEXT;
}

/// Returns a slot to which the unit could move: the last slot, or the one before it if the unit is already in the last.
Object* GetNextAvailableSlot(const SummonSlot* slot) {
    const auto& slots = SummonerController::GetSummonSlots();
    if (!slot || slots.size() < 2) return nullptr;
    return (slots.back().get() == slot ? slots[slots.size() - 2] : slots.back())->transform;
}
}  // namespace

void Tut0Controller::OnCreated() {
    tut0 = this;
    PreparePointers();
}
void Tut0Controller::OnFrame() {
    if (!ScreenInterrupted()) FollowTargets();
}

// ---- conditions

const Tut0Controller::Lesson Tut0Controller::LESSON{
    "Level 0", &Lesson::Settings::enableTut0, &Lesson::Settings::enableTut0ForTesting, &Lesson::Settings::triggerTuts0};

bool Tut0Controller::IsLessonActive(const Lesson& lesson) {
    const GameData* data = MainController::GameData();
    if (!data || !data->gameSettings || !Camera::Main()) return false;  // the game may be closing
    const GameData::GameSettings& settings = *data->gameSettings;
    if (SceneInfoController::CurrentSceneName() != lesson.level) return settings.*lesson.testingSetting;
    return settings.*lesson.enabledSetting && MainController::Mode() == SceneInfoData::Mode::Story;
}
bool Tut0Controller::CanOpen() { return tut0 && IsLessonActive(LESSON); }
bool Tut0Controller::TutIsOpen(Tut0Type step) {
    return CurrentOpenTut() == step && UiGameController::PanelIsOpen(PanelType::Tut0) && CanOpen();
}
bool Tut0Controller::IsCurrentStep(Tut0Type step) { return CurrentOpenTut() == step && CanOpen(); }
Tut0Type Tut0Controller::CurrentOpenTut() { return tut0 ? tut0->prevType : Tut0Type::None; }
bool Tut0Controller::CanOpenEnemyWaveTimerTut(const std::string& groupName) {
    return CanOpen() && FindTaughtGroup(groupName);
}

// ---- opening and closing a step

/// Returns the function that shows this step. The table has the order of Tut0Type, which begins with None.
Tut0Controller::StepFunction Tut0Controller::FunctionOfStep(Tut0Type step) {
    using Self = Tut0Controller;
    static constexpr StepFunction STEP_FUNCTIONS[] = {nullptr,
                                                      &Self::PointAtSummonCard,
                                                      &Self::PointAtSummonSlot,
                                                      &Self::PointAtDragCardToSlot,
                                                      &Self::PointAtStartButton,
                                                      &Self::PointAtAvailableUnit,
                                                      &Self::PointAtEmptySlot,
                                                      &Self::PointAtEnemyWaveWithTimer,
                                                      &Self::PointAtDragToMovePoint,
                                                      &Self::PointAtDragToTargetPoint,
                                                      &Self::PointAtRegenSkill,
                                                      &Self::PointAtInjuredUnit,
                                                      &Self::PointAtMapPan};
    return STEP_FUNCTIONS[static_cast<int>(step)];
}

/// Opens a step of the lesson. `groupName` is the enemy group that PointAtEnemyWaveWithTimer explains.
void Tut0Controller::InitTut(Tut0Type step, const std::string& groupName) {
    if (step == Tut0Type::None || !CanOpen()) return;
    UiGameController::OpenPanelOverlay(PanelType::Tut0, /*isOpen=*/true, /*resetPosition=*/true);
    tut0->DisableSprites();
    tut0->ClearTargets();
    tut0->pointTargetType = PointType::Arrow;

    const bool isNewGroup = !groupName.empty();
    if (isNewGroup) tut0->taughtGroupName = groupName;
    tut0->prevType = step;  // the current step; the calls below can fire events that need it
    if (const StepText* stepText = Helper::FindByMember(STEP_TEXTS, &StepText::step, step))
        tut0->ShowText(stepText->text);
    (tut0->*FunctionOfStep(step))();
}

/// Ends the lesson and fires the trigger of its current step.
void Tut0Controller::Disable() {
    if (!tut0) return;
    const Tut0Type currentStep = tut0->prevType;
    if (currentStep != Tut0Type::None) InitiateTrigger(currentStep);
    CloseLesson();
}
/// Ends the lesson if its current step asks the player to move a unit during a fight.
void Tut0Controller::EndMoveLesson() {
    const bool isHoldingUnit = IsCurrentStep(Tut0Type::PointAtDragToTargetPoint);
    if (!isHoldingUnit && !IsCurrentStep(Tut0Type::PointAtDragToMovePoint)) return;
    // Both steps are completed now, but Disable only fires the trigger of the current one.
    if (isHoldingUnit) InitiateTrigger(Tut0Type::PointAtDragToMovePoint);
    Disable();
}
void Tut0Controller::ForgetBattle() {
    if (!tut0) return;
    CloseLesson();
    tut0->usedTuts.clear();
}
void Tut0Controller::CloseLesson() {
    tut0->DisableSprites();
    tut0->ClearTargets();
    UiGameController::OpenPanelOverlay(PanelType::Tut0, /*isOpen=*/false, /*resetPosition=*/true);
    tut0->prevType = Tut0Type::None;
}

void Tut0Controller::InitiateTrigger(Tut0Type step) {
    PathPointController::InitiateTriggerEvent("tut0 - " + ToText(step));
}

/// Returns the names of the steps that this trigger opens. Each step is returned only once.
std::vector<std::string> Tut0Controller::TakeStepsForTrigger(const Lesson& lesson, const std::string& triggerName) {
    const GameData::GameSettings& settings = *MainController::GameData()->gameSettings;
    const auto& stepTriggers = settings.*lesson.stepTriggers;  // each entry names a trigger and the step that it opens
    std::vector<std::string> steps;
    if (triggerName.empty()) return steps;
    for (std::size_t i = 0; i < stepTriggers.size(); ++i) {
        const std::string& step = stepTriggers[i].type;
        if (step.empty() || stepTriggers[i].trigger != triggerName) continue;
        const bool isFirstTime = usedTuts.insert(i).second;
        if (isFirstTime) steps.push_back(step);
    }
    return steps;
}
void Tut0Controller::CheckTrigger(const std::string& triggerName) {
    if (!CanOpen()) return;
    for (const std::string& step : tut0->TakeStepsForTrigger(LESSON, triggerName))
        InitTut(FromText<Tut0Type>(step).value_or(Tut0Type::None));
}

void Tut0Controller::CheckPointAtStartButton() {
    if (CanOpen() && !PlayerController::enabledFollowers.Empty()) InitTut(Tut0Type::PointAtStartButton);
}
void Tut0Controller::ShowPointArrow(bool isShown) {
    if (tut0) tut0->pointArrow->object->Active(isShown);
}

// ---- summoning the first units

void Tut0Controller::PointAtSummonCard() {
    UiGameController::OpenPanelOverlay(PanelType::GameStart, /*isOpen=*/false, /*resetPosition=*/true);
    if (const SummonCard* card = SummonCardsPanel::GetSummonCard(PlayerClassType::Knight))
        PointArrow(card->Pivot(), PointDir::RIGHT);
}

void Tut0Controller::PointAtSummonSlot() {
    if (const Object* slot = SlotForNextUnit()) PointArrow(DrawnUiPosition(slot) + SLOT_ARROW_OFFSET, PointDir::DOWN);
}

/// Shows a hand that drags the card of the next unit from the spell book to its slot. Hides the start button, which
/// PointAtStartButton shows again.
void Tut0Controller::PointAtDragCardToSlot() {
    if (SpellBookPage::CurSpellBookState() == SpellBookState::Close) SpellBookPage::AutoOpenSpellBook();
    UiGameController::OpenPanelOverlay(PanelType::GameStart, /*isOpen=*/false, /*resetPosition=*/true);
    const PlayerClassType chosenClass = GameController::ClassToSummon();
    const bool isChosen = chosenClass != NO_CLASS;
    // Until the player has chosen a card, the hand drags that of the Knight, who is summoned first.
    const SummonCard* card = SummonCardsPanel::GetSummonCard(isChosen ? chosenClass : PlayerClassType::Knight);
    Object* slot = SlotForNextUnit();
    if (card && slot)
        DemonstrateDrag(card->Pivot(), DrawnUiPosition(slot) + SLOT_HAND_OFFSET,
                        /*fromTarget=*/TargetNOffset{card->object}, /*toTarget=*/TargetNOffset{slot, SLOT_HAND_OFFSET});
}

void Tut0Controller::PointAtStartButton() {
    BattleOpening::OpenGameStartPanel();
    PointArrow({512, StartGamePanel::StartBtnPos().y + START_BUTTON_ARROW_OFFSET.y, 0}, PointDir::DOWN);
    pointArrow->object->Active(false);  // shown when the button has arrived
}

// ---- moving units

/// Shows a hand that drags a unit to another slot. The hand follows the unit and the slot when they move.
void Tut0Controller::PointAtAvailableUnit() {
    UiMainController::ShowGlowSprite(false);  // the glow where a card or unit can be dropped
    PlayerController::ChosenUnit(nullptr);    // the player learns to select a unit, so none may be selected
    const PlayerController* unit = PlayerController::enabledFollowers.First();
    if (!unit) return;
    Object* slot = GetNextAvailableSlot(unit->AssignedSummonSlot());
    if (slot)
        DemonstrateDrag(DrawnUiPosition(unit->object), DrawnUiPosition(slot),
                        /*fromTarget=*/TargetNOffset{unit->object}, /*toTarget=*/TargetNOffset{slot});
}

void Tut0Controller::PointAtEmptySlot() {
    const PlayerController* unit = PlayerController::ChosenUnit();
    const Object* slot = unit ? GetNextAvailableSlot(unit->AssignedSummonSlot()) : nullptr;
    if (slot) PointArrow(DrawnUiPosition(slot) + SLOT_ARROW_OFFSET, PointDir::DOWN);
}

/// Shows a hand that drags a unit to a position beside the summoner. The hand follows both of them when they move.
void Tut0Controller::PointAtDragToMovePoint() {
    ShowText(MoveText());
    const PlayerController* unit = UnitToMove();
    const SummonerController* summoner = SummonerController::summoner;
    if (!unit || !summoner) return;
    DemonstrateDrag(DrawnUiPosition(unit->object) + UNIT_HAND_OFFSET,
                    DrawnUiPosition(summoner->object) + BESIDE_SUMMONER_OFFSET,
                    /*fromTarget=*/TargetNOffset{unit->object, UNIT_HAND_OFFSET},
                    /*toTarget=*/TargetNOffset{summoner->object, BESIDE_SUMMONER_OFFSET});
}

/// Called when the player holds the unit that he should move. Shows him the position beside the summoner where the unit
/// should go.
void Tut0Controller::PointAtDragToTargetPoint() {
    ShowText(MoveText());
    const SummonerController* summoner = SummonerController::summoner;
    if (PlayerController::enabledFollowers.Empty() || !summoner) return;

    // Now: an arrow points at the position while the player holds the unit.
    dragToMoveTo = DrawnUiPosition(summoner->object) + BESIDE_SUMMONER_OFFSET;
    PointArrow(dragToMoveTo, PointDir::DOWN);

    // Later: if the player lets go of the unit too early, a hand shows him again how to drag the unit to this position.
    // These two values only prepare the hand.
    dragToMoveToTarget = TargetNOffset{summoner->object, BESIDE_SUMMONER_OFFSET};
    pointTargetType = PointType::Finger;
}

// ---- the fight

/// Shows a hand that taps the countdown ring of a waiting enemy group.
void Tut0Controller::PointAtEnemyWaveWithTimer() {
    const TaughtGroup* taughtGroup = FindTaughtGroup(taughtGroupName);
    const auto spawn = taughtGroup ? SceneInfoController::GetEnemySpawn(taughtGroupName) : nullptr;
    if (!spawn) return;

    // The hand follows an invisible object in the middle of the ring.
    Object* ringCentre = Object::Create("G4C Spawn Pos", /*parent=*/GameController::StageGo());
    ringCentre->Position(spawn->assignedSpawnPos);
    pointTarget = ringCentre;
    pointTargetOffsetPos = ChooseHandOffset(ringCentre->Position(), /*usualOffset=*/taughtGroup->handOffset);
    pointTargetType = PointType::Finger;

    // PointDragFinger only shows the hand at this place. TapFinger lets the hand tap.
    PointDragFinger(DrawnUiPosition(ringCentre) + pointTargetOffsetPos, PointDir::UP);
    Start(TapFinger());
}

/// Unlocks the healing skill and marks its button as new. A hand drags the skill to the most injured character.
void Tut0Controller::PointAtRegenSkill() {
    const PlayerController* injuredUnit = PlayerController::LowestHpEnabledPlayer();
    if (!injuredUnit) return;
    UiGameController::EnableSkillBtn(ComponentType::Regen, /*isUnlocked=*/true);
    const vec3 buttonPosition = SkillTutorial::SkillButtonCentre(ComponentType::Regen);
    PointNewSkill(buttonPosition + SKILL_SIGN_OFFSET, PointDir::UP);
    const SkillBtn* button = UiGameController::GetSkillBtn(ComponentType::Regen);
    DemonstrateDrag(buttonPosition, DrawnUiPosition(injuredUnit->object),
                    /*fromTarget=*/TargetNOffset{button ? button->component->object : nullptr},
                    /*toTarget=*/TargetNOffset{injuredUnit->object});
}

void Tut0Controller::PointAtInjuredUnit() {
    if (const PlayerController* injuredUnit = PlayerController::LowestHpEnabledPlayer())
        PointArrow(DrawnUiPosition(injuredUnit->object) + UNIT_ARROW_OFFSET, PointDir::DOWN);
}

/// Shows a hand that drags the map to the left.
void Tut0Controller::PointAtMapPan() { DemonstrateDrag({panMapMax, PAN_MAP_Y, 0}, {panMapMin, PAN_MAP_Y, 0}); }

// ---- the card to summon next

/// Makes the card of the unit that the player should summon next flash: first the Knight, then the Archer.
void Tut0Controller::FlashSummonCard() {
    if (!tut0) return;
    const bool needsUnits = CanOpen() && SummonerController::HaveSlotsToSummon();
    SummonCard* nextCard = nullptr;
    for (const PlayerClassType unitClass : {PlayerClassType::Knight, PlayerClassType::Archer}) {
        const bool isMissing = needsUnits && !PlayerController::HasFollower(unitClass);
        if (!nextCard && isMissing && SummonCardsPanel::CanSummonFollower(unitClass))
            nextCard = SummonCardsPanel::GetSummonCard(unitClass);
    }
    tut0->FlashCard(nextCard);
}

/// Makes this card flash instead of the previous one. Null stops the flashing.
void Tut0Controller::FlashCard(SummonCard* card) {
    if (activeSummonCard && activeSummonCard != card) {
        Tween::CancelAll(activeSummonCard->flash->object);
        activeSummonCard->flash->Enabled(false);
    }
    activeSummonCard = card;
    if (!card) return;
    UISprite* flash = card->flash;
    flash->Enabled(true);
    if (Tween::IsTweening(flash->object)) return;  // it flashes already
    flash->MakePixelPerfect();
    flash->Alpha(0);
    const TweenOptions backAndForth{.ease = TweenType::linear, .loopType = TweenType::pingPong};
    Helper::AlphaTween(flash, SUMMON_CARD_FLASH_ALPHA, 0, SUMMON_CARD_FLASH_SECONDS, backAndForth);
}
