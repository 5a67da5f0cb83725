#include "spells/spare/SpellGraphics.h"

#include "enemies/PassiveSkill_Invisibility.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Particles.h"
#include "engine/scene/Pool.h"
#include "spells/BaseSpellEffect.h"

DESCRIBED_BEHAVIOUR(BaseParticleSystem);
DESCRIBED_BEHAVIOUR(AlwaysOnTopParticle);
DESCRIBED_BEHAVIOUR(SpriteSpellEffectListener);

Sequence BaseParticleSystem::PlayParticleSystem() {
    co_await Seconds(delay);
    object->Get<ParticleSystem>()->Play();
    co_await Seconds(lifeSpan);
    Pool::Return(object);
}

void BaseParticleSystem::OnDisabled() {
    object->Get<ParticleSystem>()->Clear();
    object->Get<ParticleSystem>()->Stop();
}

void AlwaysOnTopParticle::OnEnabled() {
    if (auto* particles = object->Get<ParticleSystem>()) particles->SortingLayer("Foreground");
    Start(RegisterInviEvent());
}

/// If the owner has the skill to be invisible, hides the particles until he is revealed. Only with the setting
/// followSpriteAlpha.
Sequence AlwaysOnTopParticle::RegisterInviEvent() {
    co_await NextFrame();  // by then, the particles have been attached to their owner
    if (!followSpriteAlpha) co_return;
    invisibility = object->GetAbove<PassiveSkill_Invisibility>();
    if (!invisibility) co_return;
    object->Get<ParticleSystem>()->tint.a = 0;
    invisibility->OnRevealEvent.Add(this, &AlwaysOnTopParticle::OnReveal);
}

/// Shows the particles again.
void AlwaysOnTopParticle::OnReveal(PassiveSkill_Invisibility*) { object->Get<ParticleSystem>()->tint.a = 1; }

/// Stops listening to the owner's invisibility.
void AlwaysOnTopParticle::OnDisabled() {
    if (!invisibility) return;
    invisibility->OnRevealEvent.Remove(this, &AlwaysOnTopParticle::OnReveal);
    OnReveal(invisibility);  // the particles may be used again for an owner that is visible
    invisibility = nullptr;
}

void SpriteSpellEffectListener::OnStarted() {
    if (spriteAnimator) spriteAnimator->onFrameEvent.Add(this, &SpriteSpellEffectListener::AnimationEventTriggered);
}

/// Fades the first sprite of each spell effect on the character when the character's clip reaches the frame event
/// `triggerName`.
void SpriteSpellEffectListener::AnimationEventTriggered(AnimatedSprite*, const Clip* clip, int frame) {
    if (*clip->EventText(frame) != triggerName) return;
    for (BaseSpellEffect* effect : object->AllBelow<BaseSpellEffect>())
        if (auto* sprite = effect->object->GetBelow<Sprite>())
            Tween::Value(sprite, alphaFrom, alphaTo, tweenTime, [sprite](float alpha) { sprite->Alpha(alpha); });
}
