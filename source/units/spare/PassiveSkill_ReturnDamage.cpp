#include "units/spare/PassiveSkill_ReturnDamage.h"

#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "records/DamageInfo.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_ReturnDamage);

void PassiveSkill_ReturnDamage::OnCreated() {
    if (auto* owner = object->Get<IUnitWithWeapon>())
        owner->ReceivedDamageEventHandler.Add(this, &PassiveSkill_ReturnDamage::OnReceivedDamage);
}

/// Called when the owner has taken damage. If the attacker has struck in melee, it takes a share of this damage, too.
void PassiveSkill_ReturnDamage::OnReceivedDamage(const DamageInfo& received) {
    const Object* attacker = received.attacker;
    if (!attacker) return;
    const int damage = static_cast<int>(received.damage);
    if (auto* unit = attacker->Get<PlayerController>()) ReturnDamageToPlayer(damage, unit);
    if (auto* enemy = attacker->Get<EnemyController>()) ReturnDamageToEnemy(damage, enemy);
}

/// Returns the damage that the attacker takes in return, or 0 if it has attacked from a distance.
template <class Attacker>
int PassiveSkill_ReturnDamage::ReturnedDamage(int damage, const Attacker* attacker) const {
    const bool isMeleeAttack =
        attacker->attackType == AttackType::Melee ||
        PlayerController::TargetIsInRange(attacker->object->Position(), object->Position(), attacker->meleeRadius);
    return isMeleeAttack ? Helper::round(returnPercentage * static_cast<float>(damage)) : 0;
}

void PassiveSkill_ReturnDamage::ReturnDamageToPlayer(int damage, PlayerController* attacker) {
    if (const int amount = ReturnedDamage(damage, attacker); amount > 0) attacker->DecrementHealth(amount);
}

void PassiveSkill_ReturnDamage::ReturnDamageToEnemy(int damage, EnemyController* attacker) {
    if (const int amount = ReturnedDamage(damage, attacker); amount > 0)
        attacker->DecrementHealth(amount, /*attacker=*/nullptr, /*isRangeAttack=*/true);
}
