#pragma once

#include <string>
#include <vector>

#include "spells/BaseAbility.h"

struct EnemyBlow;

/// Makes a healer of a unit or an enemy: it heals where others strike.
class ActiveSkill_Heal : public BaseAbility {
public:
    NESTED_ENUM(HealTarget, Self, Others, Both)

    HealTarget healTarget = HealTarget::Self;
    float healPercentage = 0;    // of the patient's health, from 0 to 1
    int healTargetAmt = 1;       // so many of the weakest; below 0 only the very weakest, wherever it is
    float healTargetRadius = 0;  // 0: anywhere
    std::string healAnim;

    /// Answers whom it has treated.
    std::vector<PlayerController*> UseSkill(PlayerController* unit);
    void UseSkill(EnemyController* enemy);
    void OnCreated() override;

private:
    void OnBlow(EnemyBlow& blow);
    template <class Patient>
    std::vector<Patient*> Treat(Patient* healer, std::vector<Patient*> candidates);

    DESCRIBE(ActiveSkill_Heal, (BaseAbility), healTarget, healPercentage, healTargetAmt, healTargetRadius, healAnim)
};
