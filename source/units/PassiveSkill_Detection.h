#pragma once

#include "spells/BaseAbility.h"

class EnemyTrapController;

/// Lets a unit detect hidden dangers near it: trap enemies, invisible enemies, and the traps of trolls.
class PassiveSkill_Detection : public BaseAbility {
public:
    float detectionRadius = 30;
    /// The trap enemies that a unit has detected.
    inline static Registry<EnemyTrapController> detectedTraps;

    /// Reveals the traps and invisible enemies near the unit. Called in each frame in which the unit can act.
    void DetectionMode(PlayerController* player);
    /// Whether a trap enemy has been detected, or is near enough to be detected.
    bool EnemyIsNear_Trap() const;
    bool EnemyIsNear_Invisible() const;
    void OnCreated() override;

private:
    bool IsInDetectionRadius(const Behaviour* danger) const;
    void ShowDetectedMessage(PlayerController* player) const;

    DESCRIBE(PassiveSkill_Detection, (BaseAbility), detectionRadius)
};
