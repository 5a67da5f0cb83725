#include "spells/spare/Spells.h"

#include "engine/input/Collider.h"

DESCRIBED_BEHAVIOUR(BossAreaSpell);
DESCRIBED_BEHAVIOUR(AuraSpell);

void AuraSpell::OnCreated() {
    auto* areaCollider = object->Get<SphereCollider>();
    areaCollider->Enabled(false);
    areaCollider->onContact.Add(this, &AuraSpell::OnEntered);
}

Sequence AuraSpell::Activate(CastSpellInfo info) {
    castSpellInfo = info;
    auto* areaCollider = object->Get<SphereCollider>();
    areaCollider->radius = info.areaOfEffect / 2;
    areaCollider->hears = info.respondingLayer;
    areaCollider->Enabled(true);
    co_return;
}

void AuraSpell::OnEntered(Collider* other) {
    ApplyEffect(other->object, castSpellInfo.spellEffectPrefab, castSpellInfo);
}
