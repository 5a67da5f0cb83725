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

/// Chooses the clips that this unit plays in a fight. If its figure does not have such a clip, a similar one is used.
void UnitController::CheckContainAnimations() {
    if (!figure) return;
    const auto clipOrFallback = [this](const std::string& clip, const std::string& fallback) {
        return figure->HasClip(clip) ? clip : fallback;
    };
    clips.battleIdle = clipOrFallback(battleIdleAnim, STR_IDLE);
    clips.battleWalk = clipOrFallback(battleWalkAnim, "Walk");
    clips.dash = clipOrFallback("Battle Walk Dash", clips.battleWalk);
}

/// Plays the clip that fits the unit's state. The figure pauses while the player is shown the card of a new unit.
void UnitController::PlayBasicAnimation() {
    if (!figure || ActorIsActing()) return;  // during a scripted event, the event chooses the clips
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
    // In a fight, a unit stands ready between two attacks or healings.
    const bool isBetweenAttacks = IsBattling() && !life.engaging;
    const bool isWaitingToAct = (isHealing || isBetweenAttacks) && !IsCastingSpell() && !life.isLevelUp;
    if (isWaitingToAct && !figure->IsPlaying()) return clips.battleIdle;

    // A sequence plays its own clips, which must not be interrupted. When the summoner has fallen, the battle is lost
    // and all units just stand there.
    const bool sequencePlaysClips = life.isDisablingUnit || life.isTurningToGhost || life.isHurting || life.isLevelUp ||
                                    life.isReviving || isHealing || IsCastingSpell() || life.isSwordPlaying ||
                                    GameController::HasEnded();
    const bool summonerHasFallen = summoner && summoner->IsDead();
    if (sequencePlaysClips && !summonerHasFallen) return {};
    const bool isGhost = IsDead() && IsGhost();
    if (isGhost) return "Ghost";
    if (sequencePlaysClips || !summoner) return STR_IDLE;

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

/// Whether a unit that follows the summoner must play its walk clip now. Each unit has a slot, which is a place beside
/// her. The unit walks to its slot. After that, it walks on in its slot while she walks.
bool UnitController::ShouldPlayWalkClip() const {
    const bool isBeforeBattle =
        !GameController::MoreThanReady() || UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect);
    const bool hasSummonerStoppedToFight = SummonerController::IsEngaged();
    if (isBeforeBattle || hasSummonerStoppedToFight) return false;
    const SummonSlot* slot = AssignedSummonSlot();
    if (!slot) return SummonerIsWalking();  // NPCs have no slot

    // If an obstacle blocks the slot, the unit goes to a place in front of the obstacle instead.
    const vec3 destination = FormationPosition();
    const bool isOnTheWay = !TargetIsInRange(object->Position(), destination, SLOT_STANDING_RADIUS);
    if (isOnTheWay) return true;

    // The unit has arrived. In its slot, the unit walks whenever the summoner walks. In front of an obstacle, the unit
    // may have to wait. So there it only walks if it has also moved in the previous frame.
    if (!SummonerIsWalking()) return false;
    const bool isInSlot = destination == slot->transform->Position();
    const bool hasJustMoved = life.isCarriedBySlot;
    return isInSlot || hasJustMoved;
}
