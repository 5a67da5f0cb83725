/*
 * Finds an ability's owner on first use, and switches a character's abilities on and off together.
 */
#include "spells/BaseAbility.h"

#include "enemies/EnemyController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(BaseAbility);

const Ref<EnemyController>& BaseAbility::Enemy() const {
    // Only a found owner is kept; while the result is null, each call searches again.
    if (!enemy) enemy = object->GetAbove<EnemyController>();
    return enemy;
}

const Ref<PlayerController>& BaseAbility::Unit() const {
    if (!unit) unit = object->GetAbove<PlayerController>();
    return unit;
}

void Abilities::CollectFrom(const Object& owner) {
    const std::vector<BaseAbility*> foundAbilities = owner.AllBelow<BaseAbility>(Inactive::Include);
    abilities.assign(foundAbilities.begin(), foundAbilities.end());
    // Calls `Enabled` directly, so overrides of `SetOwnerInBattle` do not run here.
    for (BaseAbility* ability : foundAbilities) ability->Enabled(false);
}

void Abilities::SetOwnerInBattle(bool isInBattle) const {
    for (BaseAbility* ability : abilities)
        if (ability) ability->SetOwnerInBattle(isInBattle);
}
