#include "spells/WaveSpell.h"

#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "spells/BossCast.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(WaveSpell);

namespace {
constexpr float WAVE_FADE_SECONDS = 0.12f;
}  // namespace

void WaveSpell::OnCreated() {
    auto* waveCollider = object->Get<Collider>();
    waveCollider->Enabled(false);
    waveCollider->onContact.Add(this, &WaveSpell::OnTouched);
}

/// Moves the wave in the direction of the target. `OnTouched` applies the effect to the characters in its path.
Sequence WaveSpell::Activate(CastSpellInfo info) {
    castSpellInfo = info;
    if (spriteAnimator) {
        spriteAnimator->PlayDefault();
        spriteAnimator->Alpha(1);
        TweenOptions fadeOptions;
        fadeOptions.delay = waveDuration - WAVE_FADE_SECONDS;  // fades only at the end of its way
        const auto setAlpha = [this](float alpha) { spriteAnimator->Alpha(alpha); };
        Tween::Value(this, /*from=*/1, /*to=*/0, WAVE_FADE_SECONDS, setAlpha, fadeOptions);
    }
    auto* waveCollider = object->Get<Collider>();
    waveCollider->hears = info.respondingLayer;  // only characters of the affected side touch the wave
    waveCollider->Enabled(true);

    const vec3 startPosition = info.caster ? info.caster->Position() : object->Position();
    const vec3 direction = BossCasts::Direction(startPosition, info.spellTargetLocation);
    object->Rotation(LookAlong(direction));
    TweenOptions moveOptions;
    moveOptions.ease = waveTween;
    Tween::Move(object, object->Position() + direction * waveTravelDistance, waveDuration, moveOptions);
    co_await Seconds(waveDuration);
    DestroySpell();
}

void WaveSpell::OnTouched(Collider* other) {
    Object* touchedObject = other->object;
    if (touchedObject->Get<EnemyController>() || touchedObject->Get<PlayerController>())
        ApplyEffect(touchedObject, castSpellInfo.spellEffectPrefab, castSpellInfo);
}
