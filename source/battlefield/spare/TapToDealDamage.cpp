#include "battlefield/spare/TapToDealDamage.h"

#include "battlefield/UnitInterfaces.h"
#include "records/DamageInfo.h"

DESCRIBED_BEHAVIOUR(TapToDealDamage);

void TapToDealDamage::OnTap() {
    auto* unit = object->Get<IUnitWithHealth>();
    if (!unit) return;
    DamageInfo damage;
    damage.damageType = CombatType::True;
    damage.damage = tapDamage;
    unit->ReduceHealth(damage);
}
