#pragma once

#include "spells/BaseAbility.h"

class EnemyTrapController;

/// Lets a unit detect hidden dangers near it: invisible enemies, enemies that are traps (`EnemyTrapController`), and
/// traps in the ground (`TrollTrapController`).
class PassiveSkill_Detection : public BaseAbility {
public:
    float detectionRadius = 30;
    /// The detected enemies that are traps.
    inline static Registry<EnemyTrapController> detectedTraps;

    /// Reveals the traps and invisible enemies near the unit. Called in each frame in which the unit can act.
    void DetectionMode(PlayerController* unit);
    /// Whether an enemy that is a trap is within the unit's detection radius. Once such an enemy has been detected,
    /// this function returns true until that enemy is dead or gone, even if it is far away.
    bool EnemyIsNear_Trap() const;
    /// Whether an invisible enemy that has not been detected yet is within the detection radius.
    bool EnemyIsNear_Invisible() const;
    void OnCreated() override;

private:
    bool IsInDetectionRadius(const Behaviour* danger) const;
    void ShowDetectedMessage(PlayerController* unit) const;

    DESCRIBE(PassiveSkill_Detection, (BaseAbility), detectionRadius)
};
