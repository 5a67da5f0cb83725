#include "spells/BaseSpellEffect.h"

#include "battlefield/BattleQueries.h"
#include "battlefield/Character.h"
#include "battlefield/SortingOrderController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "spells/ChainSpellBook.h"
#include "spells/MagicFragment.h"
#include "spells/Sides.h"
#include "spells/SpellGraphics.h"

DESCRIBED_BEHAVIOUR(BaseSpellEffect);

/// Adds a copy of the effect to the target, and ends the effects that the copy replaces. The copy does nothing until
/// its `Activate` is started.
BaseSpellEffect* BaseSpellEffect::InstantiateAndInit(const BaseSpellEffect* effectPrefab, Object* target) {
    if (!target || !effectPrefab) return nullptr;
    const bool alreadyHasEffect =
        std::ranges::any_of(target->AllBelow<BaseSpellEffect>(), [effectPrefab](const auto* existing) {
            return existing->object->name == effectPrefab->object->name && !existing->isFading;
        });
    ZemHelper::RemoveDuplicateSkill(effectPrefab, target);  // ends the effects that the new one replaces
    BaseSpellEffect* effect = Pool::Take(effectPrefab->object)->Get<BaseSpellEffect>();
    effect->InitSpellEffect(target);
    const bool beginsAtOnce = effect->delay <= 0;
    effect->skipsStartClips = alreadyHasEffect && beginsAtOnce;  // so that the old effect seems to continue
    return effect;
}

void BaseSpellEffect::InitSpellEffect(Object* target) {
    object->Parent(target, Transform::KeepLocal);
    object->LocalPosition(vec3(0));
}

/// Called each time the effect is taken from the pool. Undoes what its last use has changed, and hides its sprites.
void BaseSpellEffect::OnCreated() {
    if (graphics.empty())  // on the first use: stores what the sprites look like
        for (AnimatedSprite* sprite : object->AllBelow<AnimatedSprite>(Inactive::Include)) {
            // A MagicPropertySprite marks a sprite that is only visible while a buff lasts.
            const bool belongsToBuff = sprite->object->Get<MagicPropertySprite>() != nullptr;
            graphics.push_back({sprite, sprite->Color(), sprite->Scale(), belongsToBuff});
        }
    for (const Graphic& graphic : graphics) {
        graphic.sprite->Color(graphic.color);
        graphic.sprite->Scale(graphic.scale);
        graphic.sprite->Visible(false);
        graphic.sprite->Stop();
    }
    // The fragments are the parts of the effect, such as damage. EndForReplacement may have disabled them.
    for (const Ref<MagicFragment>& fragment : magicFragments)
        if (fragment) fragment->Enabled(true);
    _castSpellInfo = {};
    skipsStartClips = isFading = false;
}

void BaseSpellEffect::OnDisabled() {
    if (targetSorting)
        for (const Graphic& graphic : graphics) targetSorting->RemoveSprite(graphic.sprite);
    targetSorting = nullptr;
    NullifyEventHandlers();
}

void BaseSpellEffect::NullifyEventHandlers() {
    OnSpellEffectActivated.Clear();
    OnSpellEffectEnded.Clear();
    for (const Ref<MagicFragment>& fragment : magicFragments)
        if (fragment) fragment->MagicDoneHandler.Clear();
}

// ---- life cycle

/// Starts the effect on its target, after `delay` seconds. Two kinds of effects also reach other characters:
/// - A splash starts further effects on the characters around the target. These have the type SplashRipple, and start
///   without a delay of their own.
/// - An effect with a `ChainSpellBook` jumps from the target to the next character.
Sequence BaseSpellEffect::Activate(::CastSpellInfo info) {
    _castSpellInfo = info;
    AttachGraphicsToTarget();
    if (delay > 0 && info.spellType != SpellType::SplashRipple) co_await Seconds(delay);
    if (info.spellType == SpellType::Splash && _castSpellInfo.target) Splash();
    Start(DoMagic());  // runs the parts of the effect, such as damage

    ChainSpellBook* chainBook = object->Get<ChainSpellBook>();
    if (!chainBook) co_return;
    ::CastSpellInfo chainInfo;  // without a caster, so that the chain starts at the target
    chainInfo.target = info.target;
    chainInfo.respondingLayer = info.respondingLayer;
    chainBook->Start(chainBook->Activate(chainInfo, nullptr));
}

/// Shows the first graphics at the target, and makes sure that the effect and the target are drawn in the right order.
void BaseSpellEffect::AttachGraphicsToTarget() {
    Object* target = _castSpellInfo.target;
    InstantiateSpellGraphic(initSpellGraphicInfo);
    InstantiateSpellGraphic(initParticleSystemInfo);
    targetSorting = target ? target->Get<SortingOrderController>() : nullptr;
    const bool isBesideMainTarget = _castSpellInfo.spellType == SpellType::SplashRipple;  // hit by a splash
    for (const Graphic& graphic : graphics) {
        if (isBesideMainTarget) graphic.sprite->Scale(graphic.scale * SPLASH_RIPPLE_SIZE_RATIO);
        if (targetSorting) targetSorting->AddSprite(graphic.sprite);
    }
}

/// Runs all fragments of the effect, such as damage and buffs, and then ends the effect.
Sequence BaseSpellEffect::DoMagic() {
    PlayGraphics();
    MainController::PlayAudio_SoundEffect(initEffectSound);
    OnSpellEffectActivated(this, _castSpellInfo);

    std::vector<SequenceHandle> runs;
    for (std::size_t i = 0; i < magicFragments.size(); ++i) {
        if (!magicFragments[i]) continue;
        const SequenceHandle run = Start(RunFragment(magicFragments[i]));
        if (!magicFragments[i]->parallel) co_await run;  // the next fragment starts when this one is done
        runs.push_back(run);
    }
    // Waits for the parallel fragments. The others are done already.
    for (const SequenceHandle& run : runs) co_await run;
    if (magicFragments.empty()) co_return;  // without fragments, the effect stays until DestroySpellEffect is called

    InstantiateSpellGraphic(endSpellGraphicInfo);
    InstantiateSpellGraphic(endParticleSystemInfo);
    MainController::PlayAudio_SoundEffect(endEffectSound);
    OnSpellEffectEnded(this);
    DestroySpellEffect();
}

Sequence BaseSpellEffect::RunFragment(Ref<MagicFragment> fragment) {
    co_await fragment->Activate(_castSpellInfo);
    if (fragment) fragment->MagicDoneHandler(fragment);
}

void BaseSpellEffect::DestroySpellEffect() {
    if (std::exchange(isFading, true)) return;
    Tween::Value(this, /*from=*/1, /*to=*/0, fadeOutTime, [this](float alpha) {
        for (const Graphic& graphic : graphics) graphic.sprite->Alpha(alpha);
    });
    CallLater([this] { Pool::Return(object); }, fadeOutTime);
}

/// Ends this effect because another one replaces it. The effect vanishes at once if the player does not notice that.
/// Otherwise, its sprites fade out.
void BaseSpellEffect::EndForReplacement(const BaseSpellEffect& replacement) {
    // The player notices nothing if the same effect simply starts again. Effects with a buff are different: the sprites
    // of a buff first play a start clip.
    const bool isSameEffect = object->name == replacement.object->name;
    const bool looksTheSame = isSameEffect && std::ranges::none_of(graphics, &Graphic::isShownByBuff);
    // The player also notices nothing if no sprite is visible now.
    const auto isVisible = [](const Graphic& graphic) { return graphic.sprite->Visible(); };
    if (looksTheSame || std::ranges::none_of(graphics, isVisible)) return Pool::Return(object);

    // The sprites fade out. The other parts of the effect, such as damage, stop at once.
    StopAll();
    for (const Ref<MagicFragment>& fragment : magicFragments)
        if (fragment) fragment->Enabled(false);
    DestroySpellEffect();
}

// ---- graphics

/// Shows the sprites of the effect, except those that a buff shows.
void BaseSpellEffect::PlayGraphics() {
    const auto* target = _castSpellInfo.target ? _castSpellInfo.target->Get<Character>() : nullptr;
    if (target && target->Sprite() && !Helper::IsActive(target->Sprite())) return;  // still hidden in an ambush

    const AnimatedSprite* auraSprite = _castSpellInfo.syncAnimation;
    for (const Graphic& graphic : graphics) {
        if (graphic.isShownByBuff) continue;
        graphic.sprite->Visible(true);

        // If the spell has an aura, play the same clip as the aura, from the same moment.
        const Clip* auraClip = auraSprite ? auraSprite->CurrentClip() : nullptr;
        const bool playsAuraClip = auraClip && graphic.sprite->PlayFromTime(auraClip->name, auraSprite->ClipTime());
        if (playsAuraClip) continue;

        if (skipsStartClips)  // the effect is only renewed
            graphic.sprite->PlayDefault();
        else
            graphic.sprite->Start(PlayStartThenDefault(graphic.sprite));
    }
}

/// Shows an additional graphic at the target.
void BaseSpellEffect::InstantiateSpellGraphic(const SpellGraphicInfo& info) {
    Object* target = _castSpellInfo.target;
    if (!target || !info.spellGraphic) return;
    const vec3 position = target->Position() + info.offset;
    Object* graphic = Pool::Take(info.spellGraphic, &position);
    Sides::FaceCastDirection(graphic, _castSpellInfo);
    // `Init` draws the graphic together with the target, and removes it after its duration.
    if (auto* sprite = graphic->Get<BaseSpellSprite>()) sprite->Init(target->Get<SortingOrderController>());
}

// ---- splash

/// Applies the effect to the characters around the target. Characters of the other side can receive another effect, in
/// an area of its own.
void BaseSpellEffect::Splash() {
    const vec3 centre = _castSpellInfo.target->Position();
    CastSplashSpell(Sides::GetTargets(_castSpellInfo.respondingLayer, centre, _castSpellInfo.areaOfEffect),
                    _castSpellInfo.spellEffectPrefab, _castSpellInfo);

    if (!_castSpellInfo.alterSpellEffectPrefab) return;  // no effect on the other side
    ::CastSpellInfo otherSideInfo = _castSpellInfo;
    otherSideInfo.respondingLayer = ZemHelper::ReverseLayer(otherSideInfo.respondingLayer);
    // spellOffset is 0, except for a boss who only hits the characters in front of him.
    const vec3 otherSideCentre = centre + otherSideInfo.spellOffset;
    CastSplashSpell(Sides::GetTargets(otherSideInfo.respondingLayer, otherSideCentre, otherSideInfo.alterAreaOfArea),
                    otherSideInfo.alterSpellEffectPrefab, otherSideInfo);
}

/// Applies the effect to each of these characters, except the main target of the splash.
void BaseSpellEffect::CastSplashSpell(const std::vector<Object*>& targets, const Ref<BaseSpellEffect>& effectPrefab,
                                      const ::CastSpellInfo& info) {
    for (Object* target : targets) {
        if (target == _castSpellInfo.target) continue;
        BaseSpellEffect* neighbourEffect = InstantiateAndInit(effectPrefab, target);
        if (!neighbourEffect) return;  // effectPrefab is null, so no character receives an effect
        ::CastSpellInfo neighbourInfo = info;
        neighbourInfo.target = target;
        neighbourInfo.spellType = SpellType::SplashRipple;  // so that the splash does not spread further
        neighbourEffect->Start(neighbourEffect->Activate(neighbourInfo));
    }
}
