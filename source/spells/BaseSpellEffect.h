#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"
#include "records/ClassAndSkill.h"
#include "spells/SpellGraphicInfo.h"

class MagicFragment;
class SortingOrderController;

/// The effect of an ability on one target: pictures, sounds, and fragments, such as damage or a buff. The effect is a
/// child of the target's object. When all fragments are done, the effect fades out and returns to its pool. It ends
/// earlier if another effect replaces it.
class BaseSpellEffect : public CachedTransformObject {
public:
    static constexpr float SPLASH_RIPPLE_SIZE_RATIO = 0.75f;

    std::vector<Ref<MagicFragment>> magicFragments;  // the parts of the effect, in the order in which they start
    float delay = 0;                                 // seconds before the fragments start
    SpellGraphicInfo initParticleSystemInfo, initSpellGraphicInfo;
    SpellGraphicInfo endSpellGraphicInfo, endParticleSystemInfo;
    std::string initEffectSound, endEffectSound;
    float fadeOutTime = 0.4f;
    /// The skill that causes the effect. SpellsIdManager decides by this skill which older effects on the target are
    /// replaced.
    UnitSkill unitSkill{};

    /// Adds a copy of the effect to the target, and removes the effects that the copy replaces. The copy does nothing
    /// until its `Activate` is started. Returns null if `effectPrefab` or the target is null.
    static BaseSpellEffect* InstantiateAndInit(const BaseSpellEffect* effectPrefab, Object* target);

    /// Starts the effect. The sequence ends when the fragments have started, not when they are done.
    Sequence Activate(CastSpellInfo info);
    /// Starts the effect. Called when the projectile that carries the effect has reached its target.
    void ProjectileDoneTweening(const CastSpellInfo& info) { Start(Activate(info)); }
    /// Fades the effect out and returns it to the pool.
    void DestroySpellEffect();
    /// Ends this effect because another one replaces it. Its sprites fade out, unless the replacement shows the same
    /// sprites.
    void EndForReplacement(const BaseSpellEffect& replacement);

    /// Returns the data of the cast that caused this effect. A fragment, which is a part of the effect, can change the
    /// target in this data. The cast then goes on with the new target.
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
        bool isShownByBuff;  // if true, the sprite is only visible while a StatBuff of the effect lasts
    };
    void InitSpellEffect(Object* target);
    /// Shows the effect's first graphics at the target. Makes sure that the sprites of the effect and of the target are
    /// drawn in the right order.
    void AttachGraphicsToTarget();
    void PlayGraphics();
    /// Runs all fragments of the effect, and then ends the effect.
    Sequence DoMagic();
    Sequence RunFragment(Ref<MagicFragment> fragment);
    /// Applies the spell's effects to the characters around the target.
    void Splash();
    /// Applies `effectPrefab` to each of `targets`, except the character that the spell has hit directly.
    void CastSplashSpell(const std::vector<Object*>& targets, const Ref<BaseSpellEffect>& effectPrefab,
                         const ::CastSpellInfo& info);
    void InstantiateSpellGraphic(const SpellGraphicInfo& info);
    void NullifyEventHandlers();

    std::vector<Graphic> graphics;
    ::CastSpellInfo _castSpellInfo;
    Ref<SortingOrderController> targetSorting;  // sets the drawing order of the target's sprites and of this effect's
    bool skipsStartClips = false;               // true if the target had this effect already: no start clips then
    bool isFading = false;
};
