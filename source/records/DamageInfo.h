#pragma once

#include "engine/data/Describe.h"
#include "engine/scene/Object.h"
#include "engine/scene/Ref.h"
#include "records/CharacterDetail.h"

/// A hit: the kind of damage, the range from which the damage is chosen, and the `damage` itself. Negative damage
/// heals.
struct DamageInfo {
    CombatType damageType = CombatType::Physical;
    float minDamage = 0, maxDamage = 0;
    bool isRangeAttack = true;
    float damage = 0;
    Ref<Object> target, attacker;
    bool ableToDodge = true;
    DESCRIBE(DamageInfo, (), damageType, minDamage, maxDamage, isRangeAttack, damage, target, attacker, ableToDodge)
};
