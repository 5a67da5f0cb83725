#include "battlefield/spare/TapToDealDamage.h"

#include "records/DamageInfo.h"
#include "spells/UnitInterfaces.h"

DESCRIBED_BEHAVIOUR(TapToDealDamage);

void TapToDealDamage::OnTap() {
    auto* unit = object->Get<IUnitWithHealth>();
    if (!unit) return;
    DamageInfo damage;
    damage.damageType = CombatType::True;
    damage.damage = tapDamage;
    unit->ReduceHealth(damage);
}
