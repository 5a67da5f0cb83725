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

/// Called in each frame in which the unit can act. Reveals the traps and invisible enemies near it.
void PassiveSkill_Detection::DetectionMode(PlayerController* player) {
    if (!GameController::GameStarted()) return;
    for (EnemyTrapController* trap : detectedTraps.All())
        if (trap->IsDead() || !trap->IsActivated()) detectedTraps.Remove(trap);  // dead or hidden again
    for (EnemyTrapController* trap : EnemyTrapController::activeEnemyTraps.All()) {
        if (trap->IsDead() || trap->enemyDetail.health <= 0 || trap->IsActivated() || detectedTraps.Has(trap) ||
            !IsInDetectionRadius(trap))
            continue;
        ShowDetectedMessage(player);
        trap->ActivateEnemy(trap->CurrentState(), /*playActivateAnim=*/true);
        detectedTraps.Add(trap);
    }
    for (PassiveSkill_Invisibility* skill : PassiveSkill_Invisibility::invisibleEnemies.All()) {
        if (skill->IsDetected() || !IsInDetectionRadius(skill)) continue;
        ShowDetectedMessage(player);
        skill->Detected();
    }
    for (TrollTrapController* trap : TrollTrapController::ActiveTraps().All()) {
        if (trap->IsActivated() || !IsInDetectionRadius(trap)) continue;
        ShowDetectedMessage(player);
        trap->IsActivated(true);
    }
}

void PassiveSkill_Detection::ShowDetectedMessage(PlayerController* player) const {
    MainController::PlayAudio_SoundEffect("SFX_" + player->ClassName() + "_Reveal");
    HitDisplayController::DisplayHitMessage(player->HealthBarSliderPos() + DETECTED_MESSAGE_OFFSET,
                                            player->Sprite()->SortingOrder(),
                                            HitDisplayController::HitMessage::Detected, object);
}

/// Whether a trap enemy has been detected, or is near enough to be detected.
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
