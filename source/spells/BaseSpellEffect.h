#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"
#include "records/ClassAndSkill.h"
#include "spells/SpellGraphicInfo.h"

class MagicFragment;
class SortingOrderController;

/// What an ability does to somebody: pictures, sounds, and fragments that act one after the other. It hangs below its
/// target. When all fragments are done it fades and goes; one that takes its place sends it away at once.
class BaseSpellEffect : public CachedTransformObject {
public:
    static constexpr float SPLASH_RIPPLE_SIZE_RATIO = 0.75f;

    std::vector<Ref<MagicFragment>> magicFragments;  // in their order
    float delay = 0;                                 // between the first pictures and the fragments
    SpellGraphicInfo initParticleSystemInfo, initSpellGraphicInfo;
    SpellGraphicInfo endSpellGraphicInfo, endParticleSystemInfo;
    std::string initEffectSound, endEffectSound;
    float fadeOutTime = 0.4f;
    UnitSkill unitSkill{};  // effects of skills of one group replace each other

    /// Hangs a copy of an effect below somebody, in the place of those that may not stay beside it. `Start` its
    /// `Activate` then. None if there is nothing to copy, or nobody there.
    static BaseSpellEffect* InstantiateAndInit(const BaseSpellEffect* effectPrefab, Object* target);

    /// Ends when the fragments have begun to act.
    Sequence Activate(CastSpellInfo info);
    /// The same, when a projectile has arrived.
    void ProjectileDoneTweening(const CastSpellInfo& info) { Start(Activate(info)); }
    /// Lets it fade, and ends it.
    void DestroySpellEffect();

    /// A fragment may exchange the target for the rest of the cast.
    ::CastSpellInfo& CastSpellInfo() { return _castSpellInfo; }
    Event<BaseSpellEffect*, const ::CastSpellInfo&> OnSpellEffectActivated;  // the fragments are about to act
    Event<BaseSpellEffect*> OnSpellEffectEnded;                              // they are done

    void OnCreated() override;
    void OnDisabled() override;

    DESCRIBE(BaseSpellEffect, (CachedTransformObject), magicFragments, delay, initParticleSystemInfo,
             initSpellGraphicInfo, endSpellGraphicInfo, endParticleSystemInfo, initEffectSound, endEffectSound,
             fadeOutTime, unitSkill, DestroySpellEffect)

private:
    /// One of its own pictures, and how it looked at first.
    struct Graphic {
        Ref<AnimatedSprite> sprite;
        Color color;
        vec3 scale;
        bool isOfBuff;  // shown by a buff, while that holds
    };
    void InitSpellEffect(Object* target);
    void JoinTarget();
    void PlayGraphics();
    Sequence DoMagic();
    Sequence Perform(Ref<MagicFragment> fragment);
    void Splash();
    void CastSplashSpell(const std::vector<Object*>& targets, const Ref<BaseSpellEffect>& effectPrefab,
                         const ::CastSpellInfo& info);
    void InstantiateSpellGraphic(const SpellGraphicInfo& info);
    void NullifyEventHandlers();

    std::vector<Graphic> graphics;
    ::CastSpellInfo _castSpellInfo;
    Ref<SortingOrderController> sorting;  // of the target
    bool isRenewed = false;               // its target had it already, so its pictures go on and do not grow once more
    bool isFading = false;
};
