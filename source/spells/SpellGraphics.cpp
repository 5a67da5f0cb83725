#include "spells/SpellGraphics.h"

#include "battlefield/SliderController.h"
#include "battlefield/SortingOrderController.h"
#include "enemies/PassiveSkill_Invisibility.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Particles.h"
#include "engine/scene/Pool.h"
#include "spells/BaseSpellEffect.h"
#include "spells/UnitInterfaces.h"

DESCRIBED_BEHAVIOUR(BaseSpellSprite);
DESCRIBED_BEHAVIOUR(BaseParticleSystem);
DESCRIBED_BEHAVIOUR(MagicPropertySprite);
DESCRIBED_BEHAVIOUR(SpellEffectSprite);
DESCRIBED_BEHAVIOUR(AlwaysOnTopParticle);
DESCRIBED_BEHAVIOUR(SpriteSpellEffectListener);

// ---- a picture for a while

AnimatedSprite* BaseSpellSprite::Sprite() const { return object->GetBelow<AnimatedSprite>(Inactive::Include); }

void BaseSpellSprite::OnEnabled() {
    Sprite()->PlayDefault();
    if (startOnAwake) ApplySpriteChange();
}

void BaseSpellSprite::Init(SortingOrderController* sorting) {
    controller = sorting;
    if (sorting) sorting->AddSprite(Sprite());
    ApplySpriteChange();
    CallLater([this] { Pool::Return(object); }, duration);
}

void BaseSpellSprite::ApplySpriteChange() {
    TweenOptions options;
    options.ease = tweenType;
    if (alphaFrom != alphaTo)
        Tween::Value(
            this, alphaFrom, alphaTo, tweenDurationInSeconds, [this](float alpha) { Sprite()->Alpha(alpha); }, options);
    if (IsSet(scaleTo - scaleFrom))
        Tween::Value(
            this, scaleFrom, scaleTo, tweenDurationInSeconds, [this](vec3 scale) { Sprite()->Scale(scale); }, options);
}

void BaseSpellSprite::OnDisabled() {
    Sprite()->Alpha(alphaFrom);
    if (controller) controller->RemoveSprite(Sprite());
    controller = nullptr;
}

// ---- particles for a while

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

// ---- pictures of effects

Drawable* MagicPropertySprite::CachedRenderer() {
    if (!cachedRenderer) cachedRenderer = object->Get<Drawable>();
    return *cachedRenderer;
}

void SpellEffectSprite::OnEnabled() {
    auto* effect = object->Parent() ? object->Parent()->Get<BaseSpellEffect>() : nullptr;
    if (effect) effect->OnSpellEffectActivated.Add(this, &SpellEffectSprite::OnSpellEffectActivated);
}

void SpellEffectSprite::OnSpellEffectActivated(BaseSpellEffect*, const CastSpellInfo& info) {
    auto* unit = info.target ? info.target->Get<IUnitWithHealth>() : nullptr;
    Stop(&SpellEffectSprite::RepositionSprite);
    if (unit && unit->GetHpBar()) Start(RepositionSprite(unit->GetHpBar()));
}

Sequence SpellEffectSprite::RepositionSprite(Ref<SliderController> hpBar) {
    for (; hpBar; co_await NextFrame()) {
        object->Position(hpBar->object->Position());
        object->LocalPosition(object->LocalPosition() + offSet);
    }
}

void AlwaysOnTopParticle::OnEnabled() {
    if (auto* particles = object->Get<ParticleSystem>()) particles->SortingLayer("Foreground");
    Start(RegisterInviEvent());
}

Sequence AlwaysOnTopParticle::RegisterInviEvent() {
    co_await NextFrame();
    if (!followSpriteAlpha) co_return;
    invisibility = object->GetAbove<PassiveSkill_Invisibility>();
    if (!invisibility) co_return;
    object->Get<ParticleSystem>()->tint.a = 0;
    invisibility->OnRevealEvent.Add(this, &AlwaysOnTopParticle::OnReveal);
}

void AlwaysOnTopParticle::OnReveal(PassiveSkill_Invisibility*) { object->Get<ParticleSystem>()->tint.a = 1; }

void AlwaysOnTopParticle::OnDisabled() {
    if (invisibility) invisibility->OnRevealEvent.Remove(this, &AlwaysOnTopParticle::OnReveal);
    invisibility = nullptr;
}

void SpriteSpellEffectListener::OnStarted() {
    if (spriteAnimator) spriteAnimator->onFrameEvent.Add(this, &SpriteSpellEffectListener::AnimationEventTriggered);
}

void SpriteSpellEffectListener::AnimationEventTriggered(AnimatedSprite*, const Clip* clip, int frame) {
    if (*clip->EventText(frame) != triggerName) return;
    for (BaseSpellEffect* effect : object->AllBelow<BaseSpellEffect>())
        if (auto* sprite = effect->object->GetBelow<Sprite>())
            Tween::Value(sprite, alphaFrom, alphaTo, tweenTime, [sprite](float alpha) { sprite->Alpha(alpha); });
}
