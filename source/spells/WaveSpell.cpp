#include "spells/WaveSpell.h"

#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(WaveSpell);

namespace {
constexpr float SHORTEST_WAY = 1e-5f;
}

void WaveSpell::OnCreated() {
    auto* front = object->Get<Collider>();
    front->Enabled(false);
    front->onContact.Add(this, &WaveSpell::OnEntered);
}

Sequence WaveSpell::Activate(CastSpellInfo info) {
    castSpellInfo = info;
    if (spriteAnimator) spriteAnimator->PlayDefault();
    auto* front = object->Get<Collider>();
    front->hears = info.respondingLayer;
    front->Enabled(true);

    vec3 way = info.spellTargetLocation - (info.caster ? info.caster->Position() : object->Position());
    way = length(way) > SHORTEST_WAY ? normalize(way) : vec3(0);
    object->Rotation(LookAlong(way));
    TweenOptions options;
    options.ease = waveTween;
    Tween::Move(object, object->Position() + way * waveTravelDistance, waveDuration, options);
    co_await Seconds(waveDuration);
    DestroySpell();
}

void WaveSpell::OnEntered(Collider* other) {
    Object* met = other->object;
    if (met->Get<EnemyController>() || met->Get<PlayerController>())
        Affect(met, castSpellInfo.spellEffectPrefab, castSpellInfo);
}
