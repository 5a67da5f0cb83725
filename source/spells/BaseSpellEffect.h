#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"
#include "records/ClassAndSkill.h"
#include "spells/SpellGraphicInfo.h"

class MagicFragment;
class SortingOrderController;

/// The effect of an ability on one target: pictures, sounds, and fragments that change the target. It is a child of the
/// target's object. When all fragments are done, it fades out and returns to the pool. An effect that replaces it ends
/// it at once.
class BaseSpellEffect : public CachedTransformObject {
public:
    static constexpr float SPLASH_RIPPLE_SIZE_RATIO = 0.75f;

    std::vector<Ref<MagicFragment>> magicFragments;  // in the order in which they start
    float delay = 0;                                 // seconds between the first graphics and the fragments
    SpellGraphicInfo initParticleSystemInfo, initSpellGraphicInfo;
    SpellGraphicInfo endSpellGraphicInfo, endParticleSystemInfo;
    std::string initEffectSound, endEffectSound;
    float fadeOutTime = 0.4f;
    /// The skill that causes the effect. It decides which other effects this one replaces (see SpellsIdManager).
    UnitSkill unitSkill{};

    /// Adds a copy of the effect to the target and removes the effects that it replaces. The caller must then start
    /// `Activate`. Returns null if the template or the target is null.
    static BaseSpellEffect* InstantiateAndInit(const BaseSpellEffect* effectPrefab, Object* target);

    /// Applies the effect. The sequence ends when the fragments have started, not when they are done.
    Sequence Activate(CastSpellInfo info);
    /// Applies the effect when a projectile has arrived.
    void ProjectileDoneTweening(const CastSpellInfo& info) { Start(Activate(info)); }
    /// Fades the effect out and returns it to the pool.
    void DestroySpellEffect();
    /// Ends this effect because another one replaces it. Its sprites fade out, unless the replacement shows the same
    /// sprites.
    void EndForReplacement(const BaseSpellEffect& replacement);

    /// The record of the cast. A fragment can change the target here for the rest of the cast.
    ::CastSpellInfo& CastSpellInfo() { return _castSpellInfo; }
    Event<BaseSpellEffect*, const ::CastSpellInfo&> OnSpellEffectActivated;  // fires just before the fragments start
    Event<BaseSpellEffect*> OnSpellEffectEnded;                              // fires when the fragments are done

    void OnCreated() override;
    void OnDisabled() override;

    DESCRIBE(BaseSpellEffect, (CachedTransformObject), magicFragments, delay, initParticleSystemInfo,
             initSpellGraphicInfo, endSpellGraphicInfo, endParticleSystemInfo, initEffectSound, endEffectSound,
             fadeOutTime, unitSkill, DestroySpellEffect)

private:
    /// A sprite of the effect with its original colour and scale.
    struct Graphic {
        Ref<AnimatedSprite> sprite;
        Color color;
        vec3 scale;
        bool isShownByBuff;  // a StatBuff shows and hides the sprite
    };
    void InitSpellEffect(Object* target);
    /// Shows the first graphics, and sorts the sprites of the effect among those of the target.
    void AttachGraphicsToTarget();
    void PlayGraphics();
    /// Runs all fragments and then ends the effect.
    Sequence DoMagic();
    Sequence RunFragment(Ref<MagicFragment> fragment);
    /// Applies the spell's effects to the characters around the target.
    void Splash();
    void CastSplashSpell(const std::vector<Object*>& targets, const Ref<BaseSpellEffect>& effectPrefab,
                         const ::CastSpellInfo& info);
    void InstantiateSpellGraphic(const SpellGraphicInfo& info);
    void NullifyEventHandlers();

    std::vector<Graphic> graphics;
    ::CastSpellInfo _castSpellInfo;
    Ref<SortingOrderController> targetSorting;  // sorts the target's sprites, and those of this effect among them
    bool skipsStartClips = false;               // set if the target already had this effect
    bool isFading = false;
};
