#include "spells/WaveSpell.h"

#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "spells/BossCast.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(WaveSpell);

namespace {
constexpr float WAVE_FADES = 0.12f;  // seconds that the wave takes to fade at its end
}  // namespace

void WaveSpell::OnCreated() {
    auto* front = object->Get<Collider>();
    front->Enabled(false);
    front->onContact.Add(this, &WaveSpell::OnEntered);
}

Sequence WaveSpell::Activate(CastSpellInfo info) {
    castSpellInfo = info;
    if (spriteAnimator) {
        spriteAnimator->PlayDefault();
        spriteAnimator->Alpha(1);
        TweenOptions atLast;
        atLast.delay = waveDuration - WAVE_FADES;
        Tween::Value(
            this, 1, 0, WAVE_FADES, [this](float alpha) { spriteAnimator->Alpha(alpha); }, atLast);
    }
    auto* front = object->Get<Collider>();
    front->hears = info.respondingLayer;
    front->Enabled(true);

    const vec3 from = info.caster ? info.caster->Position() : object->Position();
    const vec3 way = BossCasts::Direction(from, info.spellTargetLocation);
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
