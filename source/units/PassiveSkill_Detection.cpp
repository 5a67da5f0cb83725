#include "units/PassiveSkill_Detection.h"

#include "battlefield/GameController.h"
#include "core/MainController.h"
#include "enemies/EnemyTrapController.h"
#include "enemies/PassiveSkill_Invisibility.h"
#include "engine/draw/Animator.h"
#include "things/HitDisplayController.h"
#include "things/TrollTrapController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Detection);

namespace {
constexpr vec3 DETECTED_MESSAGE_OFFSET{0, 0, 5};
}

void PassiveSkill_Detection::OnCreated() { Unit()->onActiveFrame.Add(this, &PassiveSkill_Detection::DetectionMode); }

bool PassiveSkill_Detection::IsInDetectionRadius(const Behaviour* danger) const {
    return PlayerController::TargetIsInRange(danger->object->Position(), object->Position(), detectionRadius);
}

/// Called in each frame in which the unit can act. Reveals what is hidden near the unit: enemies that are traps,
/// invisible enemies, and traps in the ground.
void PassiveSkill_Detection::DetectionMode(PlayerController* unit) {
    if (!GameController::GameStarted()) return;

    // Enemies that are traps. `detectedTraps` lists those that units have found and that have not been defeated yet.
    for (EnemyTrapController* trap : detectedTraps.All()) {
        const bool isStillFighting = !trap->IsDead() && trap->IsActivated();
        if (!isStillFighting) detectedTraps.Remove(trap);
    }
    for (EnemyTrapController* trap : EnemyTrapController::activeEnemyTraps.All()) {
        const bool isDead = trap->IsDead() || trap->enemyDetail.health <= 0;
        const bool isAlreadyRevealed = trap->IsActivated() || detectedTraps.Has(trap);
        if (isDead || isAlreadyRevealed || !IsInDetectionRadius(trap)) continue;
        ShowDetectedMessage(unit);
        const auto presentState = trap->CurrentState();  // the trap returns to this state after its clip
        trap->ActivateEnemy(presentState, /*playActivateAnim=*/true);
        detectedTraps.Add(trap);
    }

    // Invisible enemies. Each of them has a skill that hides it.
    for (PassiveSkill_Invisibility* skill : PassiveSkill_Invisibility::invisibleEnemies.All()) {
        if (skill->IsDetected() || !IsInDetectionRadius(skill)) continue;
        ShowDetectedMessage(unit);
        skill->Detected();
    }

    // Traps in the ground, which are not enemies.
    for (TrollTrapController* trap : TrollTrapController::ActiveTraps().All()) {
        if (trap->IsActivated() || !IsInDetectionRadius(trap)) continue;
        ShowDetectedMessage(unit);
        trap->IsActivated(true);  // shows the trap
    }
}

void PassiveSkill_Detection::ShowDetectedMessage(PlayerController* unit) const {
    MainController::PlayAudio_SoundEffect("SFX_" + unit->ClassName() + "_Reveal");
    HitDisplayController::DisplayHitMessage(unit->HealthBarSliderPos() + DETECTED_MESSAGE_OFFSET,
                                            unit->Sprite()->SortingOrder(), HitDisplayController::HitMessage::Detected,
                                            object);
}

/// Whether there is a trap enemy near the unit. Also true while any trap that a unit has detected still stands, even
/// far away.
bool PassiveSkill_Detection::EnemyIsNear_Trap() const {
    if (!GameController::GameStarted()) return false;
    if (!detectedTraps.Empty()) return true;
    for (const EnemyTrapController* trap : EnemyTrapController::activeEnemyTraps.All())
        if (IsInDetectionRadius(trap)) return true;
    return false;
}

bool PassiveSkill_Detection::EnemyIsNear_Invisible() const {
    if (!GameController::GameStarted()) return false;
    for (const PassiveSkill_Invisibility* skill : PassiveSkill_Invisibility::invisibleEnemies.All())
        if (!skill->IsDetected() && IsInDetectionRadius(skill)) return true;
    return false;
}
