/*
 * Turns a touch, given as a screen or a world position, into selecting, summoning, levelling up,
 * casting or changing slots. The object itself holds just the selected player and the selected
 * enemy; the chosen unit, the class to summon and the tap state live in other classes, and the
 * methods keep them in step. A new selection first takes the highlight from the old one, and
 * selecting an enemy also hides the start button. The static actions check their conditions first
 * and return false when one of them fails.
 */
#include "battlefield/TapActions.h"

#include "battle_ui/StartGamePanel.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/Tut0Controller.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Camera.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"

using PanelType = Panel::PanelType;
using State = GameController::State;
using TapState = GameController::TapState;

namespace {
// A drop this near to the summoner counts even if it fails the summoner's own `HitBy` test.
constexpr float levelUpSummonerRadius = 30;

bool IsUnder(vec2 tapPos, const SummonSlot& slot) {
    // The box of a slot uses flipped coordinates, so the finger position has to be flipped before
    // the two are compared.
    const vec2 at = AddMaths::Flip2dInputPos(tapPos);
    const Rect& box = slot.screenPos2d;
    // The far edges do not belong to the box, so a finger on the common edge of two adjoining
    // boxes hits just one slot. With x = 10 and width = 5, 10 is inside and 15 is not.
    return at.x >= box.x && at.x < box.x + box.width && at.y >= box.y && at.y < box.y + box.height;
}

/// A tutorial that waits for a summon goes on to the start button.
void TutorialsGoOn() {
    const Tut0Type first = Tut0Controller::CurrentOpenTut();
    if (first == Tut0Type::PointAtSummonSlot || first == Tut0Type::PointAtDragCardToSlot)
        Tut0Controller::InitTut(Tut0Type::PointAtStartButton);
    const Tut1Type second = Tut1Controller::CurrentOpenTut();
    if (second == Tut1Type::PointAtSummonSlot || second == Tut1Type::PointAtDragCardToSlot)
        Tut1Controller::InitTut(Tut1Type::PointAtStartButton);
}

// The class to summon is read first and then set back to Summoner, which `SummonUnit` takes to
// mean that nothing is waiting to be summoned. `point` is null if the follower gets no battle
// point.
void Summon(SummonSlot* slot, BattlePoint* point) {
    PlayerController::SummonFollower(GameController::ClassToSummon(), slot, point);
    GameController::CancelSummon();
    GameController::CurrentTapState(TapState::Normal);
    GameController::ClassToSummon(PlayerClassType::Summoner);
    SummonCard::ActiveCard(nullptr);
    GameController::CheckSpellBookState(false);
    TutorialsGoOn();
}
}  // namespace

// ---- who is selected

void TapActions::SelectHitObj_Player(PlayerController* player) {
    if (GameController::SkipCharAction()) return;
    if (PlayerController* previous = _hitObj_player; previous && previous != player) {
        previous->EnableChosenUI(false);
        // If another player takes over, the wheel call depends on whether the summoner loses the
        // selection. If the selection is cleared, it depends on whether a card is still active.
        if (player ? previous->IsSummoner() : !SummonCard::ActiveCard()) SummonerController::ShowSummonWheel(0);
        // Orders are withdrawn here only if the selection is cleared. When another player is
        // selected, `TapSelectPlayer` replaces the chosen unit afterwards.
        if (!player && PlayerController::ChosenUnit() == previous) PlayerController::ChosenUnit(nullptr);
        if (!player && PlayerController::ChosenToMoveUnit() == previous) PlayerController::SetChosenToMoveUnit(nullptr);
    }
    _hitObj_player = player;
    if (player) player->EnableChosenUI(true);

    // This part also runs if the same player is selected again or the selection is cleared.
    if (!UiGameController::PanelIsOpen(PanelType::Upgrade)) return;
    UiInfoBarController::CloseUpgradeButtons();
    UiGameController::OpenPanelOverlay(PanelType::Upgrade, false, true);
}

// The order matters. `ChangeUiStats` reads the selection, so the new player must be set before it.
// The enemy is let go while `ChosenUnit` is still the previous one, and `HitObj_Enemy` uses that
// to decide about the start button.
bool TapActions::TapSelectPlayer(PlayerController* selected) {
    if (GameController::SkipCharAction() || PlayerController::ChosenUnit() == selected) return false;
    SelectHitObj_Player(selected);
    HitObj_Enemy(nullptr);
    UiInfoBarController::CloseAllHints();
    UiInfoBarController::InfoBarIsEnabled(true);
    ChangeUiStats();
    PlayerController::ChosenUnit(selected);
    return true;
}

void TapActions::HitObj_Enemy(EnemyController* enemy) {
    if (enemy == _hitObj_enemy) return;
    if (_hitObj_enemy) _hitObj_enemy->EnableChosenUI(false);
    _hitObj_enemy = enemy;
    // With a chosen unit, the second argument is false and `ShowStartButton` does nothing, so the
    // button does not come back yet.
    if (!enemy) return ShowStartButton(true, !PlayerController::ChosenUnit());
    ShowStartButton(false, true);
    enemy->EnableChosenUI(true);
    UiInfoBarController::InfoBarIsEnabled(true);
}

void TapActions::ChangeUiStats() {
    if (!UiGameController::PanelIsOpen(PanelType::Main)) return;
    // If a player and an enemy are both selected, the enemy's stats are written last.
    if (_hitObj_player && !GameController::SkipCharAction())
        UiInfoBarController::ChangeStatsLabel(_hitObj_player.Get());
    if (_hitObj_enemy) UiInfoBarController::ChangeStatsLabel(_hitObj_enemy.Get());
}

bool TapActions::CanOpenStartButtonTut() {
    return !GameController::AfterEqualState(State::Start) && UiGameController::PanelIsOpen(PanelType::GameStart);
}

// `extraLogic` is the caller's own condition: if it is false, the call has no effect.
void TapActions::ShowStartButton(bool isShow, bool extraLogic) {
    if (!extraLogic || !CanOpenStartButtonTut()) return;
    if (isShow) {
        Tut0Controller::CheckPointAtStartButton();
        Tut1Controller::CheckPointAtStartButton();
    } else {
        // Only a tutorial that points at the start button ends, because its target is about to
        // disappear. Other tutorials stay open.
        if (Tut0Controller::TutIsOpen(Tut0Type::PointAtStartButton)) Tut0Controller::Disable();
        if (Tut1Controller::TutIsOpen(Tut1Type::PointAtStartButton)) Tut1Controller::Disable();
    }
    StartGamePanel::CurState(isShow ? StartGamePanel::State::Show : StartGamePanel::State::Hide);
    GameController::HasActivity();
}

// ---- summoning

SummonSlot* TapActions::GetSummonSlot(vec2 tapPos) {
    for (const auto& slot : SummonerController::GetSummonSlots())
        if (IsUnder(tapPos, *slot)) return slot.get();
    // Beside them lie the faces of those who stand there.
    const Camera* camera = Camera::Main();
    // The slot boxes have been tried first, so they win over a unit at the same place. Without a
    // main camera, they are all that counts.
    const PlayerController* unit =
        camera ? PlayerController::SelectPlayer(camera->ScreenToWorld({tapPos, 0})) : nullptr;
    return unit ? unit->AssignedSummonSlot() : nullptr;
}

// While the summoner is engaged, the point on the ground decides and free slots are not checked
// here; `SummonUnit` does that. Otherwise the finger must be on the box of a free slot.
bool TapActions::CanSummonUnit(vec2 tapPos, vec3 hitPoint) {
    if (SummonerController::GetSummonSlots().empty()) return false;
    if (SummonerController::IsEngaged()) return SummonerController::InMoveRange(hitPoint);
    for (const auto& slot : SummonerController::GetSummonSlots())
        if (!slot->isTaken && IsUnder(tapPos, *slot)) return true;
    return false;
}

bool TapActions::SummonUnit(vec3 hitPoint) {
    const PlayerClassType unitClass = GameController::ClassToSummon();
    if (unitClass == PlayerClassType::Summoner || !SummonerController::InMoveRange(hitPoint)) return false;
    std::vector<SummonSlot*> freeSlots;
    for (const auto& slot : SummonerController::GetSummonSlots())
        if (!slot->isTaken) freeSlots.push_back(slot.get());
    if (freeSlots.empty()) return false;

    // The first tutorial has the Knight walk in front.
    if (unitClass == PlayerClassType::Knight && freeSlots.size() > 1 &&
        Tut0Controller::TutIsOpen(Tut0Type::PointAtSummonSlot)) {
        // The index counts free slots only. If the first slot of the summoner is taken, this is
        // the third one, not the second.
        Summon(freeSlots[1], nullptr);
        return true;
    }
    const auto distance = [hitPoint](const SummonSlot* slot) {
        return AddMaths::GroundDistance(slot->transform->Position(), hitPoint);
    };
    // The list is not empty here, so the result can be dereferenced. Of two equally near slots,
    // the earlier one wins.
    SummonSlot* nearest = *std::ranges::min_element(freeSlots, {}, distance);
    const bool isEngaged = SummonerController::IsEngaged();
    Summon(nearest, isEngaged ? GameController::GetNearestBattlePoint(hitPoint, SummonerController::MoveRangeRadius())
                              : nullptr);
    return true;
}

// ---- the summoner, and units that change their slot

bool TapActions::InRangeToLevelUpSummoner(vec3 hitPoint) {
    const PlayerController* chosen = PlayerController::ChosenUnit();
    return chosen && chosen->IsSummoner() &&
           (PlayerController::TargetIsInRange(hitPoint, chosen->object->Position(), levelUpSummonerRadius) ||
            chosen->HitBy(hitPoint));
}

// Possible only when there are no slots left to summon into. A miss over a UI object changes
// nothing. A miss elsewhere also returns false, but it deselects the summoner and resets the
// upgrade card.
bool TapActions::TapLevelUpSummoner(vec3 hitPoint, Object* uiObj) {
    if (SummonerController::HaveSlotsToSummon() || !SummonerController::CanUpgrade()) return false;
    const PlayerController* chosen = PlayerController::ChosenUnit();
    if (!chosen || !chosen->IsSummoner()) return false;

    const bool isDropped = InRangeToLevelUpSummoner(hitPoint);
    if (isDropped) {
        SummonerController::LevelUp_Summoner();
        if (Tut1Controller::TutIsOpen(Tut1Type::PointAtUpgradeCard) ||
            Tut1Controller::TutIsOpen(Tut1Type::PointAtSummoner))
            Tut1Controller::Disable();
    } else {
        if (uiObj) return false;
        GameController::NullifiedHitObj_Player();
        PlayerController::ChosenUnit(nullptr);
        SummonCardsPanel::ResetUpgradeCard();
    }
    SummonCard::ActiveCard(nullptr);
    GameController::CheckSpellBookState(false);
    return isDropped;
}

bool TapActions::UseSummonerSkill(vec3 hitPoint) {
    if (!GameController::GameStarted() || UiGameController::PanelIsOpen(PanelType::CardUnlock)) return false;
    if (!SummonerController::IsSelectingTargetForSkill()) return false;
    // This comes before the range test, so it also happens if the target is out of reach. The tap
    // state then stays as it was.
    GameController::ClosePlayerStateUis();
    if (!CanReachWithSkill(hitPoint)) return false;

    const Skill::Type skill = SummonerController::CurrentActiveSkill();
    // Only these skills take a target point here. With another skill, the tap state still returns
    // to normal and the result is true.
    if (skill == Skill::Type::Heal || skill == Skill::Type::Trap || skill == Skill::Type::AoE) {
        SummonerController::SetTargetForSkill(hitPoint);
        UiGameController::SkillBtnUsed(UiGameComponentController::ButtonOf(skill));
    }
    if (skill == Skill::Type::Heal && Tut0Controller::TutIsOpen(Tut0Type::PointAtInjuredUnit))
        Tut0Controller::Disable();
    GameController::CurrentTapState(TapState::Normal);
    return true;
}

// The distance is measured from the summoner, with the radius of the current skill. Without a
// summoner or such a skill, nothing can be reached.
bool TapActions::CanReachWithSkill(vec3 hitPoint) {
    const SummonerController* summoner = SummonerController::summoner;
    const Skill* skill = SummonerController::GetSkillByType(SummonerController::CurrentActiveSkill());
    return summoner && skill &&
           PlayerController::TargetIsInRange(hitPoint, summoner->object->Position(), skill->spellCastRadius);
}

bool TapActions::TapReposPlayer(vec2 fingerPos) {
    PlayerController* unit = PlayerController::ChosenUnit();
    const SummonerController* summoner = SummonerController::summoner;
    if (!unit || unit->IsNPC() || !unit->CanMoveWithAilment() || !SummonerController::CanReposition()) return false;
    if (!summoner || !summoner->IsWalkingWithSummoner()) return false;
    SummonSlot* slot = GetSummonSlot(fingerPos);
    // `GetSummonSlot` also finds taken slots, so the target may be occupied. Only the unit's own
    // slot is refused.
    if (!slot || slot == unit->AssignedSummonSlot()) return false;

    SummonerController::ReposUnit(unit, slot);
    if (Tut0Controller::TutIsOpen(Tut0Type::PointAtEmptySlot)) Tut0Controller::Disable();
    return true;
}
