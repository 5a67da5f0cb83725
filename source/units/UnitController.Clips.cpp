#include "units/UnitController.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "core/UiMenuController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

// The basic clips of a unit, such as standing and walking.

namespace {
constexpr float SLOT_STANDING_RADIUS = 1.05f * Const::ColRadius;
}

/// Chooses the clips for this unit. Clips that its figure does not have are replaced by others.
void UnitController::CheckContainAnimations() {
    if (!figure) return;
    const auto clipOrFallback = [this](const std::string& clip, const std::string& fallback) {
        return figure->HasClip(clip) ? clip : fallback;
    };
    clips.battleIdle = clipOrFallback(battleIdleAnim, STR_IDLE);
    clips.battleWalk = clipOrFallback(battleWalkAnim, "Walk");
    clips.dash = clipOrFallback("Battle Walk Dash", clips.battleWalk);
}

/// Plays the clip that fits the unit's state. Pauses the figure while a card is being revealed.
void UnitController::PlayBasicAnimation() {
    if (!figure || ActorIsActing()) return;
    const bool shouldPause = GameController::IsRevealingCard();
    if (shouldPause != isFigurePaused) shouldPause ? figure->Pause() : figure->Resume();
    isFigurePaused = shouldPause;
    if (shouldPause) return;
    PlayClipWithoutFlicker(ChooseBasicClip());
}

/// Returns the clip that fits the unit's state, such as standing or walking. An empty result means that the present
/// clip goes on, for example an attack.
std::string_view UnitController::ChooseBasicClip() const {
    const SummonerController* summoner = SummonerController::Get();
    const bool isGhost = IsDead() && IsGhost();
    // The unit waits for its next attack or healing.
    const bool isWaitingToAct = (isHealing || (IsBattling() && !life.engaging)) && !IsCastingSpell() && !life.isLevelUp;
    if (isWaitingToAct && !figure->IsPlaying()) return clips.battleIdle;
    const bool playsOtherClip = life.isDisablingUnit || life.isTurningToGhost || life.isHurting || life.isLevelUp ||
                                life.isReviving || isHealing || IsCastingSpell() || life.isSwordPlaying ||
                                GameController::HasEnded();
    if (playsOtherClip && !(summoner && summoner->IsDead())) return {};
    if (isGhost) return "Ghost";
    if (playsOtherClip || !summoner) return STR_IDLE;

    // While another unit shows its new level, this one stands still.
    const bool mustStandStill = GameController::SkipCharAction(), canWalk = CanMoveWithAilment() && !mustStandStill;
    switch (CurrentState()) {
        case State::None:
            return IsNPC() && !IsBattling() ? STR_IDLE : "";
        case State::WalkWithSummoner:
            if (!IsBattling()) return canWalk && ShouldPlayWalkClip() ? "Walk" : STR_IDLE;
            if (life.engaging) return {};
            return SummonerIsWalking() && !mustStandStill ? std::string_view("Walk") : clips.battleIdle;
        case State::MoveToEnemy:
        case State::MoveToBattlePoint:
            if (!canWalk) return clips.battleIdle;
            return IsDashing() ? clips.dash : clips.battleWalk;
        case State::MoveToMoveTarget:
            return canWalk ? clips.battleWalk : clips.battleIdle;
        default:
            return canWalk && CanMove() ? clips.battleWalk : clips.battleIdle;
    }
}

bool UnitController::SummonerIsWalking() {
    const SummonerController* summoner = SummonerController::Get();
    return !SummonerController::IsSummoning() && summoner->CanMove() && summoner->CanMoveWithAilment();
}

/// Whether a unit that follows the summoner shows its walk clip: its slot moves with her, or the unit has not reached
/// its slot yet. In front of an obstacle the unit stands and waits for her, unless its position there moves, too.
bool UnitController::ShouldPlayWalkClip() const {
    if (SummonerController::IsEngaged() || !GameController::MoreThanReady() ||
        UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect))
        return false;
    const SummonSlot* slot = AssignedSummonSlot();
    if (!slot) return SummonerIsWalking();
    const vec3 slotPosition = FormationPosition();
    const bool isBlockedByObstacle = slotPosition != slot->transform->Position();
    return (SummonerIsWalking() && (!isBlockedByObstacle || life.isCarriedBySlot)) ||
           !TargetIsInRange(object->Position(), slotPosition, SLOT_STANDING_RADIUS);
}
