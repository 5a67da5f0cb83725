#include "units/UnitController.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "core/UiMenuController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

// The basic clips of a unit, such as standing and walking.

namespace {
constexpr float ON_ITS_SLOT = 1.05f * Const::ColRadius;
}

void UnitController::CheckContainAnimations() {
    if (!figure) return;
    const auto known = [this](const std::string& clip, const std::string& otherwise) {
        return figure->HasClip(clip) ? clip : otherwise;
    };
    clips.battleIdle = known(battleIdleAnim, STR_IDLE);
    clips.battleWalk = known(battleWalkAnim, "Walk");
    clips.dash = known("Battle Walk Dash", clips.battleWalk);
}

void UnitController::PlayBasicAnimation() {
    if (!figure || ActorIsActing()) return;
    const bool holdsStill = GameController::IsRevealingCard();
    if (holdsStill != isHeldStill) holdsStill ? figure->Pause() : figure->Resume();
    isHeldStill = holdsStill;
    if (holdsStill) return;
    ShowSteadily(BasicClip());
}

std::string_view UnitController::BasicClip() const {
    const SummonerController* summoner = SummonerController::Get();
    const bool isDeadGhost = IsDead() && IsGhost();
    // The unit waits for its next attack or healing.
    const bool isReady = (isHealing || (IsBattling() && !life.engaging)) && !IsCastingSpell() && !life.isLevelUp;
    if (isReady && !figure->IsPlaying()) return clips.battleIdle;
    const bool showsSomethingElse = life.isDisablingUnit || life.isTurningToGhost || life.isHurting || life.isLevelUp ||
                                    life.isReviving || isHealing || IsCastingSpell() || life.isSwordPlaying ||
                                    GameController::HasEnded();
    if (showsSomethingElse && !(summoner && summoner->IsDead())) return {};
    if (isDeadGhost) return "Ghost";
    if (showsSomethingElse || !summoner) return STR_IDLE;

    // While another unit shows its new level, this one stands still.
    const bool isHeld = GameController::SkipCharAction(), canGo = CanMoveWithAilment() && !isHeld;
    switch (CurrentState()) {
        case State::None:
            return IsNPC() && !IsBattling() ? STR_IDLE : "";
        case State::WalkWithSummoner:
            if (!IsBattling()) return canGo && WalksWithSummoner() ? "Walk" : STR_IDLE;
            if (life.engaging) return {};
            return SummonerWalks() && !isHeld ? std::string_view("Walk") : clips.battleIdle;
        case State::MoveToEnemy:
        case State::MoveToBattlePoint:
            if (!canGo) return clips.battleIdle;
            return Dashes() ? clips.dash : clips.battleWalk;
        case State::MoveToMoveTarget:
            return canGo ? clips.battleWalk : clips.battleIdle;
        default:
            return canGo && CanMove() ? clips.battleWalk : clips.battleIdle;
    }
}

bool UnitController::SummonerWalks() {
    const SummonerController* summoner = SummonerController::Get();
    return !SummonerController::IsSummoning() && summoner->CanMove() && summoner->CanMoveWithAilment();
}

/// Whether the unit walks: its slot moves with the summoner, or the unit has not reached its place. In front of an
/// obstacle it stands and waits for the summoner, unless its place there moves, too.
bool UnitController::WalksWithSummoner() const {
    if (SummonerController::IsEngaged() || !GameController::MoreThanReady() ||
        UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect))
        return false;
    const SummonSlot* slot = AssignedSummonSlot();
    if (!slot) return SummonerWalks();
    const vec3 place = PlaceInFormation();
    const bool isBarred = place != slot->transform->Position();
    return (SummonerWalks() && (!isBarred || life.isTakenAlong)) ||
           !TargetIsInRange(object->Position(), place, ON_ITS_SLOT);
}
