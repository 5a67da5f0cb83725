#pragma once

#include "spells/BaseAbility.h"

class EnemyTrapController;

/// Lets a unit find what hides near it: trap enemies, invisible ones, and the traps of trolls.
class PassiveSkill_Detection : public BaseAbility {
public:
    float detectionRadius = 30;
    /// Trap enemies that somebody has found.
    inline static Registry<EnemyTrapController> detectedTraps;

    /// In each frame of its unit.
    void DetectionMode(PlayerController* player);
    bool EnemyIsNear_Trap() const;
    bool EnemyIsNear_Invisible() const;
    void OnCreated() override;

private:
    bool IsNear(const Behaviour* it) const;
    void ShowDetected(PlayerController* player) const;

    DESCRIBE(PassiveSkill_Detection, (BaseAbility), detectionRadius)
};
