#include "battlefield/spare/TapToDealDamage.h"

#include "battlefield/UnitInterfaces.h"
#include "records/DamageInfo.h"

DESCRIBED_BEHAVIOUR(TapToDealDamage);

/// Called when the player taps the object. Damages its character.
void TapToDealDamage::OnTap() {
    auto* unit = object->Get<IUnitWithHealth>();
    if (!unit) return;
    DamageInfo damage;
    damage.damageType = CombatType::True;  // no defence reduces it
    damage.damage = tapDamage;
    unit->ReduceHealth(damage);
}
