#include "spells/BaseAbility.h"

#include "enemies/EnemyController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(BaseAbility);

const Ref<EnemyController>& BaseAbility::Enemy() const {
    if (!enemy) enemy = object->GetAbove<EnemyController>();
    return enemy;
}

const Ref<PlayerController>& BaseAbility::Unit() const {
    if (!unit) unit = object->GetAbove<PlayerController>();
    return unit;
}

void Abilities::Gather(const Object& owner) {
    const std::vector<BaseAbility*> found = owner.AllBelow<BaseAbility>(Inactive::Include);
    abilities.assign(found.begin(), found.end());
    for (BaseAbility* ability : found) ability->Enabled(false);
}

void Abilities::OwnerIsOn(bool isOn) const {
    for (BaseAbility* ability : abilities)
        if (ability) ability->OwnerIsOn(isOn);
}
