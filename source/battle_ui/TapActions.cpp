#include "battle_ui/TapActions.h"

#include "battle_ui/Lessons.h"
#include "battle_ui/SpellBookPage.h"
#include "battle_ui/Tut0Controller.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiHintController.h"
#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/RangeLineController.h"
#include "core/AddMaths.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Camera.h"
#include "records/PlayerClassType.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"

using PanelType = Panel::PanelType;
using State = GameController::State;

namespace {
constexpr float LEVEL_CARD_DROP_RADIUS = 30;
constexpr float REACH_RING_SECONDS = 2;

bool IsInSlot(vec2 tapPos, const SummonSlot& slot) {
    const vec2 touchPosition = AddMaths::Flip2dInputPos(tapPos);
    const Rect& slotArea = slot.screenPos2d;
    return touchPosition.x >= slotArea.x && touchPosition.x < slotArea.x + slotArea.width &&
           touchPosition.y >= slotArea.y && touchPosition.y < slotArea.y + slotArea.height;
}

void SummonInto(SummonSlot* slot, BattlePoint* point) {
    PlayerController::SummonFollower(GameController::ClassToSummon(), slot, point);
    Lessons::Report(LessonEvent::UnitSummoned);
    GameController::CancelSummon();
    SpellBookPage::CheckSpellBookState(/*opensClosedBook=*/false);
}
}  // namespace

// ---- selection

bool TapActions::TapSelectPlayer(PlayerController* unit) {
    if (GameController::SkipCharAction() || PlayerController::ChosenUnit() == unit) return false;
    GameController::SelectHitObj_Player(unit);
    PlayerController::ChosenUnit(unit);
    return true;
}

// ---- summoning

/// Returns the slot beside the summoner that is under the finger, or null. A unit may already stand in it.
SummonSlot* TapActions::GetSummonSlot(vec2 tapPos) {
    for (const auto& slot : SummonerController::GetSummonSlots())
        if (IsInSlot(tapPos, *slot)) return slot.get();
    // A touch on a unit means the slot in which the unit stands.
    const Camera* camera = Camera::Main();
    const PlayerController* touchedUnit =
        camera ? PlayerController::SelectPlayer(camera->ScreenToWorld({tapPos, 0})) : nullptr;
    return touchedUnit ? touchedUnit->AssignedSummonSlot() : nullptr;
}

bool TapActions::CanSummonUnit(vec2 tapPos, vec3 hitPoint) {
    if (SummonerController::GetSummonSlots().empty()) return false;
    if (SummonerController::IsEngaged()) return SummonerController::InMoveRange(hitPoint);
    for (const auto& slot : SummonerController::GetSummonSlots())
        if (!slot->isTaken && IsInSlot(tapPos, *slot)) return true;
    return false;
}

/// Summons the unit whose card the player holds into the free slot nearest to this point. Returns false if all slots
/// are taken, or if the point is too far from the summoner.
bool TapActions::SummonUnit(vec3 hitPoint) {
    const PlayerClassType classToSummon = GameController::ClassToSummon();
    if (classToSummon == NO_CLASS || !SummonerController::InMoveRange(hitPoint)) return false;
    std::vector<SummonSlot*> freeSlots;
    for (const auto& slot : SummonerController::GetSummonSlots())
        if (!slot->isTaken) freeSlots.push_back(slot.get());
    if (freeSlots.empty()) return false;

    // The first lesson points at the second slot, so its Knight has to stand there.
    const bool isKnightOfLesson =
        classToSummon == PlayerClassType::Knight && Tut0Controller::TutIsOpen(Tut0Type::PointAtSummonSlot);
    if (isKnightOfLesson && freeSlots.size() > 1) {
        SummonInto(freeSlots[1], /*point=*/nullptr);
        return true;
    }

    const auto distanceToTouch = [hitPoint](const SummonSlot* slot) {
        return AddMaths::GroundDistance(slot->transform->Position(), hitPoint);
    };
    SummonSlot* nearestSlot = *std::ranges::min_element(freeSlots, {}, distanceToTouch);

    // Battle points are the places for fighters. During a fight, the unit appears at the free one nearest to the touch.
    // The point has to be near the summoner, and must not lie behind an obstacle that blocks her way.
    BattlePoint* battlePoint = nullptr;
    if (SummonerController::IsEngaged())
        battlePoint = GameController::GetNearestBattlePoint_CheckObstacle(
            hitPoint, /*maxObstacleDistance=*/PlayerController::UNLIMITED_RADIUS,
            /*maxSummonerDistance=*/SummonerController::MoveRangeRadius());
    SummonInto(nearestSlot, battlePoint);
    return true;
}

// ---- the summoner, and units that change their slot

bool TapActions::InRangeToLevelUpSummoner(vec3 hitPoint) {
    const PlayerController* chosenUnit = PlayerController::ChosenUnit();
    return chosenUnit && chosenUnit->IsSummoner() &&
           (PlayerController::TargetIsInRange(hitPoint, chosenUnit->object->Position(), LEVEL_CARD_DROP_RADIUS) ||
            chosenUnit->HitByTouch(hitPoint));
}

/// Levels up the summoner if the card for her next level was dropped on her. Otherwise returns false.
bool TapActions::TapLevelUpSummoner(vec3 hitPoint) {
    // Her next level can only be bought while all slots are taken.
    if (SummonerController::HaveSlotsToSummon() || !SummonerController::CanUpgrade()) return false;
    const bool isDroppedOnSummoner = InRangeToLevelUpSummoner(hitPoint);
    if (!isDroppedOnSummoner) {
        GameController::NullifiedHitObj_Player();  // closes the info bar
        return false;
    }

    SummonerController::LevelUp_Summoner();
    Lessons::Report(LessonEvent::SummonerLevelBought);
    // Selects the summoner, because all characters stand still while the selected one gains a level.
    Intent::Current({.kind = Intent::Kind::Order, .unit = SummonerController::Get()});
    SpellBookPage::CheckSpellBookState(/*opensClosedBook=*/false);
    return true;
}

bool TapActions::UseSummonerSkill(vec3 hitPoint) {
    if (!GameController::GameStarted() || UiGameController::PanelIsOpen(PanelType::CardUnlock)) return false;
    if (!SummonerController::IsSelectingTargetForSkill() || !CanReachWithSkill(hitPoint)) return false;
    SummonerController::SetTargetForSkill(hitPoint);
    return true;
}

bool TapActions::CanReachWithSkill(vec3 hitPoint) {
    const SummonerController* summoner = SummonerController::summoner;
    const Skill* skill = SummonerController::GetSkillByType(SummonerController::CurrentActiveSkill());
    return summoner && skill &&
           PlayerController::TargetIsInRange(hitPoint, summoner->object->Position(), skill->spellCastRadius);
}

/// Sends the selected unit to the slot under the finger. Does nothing when the summoner has stopped to fight.
bool TapActions::TapReposPlayer(vec2 fingerPos) {
    PlayerController* unit = PlayerController::ChosenUnit();
    const bool canUnitMove = unit && !unit->IsNPC() && unit->CanMoveWithAilment();
    const bool areSlotsShown = SummonerController::CanReposition();
    if (!canUnitMove || !areSlotsShown) return false;
    const SummonerController* summoner = SummonerController::summoner;
    const bool isSummonerWalking = summoner && summoner->IsWalkingWithSummoner();
    if (!isSummonerWalking) return false;

    SummonSlot* touchedSlot = TapReposSlot(fingerPos);
    const bool isOtherSlot = touchedSlot && touchedSlot != unit->AssignedSummonSlot();
    if (!isOtherSlot) return false;
    SummonerController::ReposUnit(unit, touchedSlot);
    Lessons::Report(LessonEvent::UnitSlotChanged);
    return true;
}

/// Tells the player that the target was too far away, and shows a ring with this radius around the summoner for a
/// moment.
void TapActions::ShowTooFar(float radius) {
    UiHintController::ShowNow("Too far away. Stay inside the ring.");
    if (!SummonerController::summoner) return;
    Object* ringObject = Object::Create("Reach", /*parent=*/GameController::StageGo());
    ringObject->Position(SummonerController::summoner->object->Position());
    auto* ring = ringObject->Add<RangeLineController>();
    ring->DrawEllipse(radius);
    TweenOptions options;
    options.ease = TweenType::easeInQuad;
    options.then = [ringObject = Ref(ringObject)] { ringObject->Destroy(); };
    const auto setAlpha = [ring = Ref(ring)](float alpha) { ring->SetLineAlpha(alpha); };
    Tween::Value(ringObject, 1, 0, REACH_RING_SECONDS, setAlpha, options);
}

bool TapActions::SkipTap() {
    const State state = GameController::GameState();
    return state == State::Fade || state == State::Closed || GameController::SkipCharAction();
}
