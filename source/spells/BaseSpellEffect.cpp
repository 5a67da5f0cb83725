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

/// Adds a copy of the effect to the target and ends the effects that it replaces. The caller must start the copy.
BaseSpellEffect* BaseSpellEffect::InstantiateAndInit(const BaseSpellEffect* effectPrefab, Object* target) {
    if (!target || !effectPrefab) return nullptr;
    const bool alreadyHasEffect =
        std::ranges::any_of(target->AllBelow<BaseSpellEffect>(), [effectPrefab](const auto* existing) {
            return existing->object->name == effectPrefab->object->name && !existing->isFading;
        });
    ZemHelper::RemoveDuplicateSkill(effectPrefab, target);
    BaseSpellEffect* effect = Pool::Take(effectPrefab->object)->Get<BaseSpellEffect>();
    effect->InitSpellEffect(target);
    effect->skipsStartClips = alreadyHasEffect && effect->delay <= 0;
    return effect;
}

void BaseSpellEffect::InitSpellEffect(Object* target) {
    object->Parent(target, Transform::KeepLocal);
    object->LocalPosition(vec3(0));
}

/// Resets an effect from the pool: its sprites are hidden and have their original colours and scales again.
void BaseSpellEffect::OnCreated() {
    if (graphics.empty())
        for (AnimatedSprite* sprite : object->AllBelow<AnimatedSprite>(Inactive::Include)) {
            const bool belongsToBuff = sprite->object->Get<MagicPropertySprite>() != nullptr;
            graphics.push_back({sprite, sprite->Color(), sprite->Scale(), belongsToBuff});
        }
    for (const Graphic& graphic : graphics) {
        graphic.sprite->Color(graphic.color);
        graphic.sprite->Scale(graphic.scale);
        graphic.sprite->Visible(false);
        graphic.sprite->Stop();
    }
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

/// Starts the effect on its target. Splash effects also reach the characters around the target, and effects with a
/// ChainSpellBook jump to the next target.
Sequence BaseSpellEffect::Activate(::CastSpellInfo info) {
    _castSpellInfo = info;
    AttachGraphicsToTarget();
    if (delay > 0 && info.spellType != SpellType::SplashRipple) co_await Seconds(delay);
    if (info.spellType == SpellType::Splash && _castSpellInfo.target) Splash();
    Start(DoMagic());

    ChainSpellBook* chainBook = object->Get<ChainSpellBook>();
    if (!chainBook) co_return;
    ::CastSpellInfo chainInfo;
    chainInfo.target = info.target;
    chainInfo.respondingLayer = info.respondingLayer;
    chainBook->Start(chainBook->Activate(chainInfo, nullptr));
}

/// Shows the first graphics, and sorts the sprites of the effect among those of the target.
void BaseSpellEffect::AttachGraphicsToTarget() {
    Object* target = _castSpellInfo.target;
    InstantiateSpellGraphic(initSpellGraphicInfo);
    InstantiateSpellGraphic(initParticleSystemInfo);
    targetSorting = target ? target->Get<SortingOrderController>() : nullptr;
    for (const Graphic& graphic : graphics) {
        if (_castSpellInfo.spellType == SpellType::SplashRipple)
            graphic.sprite->Scale(graphic.scale * SPLASH_RIPPLE_SIZE_RATIO);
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
        if (!magicFragments[i]->parallel) co_await run;
        runs.push_back(run);
    }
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
    Tween::Value(this, 1, 0, fadeOutTime, [this](float alpha) {
        for (const Graphic& graphic : graphics) graphic.sprite->Alpha(alpha);
    });
    CallLater([this] { Pool::Return(object); }, fadeOutTime);
}

/// Ends this effect because another one replaces it. It fades out, unless the new effect looks the same: then it is
/// removed at once, and the player sees no change.
void BaseSpellEffect::EndForReplacement(const BaseSpellEffect& replacement) {
    const bool isSameEffect =
        object->name == replacement.object->name && std::ranges::none_of(graphics, &Graphic::isShownByBuff);
    const auto isVisible = [](const Graphic& graphic) { return graphic.sprite->Visible(); };
    if (isSameEffect || std::ranges::none_of(graphics, isVisible)) return Pool::Return(object);
    StopAll();
    for (const Ref<MagicFragment>& fragment : magicFragments)
        if (fragment) fragment->Enabled(false);
    DestroySpellEffect();
}

// ---- graphics

/// Shows the sprites of the effect, except those that belong to a buff.
void BaseSpellEffect::PlayGraphics() {
    const auto* target = _castSpellInfo.target ? _castSpellInfo.target->Get<Character>() : nullptr;
    if (target && target->Sprite() && !Helper::IsActive(target->Sprite())) return;  // still hidden in an ambush
    const AnimatedSprite* leadSprite = _castSpellInfo.syncAnimation;
    for (const Graphic& graphic : graphics) {
        if (graphic.isShownByBuff) continue;
        graphic.sprite->Visible(true);
        if (leadSprite && leadSprite->CurrentClip() &&
            graphic.sprite->PlayFromTime(leadSprite->CurrentClip()->name, leadSprite->ClipTime()))
            continue;
        if (skipsStartClips)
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
    if (auto* sprite = graphic->Get<BaseSpellSprite>()) sprite->Init(target->Get<SortingOrderController>());
}

// ---- splash

/// Applies the effect to the characters around the target. Those of the other side can receive another effect, in an
/// area of its own.
void BaseSpellEffect::Splash() {
    const vec3 centre = _castSpellInfo.target->Position();
    CastSplashSpell(Sides::GetTargets(_castSpellInfo.respondingLayer, centre, _castSpellInfo.areaOfEffect),
                    _castSpellInfo.spellEffectPrefab, _castSpellInfo);
    if (!_castSpellInfo.alterSpellEffectPrefab) return;
    ::CastSpellInfo otherSideInfo = _castSpellInfo;
    otherSideInfo.respondingLayer = ZemHelper::ReverseLayer(otherSideInfo.respondingLayer);
    CastSplashSpell(Sides::GetTargets(otherSideInfo.respondingLayer, centre + otherSideInfo.spellOffset,
                                      otherSideInfo.alterAreaOfArea),
                    otherSideInfo.alterSpellEffectPrefab, otherSideInfo);
}

/// Applies the effect to all of these characters except the main target of the splash.
void BaseSpellEffect::CastSplashSpell(const std::vector<Object*>& targets, const Ref<BaseSpellEffect>& effectPrefab,
                                      const ::CastSpellInfo& info) {
    for (Object* target : targets) {
        if (target == _castSpellInfo.target) continue;
        BaseSpellEffect* ripple = InstantiateAndInit(effectPrefab, target);
        if (!ripple) return;
        ::CastSpellInfo rippleInfo = info;
        rippleInfo.target = target;
        rippleInfo.spellType = SpellType::SplashRipple;
        ripple->Start(ripple->Activate(rippleInfo));
    }
}
