#include "spells/spare/Spells.h"

#include "engine/input/Collider.h"

DESCRIBED_BEHAVIOUR(BossAreaSpell);
DESCRIBED_BEHAVIOUR(AuraSpell);

void AuraSpell::OnCreated() {
    auto* areaCollider = object->Get<SphereCollider>();
    areaCollider->Enabled(false);
    areaCollider->onContact.Add(this, &AuraSpell::OnEntered);
}

/// Enables the area. `OnEntered` applies the effect to every character that enters it.
Sequence AuraSpell::Activate(CastSpellInfo info) {
    castSpellInfo = info;
    auto* areaCollider = object->Get<SphereCollider>();
    areaCollider->radius = info.areaOfEffect / 2;  // here areaOfEffect is a diameter
    areaCollider->hears = info.respondingLayer;    // only the affected side can enter
    areaCollider->Enabled(true);
    co_return;
}

void AuraSpell::OnEntered(Collider* other) {
    ApplyEffect(other->object, castSpellInfo.spellEffectPrefab, castSpellInfo);
}
