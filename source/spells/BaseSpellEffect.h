#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"
#include "records/ClassAndSkill.h"
#include "spells/SpellGraphicInfo.h"

class MagicFragment;
class SortingOrderController;

/// What a spell does to one target. The effect shows sprites, plays sounds, and runs fragments, which each do one
/// thing, such as damage or a buff. The effect ends when all fragments are done, or earlier, for example when another
/// effect replaces it.
class BaseSpellEffect : public CachedTransformObject {
public:
    static constexpr float SPLASH_RIPPLE_SIZE_RATIO = 0.75f;

    std::vector<Ref<MagicFragment>> magicFragments;  // the parts of the effect, in the order in which they start
    float delay = 0;  // seconds before the effect begins to work, for example to do damage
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

    /// Starts the effect. The sequence ends as soon as the effect begins to work on the target, and does not wait until
    /// the effect is over.
    Sequence Activate(CastSpellInfo info);
    /// Starts the effect. Called when the projectile that carries the effect has reached its target.
    void ProjectileDoneTweening(const CastSpellInfo& info) { Start(Activate(info)); }
    /// Fades the effect out and returns it to the pool.
    void DestroySpellEffect();
    /// Ends this effect because another one replaces it. Its sprites fade out, unless the replacement shows the same
    /// sprites.
    void EndForReplacement(const BaseSpellEffect& replacement);

    /// Returns the data of the cast, such as the caster and the target. The target can change during the effect, for
    /// example when the effect teleports the caster to another character.
    ::CastSpellInfo& CastSpellInfo() { return _castSpellInfo; }
    /// Fires just before the effect begins to work on the target, for example to do damage.
    Event<BaseSpellEffect*, const ::CastSpellInfo&> OnSpellEffectActivated;
    /// Fires when the effect has done all its work, just before it fades out. Does not fire if the effect is removed
    /// earlier.
    Event<BaseSpellEffect*> OnSpellEffectEnded;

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
        bool isShownByBuff;  // if true, the sprite is only visible while the target has a buff from this effect
    };
    void InitSpellEffect(Object* target);
    /// Shows `initSpellGraphicInfo` and `initParticleSystemInfo` at the target. Makes sure that the sprites of the
    /// effect and of the target are drawn in the right order.
    void AttachGraphicsToTarget();
    void PlayGraphics();
    /// Runs all fragments, the parts of the effect such as damage or a buff. Then ends the effect. An effect without
    /// fragments stays until `DestroySpellEffect` is called.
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
    Ref<SortingOrderController> targetSorting;  // sorts the sprites of the target and of this effect for drawing
    /// If true, the sprites do not play their start clips, because the target already had the same effect. So the old
    /// effect seems to continue.
    bool skipsStartClips = false;
    bool isFading = false;
};
