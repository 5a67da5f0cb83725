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
#include "battlefield/ElbowRoom.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "core/UiMenuController.h"
#include "engine/data/TypeOf.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/interface/Interface.h"
#include "records/ComponentType.h"
#include "records/EnemySpawn.h"
#include "records/PlayerClassType.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(Tut0Controller);

using PanelType = Panel::PanelType;

namespace {
constexpr vec3 ABOVE_SLOT{0, 20, 0}, ON_SLOT{0, 5, 0};
constexpr vec3 ABOVE_START_BUTTON{0, 50, 0}, ABOVE_UNIT{0, 50, 0};
constexpr vec3 ON_UNIT{5, 20, 0}, BESIDE_SUMMONER{-90, 90, 0};
constexpr vec3 ABOVE_SKILL{0, 100, 0};
constexpr float SLOT_FLASH = 0.5f, SLOT_FLASH_TIME = 0.5f;

constexpr const char *MOVE = "Drag friends to where you need them.",
                     *MOVE_ARCHER = "Drag friends to where you need them. Archers like it behind.",
                     *HEAL = "Somebody hurt? Drag the heart to them. It costs nothing.",
                     *LOOK = "Drag the ground to look ahead.";
struct Saying {
    Tut0Type step;
    const char* words;
};
constexpr auto SAYINGS = std::to_array<Saying>({{Tut0Type::PointAtRegenSkill, HEAL},
                                                {Tut0Type::PointAtInjuredUnit, HEAL},
                                                {Tut0Type::PointAtMapPan, LOOK},
                                                {Tut0Type::PointAtEnemyWaveWithTimer, Tut0Controller::HURRY}});

/// An enemy group whose timer the lesson explains, and the offset at which the hand does not cover the enemies.
struct TaughtWave {
    const char* name;
    vec3 offset;
};
constexpr auto WAVES = std::to_array<TaughtWave>(
    {{"Group 3_convert", {25, 25, 0}}, {"Group 4_Convert", {25, -25, 0}}, {"Group 5 Convert", {-25, -25, 0}}});
// Other points at which the ring can be touched. Then points on the hand when it points up; the first five surround the
// fingertip.
constexpr vec3 PARTS_OF_RING[] = {{95, 0, 0}, {-95, 0, 0}, {0, 60, 0}, {-60, 0, 0}, {0, -45, 0}, {60, 0, 0}};
constexpr vec2 PARTS_OF_HAND[] = {{0, 0},     {-20, 0},  {20, 0},     {0, -20},  {0, 20},
                                  {-25, -70}, {50, -70}, {-10, -135}, {50, -135}};
constexpr std::span<const vec2> HAND = PARTS_OF_HAND, FINGERTIP = HAND.first(5);
const TaughtWave* FindWave(const std::string& name) { return Helper::FindByMember(WAVES, &TaughtWave::name, name); }

vec3 UiPos(const Object* object) {
    return AddMaths::ToUiPos_IPAD(FigureSpacing::DrawnPosition(object), UISide::Center);
}

/// Whether the hand would cover a part of the interface if it pointed at this place.
bool IsCovered(vec3 place, vec3 offset, std::span<const vec2> hand) {
    const float pixels = static_cast<float>(Screen::Height()) / static_cast<float>(UiMenuController::ManualHeight());
    const vec2 tip(Camera::Main()->WorldToScreen(place) + offset * pixels);
    return std::ranges::any_of(
        hand, [&](vec2 part) -> bool { return BattleFingers::UiCamRaycastHitObj(tip + part * pixels); });
}

/// Returns where the hand should touch the ring so that it covers no cards. If that is impossible, at least the
/// fingertip keeps clear of them.
vec3 PartToTouch(vec3 place, vec3 usual) {
    if (!IsCovered(place, usual, HAND)) return usual;
    for (const auto hand : {HAND, FINGERTIP})
        for (const vec3 part : PARTS_OF_RING)
            if (!IsCovered(place, part, hand)) return part;
    return usual;
}

/// Returns the slot for the unit that is about to be summoned. The Archer gets the slot behind the Knight.
Object* SlotToFill() {
    const auto& slots = SummonerController::GetSummonSlots();
    if (slots.empty()) return nullptr;
    const std::size_t wanted = GameController::ClassToSummon() == PlayerClassType::Archer ? 2 : 1;
    return slots[std::min(wanted, slots.size() - 1)]->transform;
}

/// Returns the unit that the player should move: an Archer if there is one, because a Knight has to stay in front.
const PlayerController* WhoGoesBehind() {
    for (const PlayerController* unit : PlayerController::enabledFollowers.All())
        if (unit->classType == PlayerClassType::Archer) return unit;
    return PlayerController::enabledFollowers.First();
}
const char* HowToMove() {
    const PlayerController* unit = WhoGoesBehind();
    return unit && unit->classType == PlayerClassType::Archer ? MOVE_ARCHER : MOVE;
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

bool Tut0Controller::IsPlayed(const Lesson& lesson) {
    const GameData* data = MainController::GameData();
    if (!data || !data->gameSettings || !Camera::Main()) return false;  // the game may be closing
    const GameData::GameSettings& settings = *data->gameSettings;
    if (SceneInfoController::CurrentSceneName() != lesson.level) return settings.*lesson.isForTesting;
    return settings.*lesson.isEnabled && MainController::Mode() == SceneInfoData::Mode::Story;
}
bool Tut0Controller::CanOpen() { return tut0 && IsPlayed(LESSON); }
bool Tut0Controller::TutIsOpen(Tut0Type type) {
    return CurrentOpenTut() == type && UiGameController::PanelIsOpen(PanelType::Tut0) && CanOpen();
}
bool Tut0Controller::IsDue(Tut0Type type) { return CurrentOpenTut() == type && CanOpen(); }
Tut0Type Tut0Controller::CurrentOpenTut() { return tut0 ? tut0->prevType : Tut0Type::None; }
bool Tut0Controller::CanOpenEnemyWaveTimerTut(const std::string& spawnName) { return CanOpen() && FindWave(spawnName); }

// ---- opening and closing a step

Tut0Controller::SetUp Tut0Controller::SetUpOf(Tut0Type type) {
    using Me = Tut0Controller;
    static constexpr SetUp SET_UPS[] = {nullptr,
                                        &Me::PointAtSummonCard,
                                        &Me::PointAtSummonSlot,
                                        &Me::PointAtDragCardToSlot,
                                        &Me::PointAtStartButton,
                                        &Me::PointAtAvailableUnit,
                                        &Me::PointAtEmptySlot,
                                        &Me::PointAtEnemyWaveWithTimer,
                                        &Me::PointAtDragToMovePoint,
                                        &Me::PointAtDragToTargetPoint,
                                        &Me::PointAtRegenSkill,
                                        &Me::PointAtInjuredUnit,
                                        &Me::PointAtMapPan};
    return SET_UPS[static_cast<int>(type)];
}

void Tut0Controller::InitTut(Tut0Type type, const std::string& parameter) {
    if (type == Tut0Type::None || !CanOpen()) return;
    UiGameController::OpenPanelOverlay(PanelType::Tut0, true, true);
    tut0->DisableSprites();
    tut0->ForgetTargets();
    tut0->pointTargetType = PointType::Arrow;
    if (!parameter.empty()) tut0->waveName = parameter;  // without a name it points at the same group again
    // Set before the step begins: what the new step does to the battle must not count as a deed for the previous one.
    tut0->prevType = type;
    if (const Saying* saying = Helper::FindByMember(SAYINGS, &Saying::step, type)) tut0->Say(saying->words);
    (tut0->*SetUpOf(type))();
}

void Tut0Controller::Disable() {
    if (!tut0) return;
    if (tut0->prevType != Tut0Type::None) InitiateTrigger(tut0->prevType);
    PutAway();
}
void Tut0Controller::EndMoveLesson() {
    const bool hasUnit = IsDue(Tut0Type::PointAtDragToTargetPoint);
    if (!hasUnit && !IsDue(Tut0Type::PointAtDragToMovePoint)) return;
    if (hasUnit) InitiateTrigger(Tut0Type::PointAtDragToMovePoint);
    Disable();
}
void Tut0Controller::ForgetBattle() {
    if (!tut0) return;
    PutAway();
    tut0->usedTuts.clear();
}
void Tut0Controller::PutAway() {
    tut0->DisableSprites();
    tut0->ForgetTargets();
    UiGameController::OpenPanelOverlay(PanelType::Tut0, false, true);
    tut0->prevType = Tut0Type::None;
}

void Tut0Controller::InitiateTrigger(Tut0Type type) {
    PathPointController::InitiateTriggerEvent("tut0 - " + ToText(type));
}

std::vector<std::string> Tut0Controller::StepsOf(const Lesson& lesson, const std::string& trigger) {
    const auto& table = (*MainController::GameData()->gameSettings).*lesson.triggers;
    std::vector<std::string> steps;
    for (std::size_t i = 0; i < table.size(); ++i)
        if (!trigger.empty() && table[i].trigger == trigger && !table[i].type.empty() && usedTuts.insert(i).second)
            steps.push_back(table[i].type);
    return steps;
}
void Tut0Controller::CheckTrigger(const std::string& triggerName) {
    if (!CanOpen()) return;
    for (const std::string& step : tut0->StepsOf(LESSON, triggerName))
        InitTut(FromText<Tut0Type>(step).value_or(Tut0Type::None));
}

void Tut0Controller::CheckPointAtStartButton() {
    if (CanOpen() && !PlayerController::enabledFollowers.Empty()) InitTut(Tut0Type::PointAtStartButton);
}
void Tut0Controller::ShowPointArrow(bool isShow) {
    if (tut0) tut0->pointArrow->object->Active(isShow);
}

// ---- summoning the first units

void Tut0Controller::PointAtSummonCard() {
    UiGameController::OpenPanelOverlay(PanelType::GameStart, false, true);
    if (const SummonCard* card = SummonCardsPanel::GetSummonCard(PlayerClassType::Knight))
        PointArrow(card->Pivot(), PointDir::RIGHT);
}

void Tut0Controller::PointAtSummonSlot() {
    if (const Object* slot = SlotToFill()) PointArrow(UiPos(slot) + ABOVE_SLOT, PointDir::DOWN);
}

void Tut0Controller::PointAtDragCardToSlot() {
    if (SpellBookPage::CurSpellBookState() == SpellBookState::Close) SpellBookPage::AutoOpenSpellBook();
    UiGameController::OpenPanelOverlay(PanelType::GameStart, false, true);
    const PlayerClassType chosen = GameController::ClassToSummon();
    const bool isChosen = chosen != NO_CLASS;
    const SummonCard* card = SummonCardsPanel::GetSummonCard(isChosen ? chosen : PlayerClassType::Knight);
    Object* slot = SlotToFill();
    if (card && slot)
        Demonstrate(card->Pivot(), UiPos(slot) + ON_SLOT, TargetNOffset{slot, ON_SLOT}, TargetNOffset{card->object});
}

void Tut0Controller::PointAtStartButton() {
    BattleOpening::OpenGameStartPanel();
    PointArrow({512, StartGamePanel::StartBtnPos().y + ABOVE_START_BUTTON.y, 0}, PointDir::DOWN);
    pointArrow->object->Active(false);  // shown when the button has arrived
}

// ---- moving units

void Tut0Controller::PointAtAvailableUnit() {
    UiMainController::ShowGlowSprite(false);
    PlayerController::ChosenUnit(nullptr);
    const PlayerController* unit = PlayerController::enabledFollowers.First();
    if (!unit) return;
    Object* slot = GetNextAvailableSlot(unit->AssignedSummonSlot());
    if (slot) Demonstrate(UiPos(unit->object), UiPos(slot), TargetNOffset{slot}, TargetNOffset{unit->object});
}

void Tut0Controller::PointAtEmptySlot() {
    const PlayerController* unit = PlayerController::ChosenUnit();
    const Object* slot = unit ? GetNextAvailableSlot(unit->AssignedSummonSlot()) : nullptr;
    if (slot) PointArrow(UiPos(slot) + ABOVE_SLOT, PointDir::DOWN);
}

void Tut0Controller::PointAtDragToMovePoint() {
    Say(HowToMove());
    const PlayerController* unit = WhoGoesBehind();
    const SummonerController* summoner = SummonerController::summoner;
    if (!unit || !summoner) return;
    Demonstrate(UiPos(unit->object) + ON_UNIT, UiPos(summoner->object) + BESIDE_SUMMONER,
                TargetNOffset{summoner->object, BESIDE_SUMMONER}, TargetNOffset{unit->object, ON_UNIT});
}

void Tut0Controller::PointAtDragToTargetPoint() {
    Say(HowToMove());
    const SummonerController* summoner = SummonerController::summoner;
    if (PlayerController::enabledFollowers.Empty() || !summoner) return;
    dragToMoveTo = UiPos(summoner->object) + BESIDE_SUMMONER;
    dragToMoveToTarget = TargetNOffset{summoner->object, BESIDE_SUMMONER};
    pointTargetType = PointType::Finger;
    PointArrow(dragToMoveTo, PointDir::DOWN);
}

// ---- the fight

void Tut0Controller::PointAtEnemyWaveWithTimer() {
    const TaughtWave* wave = FindWave(waveName);
    const auto spawn = wave ? SceneInfoController::GetEnemySpawn(waveName) : nullptr;
    if (!spawn) return;
    Object* place = Object::Create("G4C Spawn Pos", GameController::StageGo());
    place->Position(spawn->assignedSpawnPos);
    pointTarget = place;
    pointTargetOffsetPos = PartToTouch(place->Position(), wave->offset);
    pointTargetType = PointType::Finger;
    PointDragFinger(UiPos(place) + pointTargetOffsetPos, PointDir::UP);
    Start(TapFinger());
}

void Tut0Controller::PointAtRegenSkill() {
    const PlayerController* injured = PlayerController::LowestHpEnabledPlayer();
    if (!injured) return;
    UiGameController::EnableSkillBtn(ComponentType::Regen, true);
    const vec3 skill = SkillTutorial::SkillButtonPlace(ComponentType::Regen);
    PointNewSkill(skill + ABOVE_SKILL, PointDir::UP);
    const SkillBtn* button = UiGameController::GetSkillBtn(ComponentType::Regen);
    Demonstrate(skill, UiPos(injured->object), TargetNOffset{injured->object},
                TargetNOffset{button ? button->component->object : nullptr});
}

void Tut0Controller::PointAtInjuredUnit() {
    if (const PlayerController* injured = PlayerController::LowestHpEnabledPlayer())
        PointArrow(UiPos(injured->object) + ABOVE_UNIT, PointDir::DOWN);
}

void Tut0Controller::PointAtMapPan() { Demonstrate({panMapMax, PAN_MAP_Y, 0}, {panMapMin, PAN_MAP_Y, 0}); }

// ---- the card to summon next

void Tut0Controller::FlashSummonCard() {
    if (!tut0) return;
    SummonCard* next = nullptr;
    if (CanOpen() && SummonerController::HaveSlotsToSummon())
        for (const PlayerClassType unit : {PlayerClassType::Knight, PlayerClassType::Archer})
            if (!next && !PlayerController::HasFollower(unit) && SummonCardsPanel::CanSummonFollower(unit))
                next = SummonCardsPanel::GetSummonCard(unit);
    tut0->Flash(next);
}

void Tut0Controller::Flash(SummonCard* card) {
    if (activeSummonCard && activeSummonCard != card) {
        Tween::CancelAll(activeSummonCard->flash->object);
        activeSummonCard->flash->Enabled(false);
    }
    activeSummonCard = card;
    if (!card) return;
    UISprite* flash = card->flash;
    flash->Enabled(true);
    if (Tween::IsTweening(flash->object)) return;
    flash->MakePixelPerfect();
    flash->Alpha(0);
    Helper::AlphaTween(flash, SLOT_FLASH, 0, SLOT_FLASH_TIME,
                       Instant::HashLoop(TweenType::notUsed, TweenType::pingPong));
}
