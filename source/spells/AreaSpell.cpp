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
constexpr float FADE_OUT = 1;
constexpr float ONE_SHAKE = 0.15f;
constexpr int LEAVE_LAYER = -1;
constexpr int ENDLESS = -1;

/// Restores the alpha of a sprite after fading, even if the fading is cancelled, because the sprite is used again.
struct Faded {
    Ref<AnimatedSprite> sprite;
    float alpha;
    ~Faded() {
        if (sprite) sprite->Alpha(alpha);
    }
};
/// Shows the first frame. A picture that has been used before still shows its last one.
void ShowFromTheStart(AnimatedSprite& picture) {
    if (!picture.Collection() || picture.Collection()->Clips().empty()) return;
    if (picture.playAtStart && picture.HasClip(picture.clip)) return void(picture.Start(Appear(&picture)));
    picture.ShowFrame(picture.clip.empty() ? picture.Collection()->Clips().front().name : picture.clip, 0);
}
}  // namespace

// ---- beginning

void AreaSpell::OnEnabled() {
    for (AnimatedSprite* picture : object->AllBelow<AnimatedSprite>(Inactive::Include)) ShowFromTheStart(*picture);
    PlayClip(initAnimationName, initAnimationSpriteLayer);
    if (initParticleSystem) initParticleSystem->Play();
    MainController::PlayAudio_SoundEffect(initSound);
}

void AreaSpell::PlayClip(std::string& clip, int spriteLayer) {
    if (!spellSprite || clip.empty()) return;
    if (!spellSprite->Play(clip)) return clip.clear();
    if (spriteLayer != LEAVE_LAYER) spellSprite->SortingOrder(spriteLayer);
}

// ---- activation

Sequence AreaSpell::BaseActivate(CastSpellInfo info) {
    Sides::TurnPicture(object, info);
    if (delayInSeconds > 0) co_await Seconds(delayInSeconds);
    PlayClip(activateAnimationName, activateAnimationSpriteLayer);
    if (activateParticleSystem) activateParticleSystem->Play();
    MainController::PlayAudio_SoundEffect(activateSound);
    if (CameraShake* camera = cameraShakeWhenActivated ? CameraShake::Instance() : nullptr)
        Start(camera->ShakeTheCamera(shakeIntensity, shakeDuration, ONE_SHAKE));

    info.currentSpell = this;
    for (int pulse = 0; pulseCount == ENDLESS || pulse < pulseCount; ++pulse) {
        Pulse(info);
        co_await Seconds(pulseInterval);
    }
    AreaSpellEndEventHandler(this);
    if (delayDestroySeconds > 0) co_await Seconds(delayDestroySeconds);
    MainController::PlayAudio_SoundEffect(endSound);
    DestroySpell();
}

void AreaSpell::Pulse(const CastSpellInfo& info) {
    const std::uint32_t side = info.respondingLayer.Has(Sides::Player())  ? Sides::Player()
                               : info.respondingLayer.Has(Sides::Enemy()) ? Sides::Enemy()
                                                                          : 0;
    if (!side) return;
    if (!targetNeeded) return DoCastSpellEffectWithoutTarget(info);
    OnSpellActivated(this);
    DoCastSpellEffectTo(side, info.spellEffectPrefab, info);
    if (info.alterSpellEffectPrefab)
        DoCastSpellEffectTo(ZemHelper::ReverseLayer(side), info.alterSpellEffectPrefab, info);
}

void AreaSpell::DoCastSpellEffectTo(std::uint32_t side, const Ref<BaseSpellEffect>& effectPrefab,
                                    const CastSpellInfo& info) {
    CastSpellInfo mine = info;
    mine.respondingLayer = side;
    if (side == Sides::Enemy()) mine.syncAnimation = auraAnimator;
    for (Object* target : Sides::GetTargets(side, object->Position(), info.areaOfEffect))
        Affect(target, effectPrefab, mine);
}

void AreaSpell::DoCastSpellEffectWithoutTarget(const CastSpellInfo& info) {
    if (!info.spellEffectPrefab) return;
    const vec3 place = object->Position();
    auto* effect = Pool::Take(info.spellEffectPrefab->object, &place)->Get<BaseSpellEffect>();
    CastSpellInfo mine = info;
    mine.target = nullptr;
    mine.spellTargetLocation = place;
    effect->Start(effect->Activate(mine));
}

// ---- end

void AreaSpell::DestroySpell() {
    if (std::exchange(isEnding, true)) return;
    StopAll();
    Start(PlayEnd());
}

Sequence AreaSpell::PlayEnd() {
    if (spellSprite && !endAnimationName.empty()) {
        co_await spellSprite->PlayToEnd(endAnimationName);
    } else if (spellSprite && fadeOutSprite) {
        const Faded faded{spellSprite, spellSprite->Alpha()};
        Tween::Value(this, faded.alpha, 0, FADE_OUT, [this](float now) { spellSprite->Alpha(now); });
        co_await Seconds(FADE_OUT);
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
    static Registry<TrapSpell> active;
    return active;
}

void TrapSpell::OnEnabled() {
    AreaSpell::OnEnabled();
    ActiveTrapSpells().Add(this);
    CallLater([this] { DestroySpell(); }, expireTime);
}

void TrapSpell::OnDisabled() { ActiveTrapSpells().Remove(this); }

Sequence TrapSpell::Activate(CastSpellInfo info) {
    const std::uint32_t side = info.respondingLayer.Has(Sides::Player()) ? Sides::Player() : Sides::Enemy();
    co_await Seconds(timeToInit);
    do co_await Seconds(scanInterval);
    while (Sides::GetTargets(side, object->Position(), triggerRadius).empty());
    co_await BaseActivate(info);
}
