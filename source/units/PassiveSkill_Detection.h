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
    /// Whether an enemy that is a trap is within the detection radius of this unit. In spite of the function's name,
    /// also true while any trap that has been detected still stands, however far away.
    bool EnemyIsNear_Trap() const;
    /// Whether an invisible enemy that has not been detected yet is within the detection radius.
    bool EnemyIsNear_Invisible() const;
    void OnCreated() override;

private:
    bool IsInDetectionRadius(const Behaviour* danger) const;
    void ShowDetectedMessage(PlayerController* unit) const;

    DESCRIBE(PassiveSkill_Detection, (BaseAbility), detectionRadius)
};
