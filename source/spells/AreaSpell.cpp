#include "spells/AreaSpell.h"

#include "battlefield/CameraShake.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/ZemHelper.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Particles.h"
#include "engine/scene/Pool.h"
#include "spells/BaseSpellEffect.h"
#include "spells/Sides.h"
#include "spells/SpellGraphics.h"

DESCRIBED_BEHAVIOUR(AreaSpell);
DESCRIBED_BEHAVIOUR(AuraAreaSpell);
DESCRIBED_BEHAVIOUR(TrapSpell);

namespace {
constexpr float SPELL_FADE_SECONDS = 1;
constexpr float SPELL_SHAKE_SWING_SECONDS = 0.15f;
constexpr int KEEP_SPRITE_LAYER = -1;
constexpr int PULSE_UNTIL_DESTROYED = -1;

/// Restores the alpha of a sprite after fading, even if the fading is cancelled, because the sprite is used again.
struct AlphaRestorer {
    Ref<AnimatedSprite> sprite;
    float alpha;
    ~AlphaRestorer() {
        if (sprite) sprite->Alpha(alpha);
    }
};
/// Restarts the clip of a sprite, or shows its first frame. Otherwise, a sprite from the pool would still show the
/// frame at which its previous use has ended.
void RestartSprite(AnimatedSprite& sprite) {
    if (!sprite.Collection() || sprite.Collection()->Clips().empty()) return;
    if (sprite.playAtStart && sprite.HasClip(sprite.clip)) return void(sprite.Start(PlayStartThenDefault(&sprite)));
    sprite.ShowFrame(sprite.clip.empty() ? sprite.Collection()->Clips().front().name : sprite.clip, 0);
}
}  // namespace

// ---- beginning

void AreaSpell::OnEnabled() {
    for (AnimatedSprite* sprite : object->AllBelow<AnimatedSprite>(Inactive::Include)) RestartSprite(*sprite);
    PlayClip(initAnimationName, initAnimationSpriteLayer);
    if (initParticleSystem) initParticleSystem->Play();
    MainController::PlayAudio_SoundEffect(initSound);
}

void AreaSpell::PlayClip(std::string& clip, int spriteLayer) {
    if (!spellSprite || clip.empty()) return;
    if (!spellSprite->Play(clip)) return clip.clear();  // an unknown clip is not tried again
    if (spriteLayer != KEEP_SPRITE_LAYER) spellSprite->SortingOrder(spriteLayer);
}

// ---- activation

/// The course of the spell: the delay, the activation, one pulse after the other, and the end. Each pulse affects the
/// characters that are in the area at that moment.
Sequence AreaSpell::BaseActivate(CastSpellInfo info) {
    Sides::FaceCastDirection(object, info);
    if (delayInSeconds > 0) co_await Seconds(delayInSeconds);
    PlayClip(activateAnimationName, activateAnimationSpriteLayer);
    if (activateParticleSystem) activateParticleSystem->Play();
    MainController::PlayAudio_SoundEffect(activateSound);
    if (CameraShake* cameraShake = cameraShakeWhenActivated ? CameraShake::Instance() : nullptr)
        Start(cameraShake->ShakeTheCamera(shakeIntensity, shakeDuration, SPELL_SHAKE_SWING_SECONDS));

    info.currentSpell = this;  // for effects that need the position of the spell
    for (int pulse = 0; pulseCount == PULSE_UNTIL_DESTROYED || pulse < pulseCount; ++pulse) {
        Pulse(info);
        co_await Seconds(pulseInterval);
    }
    AreaSpellEndEventHandler(this);  // tells the listeners
    if (delayDestroySeconds > 0) co_await Seconds(delayDestroySeconds);
    MainController::PlayAudio_SoundEffect(endSound);
    DestroySpell();
}

/// Applies the spell once to the characters in the area. Some spells have a second effect, for the characters of the
/// other side. Spells without targets only create an effect on the ground.
void AreaSpell::Pulse(const CastSpellInfo& info) {
    const LayerMask affectedLayers = info.respondingLayer;  // the layer of one side, or none
    const std::uint32_t affectedSide = affectedLayers.Has(Sides::PlayerLayer())  ? Sides::PlayerLayer()
                                       : affectedLayers.Has(Sides::EnemyLayer()) ? Sides::EnemyLayer()
                                                                                 : 0;
    if (!affectedSide) return;  // the spell affects neither side
    if (!targetNeeded) return DoCastSpellEffectWithoutTarget(info);
    OnSpellActivated(this);  // tells the listeners that characters are affected now
    ApplyEffectToSide(affectedSide, info.spellEffectPrefab, info);
    const Ref<BaseSpellEffect>& otherSideEffect = info.alterSpellEffectPrefab;
    if (otherSideEffect) ApplyEffectToSide(ZemHelper::ReverseLayer(affectedSide), otherSideEffect, info);
}

/// Applies an effect to all characters of one side that are in the area of the spell. On enemies, the sprites of the
/// effect play the same clip as the spell's own sprite `auraAnimator`, at the same time. No reason is known why this is
/// not so on the player's characters.
void AreaSpell::ApplyEffectToSide(std::uint32_t side, const Ref<BaseSpellEffect>& effectPrefab,
                                  const CastSpellInfo& info) {
    CastSpellInfo effectInfo = info;
    effectInfo.respondingLayer = side;
    if (side == Sides::EnemyLayer()) effectInfo.syncAnimation = auraAnimator;
    for (Object* target : Sides::GetTargets(side, object->Position(), info.areaOfEffect))
        ApplyEffect(target, effectPrefab, effectInfo);
}

/// Creates one effect at the position of the spell, even if no character is there.
void AreaSpell::DoCastSpellEffectWithoutTarget(const CastSpellInfo& info) {
    if (!info.spellEffectPrefab) return;
    const vec3 position = object->Position();
    auto* effect = Pool::Take(info.spellEffectPrefab->object, &position)->Get<BaseSpellEffect>();
    CastSpellInfo effectInfo = info;
    effectInfo.target = nullptr;
    effectInfo.spellTargetLocation = position;
    effect->Start(effect->Activate(effectInfo));
}

// ---- end

void AreaSpell::DestroySpell() {
    if (std::exchange(isEnding, true)) return;
    StopAll();
    Start(PlayEndAndRemove());
}

/// Plays the end clip. If there is none, fades the sprite out, unless the flag `fadeOutSprite` is false. Then the spell
/// returns to its pool.
Sequence AreaSpell::PlayEndAndRemove() {
    if (spellSprite && !endAnimationName.empty()) {
        co_await spellSprite->PlayToEnd(endAnimationName);
    } else if (spellSprite && fadeOutSprite) {
        // At the end of this block, `original` gives the sprite its alpha back for the next use.
        const AlphaRestorer original{spellSprite, spellSprite->Alpha()};
        Tween::Value(this, original.alpha, 0, SPELL_FADE_SECONDS, [this](float alpha) { spellSprite->Alpha(alpha); });
        co_await Seconds(SPELL_FADE_SECONDS);
    }
    BaseSpell::DestroySpell();
}

// ---- AuraAreaSpell, TrapSpell

void AuraAreaSpell::OnEnabled() {
    Helper::AddOnce(OnSpellActivated, this, &AuraAreaSpell::OnSpellActivatedHandler);
    AreaSpell::OnEnabled();
}

void AuraAreaSpell::OnSpellActivatedHandler(AreaSpell*) {
    if (auraAnimator) auraAnimator->PlayDefault();
}

Registry<TrapSpell>& TrapSpell::ActiveTrapSpells() {
    static Registry<TrapSpell> activeTraps;
    return activeTraps;
}

void TrapSpell::OnEnabled() {
    AreaSpell::OnEnabled();
    ActiveTrapSpells().Add(this);
    CallLater([this] { DestroySpell(); }, expireTime);
}

/// Removes the trap from the list of active traps. TrapSpellCond uses this list to keep new traps away from old ones.
void TrapSpell::OnDisabled() { ActiveTrapSpells().Remove(this); }

/// Waits until a character of the affected side is near. Then the trap takes effect like any other area spell.
Sequence TrapSpell::Activate(CastSpellInfo info) {
    const std::uint32_t affectedSide =
        info.respondingLayer.Has(Sides::PlayerLayer()) ? Sides::PlayerLayer() : Sides::EnemyLayer();
    co_await Seconds(timeToInit);  // the trap does not react yet
    do co_await Seconds(scanInterval);
    while (Sides::GetTargets(affectedSide, object->Position(), triggerRadius).empty());
    co_await BaseActivate(info);
}
