#include "spells/spare/Spells.h"

#include "engine/input/Collider.h"

DESCRIBED_BEHAVIOUR(BossAreaSpell);
DESCRIBED_BEHAVIOUR(AuraSpell);

void AuraSpell::OnCreated() {
    auto* zone = object->Get<SphereCollider>();
    zone->Enabled(false);
    zone->onContact.Add(this, &AuraSpell::OnEntered);
}

Sequence AuraSpell::Activate(CastSpellInfo info) {
    castSpellInfo = info;
    auto* zone = object->Get<SphereCollider>();
    zone->radius = info.areaOfEffect / 2;
    zone->hears = info.respondingLayer;
    zone->Enabled(true);
    co_return;
}

void AuraSpell::OnEntered(Collider* other) { Affect(other->object, castSpellInfo.spellEffectPrefab, castSpellInfo); }
