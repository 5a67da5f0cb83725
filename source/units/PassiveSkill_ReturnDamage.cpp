/*
 * Computes the returned damage in one template shared by units and enemies, then takes it from the
 * attacker's health.
 */
#include "units/PassiveSkill_ReturnDamage.h"

#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_ReturnDamage);

/// Nothing reaches those who shoot from afar.
template <class Attacker>
int PassiveSkill_ReturnDamage::Returned(int damage, const Attacker* attacker) const {
    // The radius is the attacker's own, so a ranged attacker standing close counts too.
    const bool isAtHand =
        attacker->attackType == AttackType::Melee ||
        PlayerController::TargetIsInRange(attacker->object->Position(), object->Position(), attacker->meleeRadius);
    // At 0.2, a hit of 12 gives 2.4, rounded to 2; a hit of 2 rounds to 0, and the callers then
    // leave the attacker alone.
    return isAtHand ? Helper::round(returnPercentage * static_cast<float>(damage)) : 0;
}

void PassiveSkill_ReturnDamage::ReturnDamageToPlayer(int damage, PlayerController* attacker) {
    if (const int amount = Returned(damage, attacker); amount > 0) attacker->DecrementHealth(amount);
}

void PassiveSkill_ReturnDamage::ReturnDamageToEnemy(int damage, EnemyController* attacker) {
    if (const int amount = Returned(damage, attacker); amount > 0)
        attacker->DecrementHealth(amount, nullptr, true, "Hit", false, false);
}
