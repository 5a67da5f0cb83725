/*
 * Runs the sprites that spells show on characters. A timed sprite joins the character's sorting
 * controller if it gets one, starts its fade and growth, and returns to the pool after its
 * duration; disabling it ends the registration. An effect's sprite instead waits until the parent
 * effect is activated, then follows the target's health bar frame by frame. The clip sequences are
 * separate helpers that act on how their clip ended.
 */
#include "spells/SpellGraphics.h"

#include "battlefield/SliderController.h"
#include "battlefield/SortingOrderController.h"
#include "battlefield/UnitInterfaces.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "spells/BaseSpellEffect.h"

DESCRIBED_BEHAVIOUR(BaseSpellSprite);
DESCRIBED_BEHAVIOUR(MagicPropertySprite);
DESCRIBED_BEHAVIOUR(SpellEffectSprite);

// ---- BaseSpellSprite

AnimatedSprite* BaseSpellSprite::Sprite() const { return object->GetBelow<AnimatedSprite>(Inactive::Include); }

void BaseSpellSprite::OnEnabled() {
    Sprite()->PlayDefault();
    if (startOnAwake) ApplySpriteChange();
}

void BaseSpellSprite::Init(SortingOrderController* sortingController) {
    controller = sortingController;
    if (sortingController) sortingController->AddSprite(Sprite());
    ApplySpriteChange();
    CallLater([this] { Pool::Return(object); }, duration);
}

/// Starts to fade the sprite and to change its size, if its settings say so.
void BaseSpellSprite::ApplySpriteChange() {
    TweenOptions options;
    options.ease = tweenType;
    if (alphaFrom != alphaTo)
        Tween::Value(
            this, alphaFrom, alphaTo, tweenDurationInSeconds, [this](float alpha) { Sprite()->Alpha(alpha); }, options);
    const bool changesSize = IsSet(scaleTo - scaleFrom);  // the two sizes differ
    // With the default sizes, both 0, no tween runs; one would set the scale to 0 and make the
    // sprite vanish.
    if (changesSize)
        Tween::Value(
            this, scaleFrom, scaleTo, tweenDurationInSeconds, [this](vec3 scale) { Sprite()->Scale(scale); }, options);
}

void BaseSpellSprite::OnDisabled() {
    Sprite()->Alpha(alphaFrom);
    if (controller) controller->RemoveSprite(Sprite());
    controller = nullptr;
}

// ---- clips of effects. If another clip has replaced theirs, these sequences do nothing more.

Sequence PlayStartThenDefault(Ref<AnimatedSprite> sprite) {
    const ClipMoment clipEnd = co_await sprite->PlayToEnd("Start");
    if (clipEnd != ClipMoment::Exchanged) sprite->PlayDefault();
}

Sequence PlayEndThenHide(Ref<AnimatedSprite> sprite) {
    const ClipMoment clipEnd = co_await sprite->PlayToEnd("End");
    if (clipEnd != ClipMoment::Exchanged) sprite->Visible(false);
}

Drawable* MagicPropertySprite::CachedRenderer() {
    // An empty optional means "not looked up yet". A stored null counts as a result, so a missing
    // Drawable is searched for only once.
    if (!cachedRenderer) cachedRenderer = object->Get<Drawable>();
    return *cachedRenderer;
}

void SpellEffectSprite::OnEnabled() {
    auto* effect = object->Parent() ? object->Parent()->Get<BaseSpellEffect>() : nullptr;
    if (effect) effect->OnSpellEffectActivated.Add(this, &SpellEffectSprite::OnSpellEffectActivated);
}

void SpellEffectSprite::OnSpellEffectActivated(BaseSpellEffect*, const CastSpellInfo& info) {
    auto* unit = info.target ? info.target->Get<IUnitWithHealth>() : nullptr;
    // Ends the loop of an earlier activation, or two loops would move the sprite to different
    // bars.
    Stop(&SpellEffectSprite::RepositionSprite);
    if (unit && unit->GetHpBar()) Start(RepositionSprite(unit->GetHpBar()));
}

Sequence SpellEffectSprite::RepositionSprite(Ref<SliderController> hpBar) {
    for (; hpBar; co_await NextFrame()) {
        object->Position(hpBar->object->Position());
        // The offset is added in the parent's space. It doesn't pile up, because the line before
        // resets the position each frame.
        object->LocalPosition(object->LocalPosition() + offSet);
    }
}
