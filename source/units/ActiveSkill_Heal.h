#pragma once

#include <string>
#include <vector>

#include "spells/BaseAbility.h"

struct EnemyBlow;

/// Makes a unit or an enemy a healer. It heals characters on its own side: a unit heals instead of attacking, and an
/// enemy heals with each attack.
class ActiveSkill_Heal : public BaseAbility {
public:
    /// Whom the healer heals: itself, other characters on its side, or both.
    NESTED_ENUM(HealTarget, Self, Others, Both)

    HealTarget healTarget = HealTarget::Self;
    float healPercentage = 0;  // health that a patient gains, as a share of its full health, from 0 to 1
    /// The greatest number of other characters that are healed at once. The weakest are chosen. A negative number means
    /// at most one character, at any distance.
    int healTargetAmt = 1;
    float healTargetRadius = 0;  // largest distance from healer to patient, in world units; 0: any distance
    std::string healAnim;        // the clip that the healer plays

    /// Lets this unit heal once. Returns its patients, even those that had lost no health.
    std::vector<PlayerController*> UseSkill(PlayerController* unit);
    /// Lets this enemy heal once.
    void UseSkill(EnemyController* enemy);
    void OnCreated() override;

private:
    void HealOnAttack(EnemyBlow& blow);
    template <class Patient>
    std::vector<Patient*> HealPatients(Patient* healer, std::vector<Patient*> candidates);

    DESCRIBE(ActiveSkill_Heal, (BaseAbility), healTarget, healPercentage, healTargetAmt, healTargetRadius, healAnim)
};
