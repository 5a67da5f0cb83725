#pragma once

#include <string>
#include <vector>

#include "spells/BaseAbility.h"

struct EnemyBlow;

/// Makes a unit or an enemy a healer: it heals instead of attacking.
class ActiveSkill_Heal : public BaseAbility {
public:
    NESTED_ENUM(HealTarget, Self, Others, Both)

    HealTarget healTarget = HealTarget::Self;
    float healPercentage = 0;    // share of the patient's full health, from 0 to 1
    int healTargetAmt = 1;       // number of patients, the weakest first; below 0: one patient, at any distance
    float healTargetRadius = 0;  // largest distance to a patient; 0: any distance
    std::string healAnim;

    /// Heals, and returns the characters that were treated.
    std::vector<PlayerController*> UseSkill(PlayerController* unit);
    void UseSkill(EnemyController* enemy);
    void OnCreated() override;

private:
    void HealOnAttack(EnemyBlow& blow);
    template <class Patient>
    std::vector<Patient*> HealPatients(Patient* healer, std::vector<Patient*> candidates);

    DESCRIBE(ActiveSkill_Heal, (BaseAbility), healTarget, healPercentage, healTargetAmt, healTargetRadius, healAnim)
};
