#pragma once

#include <string>
#include <vector>

#include "spells/BaseSpellBook.h"

/// The caster has to hold out for a while before it lands.
class ChannelSpellBook : public BaseSpellBook {
public:
    std::string channelAnim;
    float channelTime = 0;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(ChannelSpellBook, (BaseSpellBook), channelAnim, channelTime)
};

/// One clip with several moments, each with an effect of its own; perhaps one more when another clip ends it.
class MultiAniTriggersSpellBook : public BaseSpellBook {
public:
    struct AniTriggerSpellEffects {
        std::string triggerName;  // what the frame tells
        Ref<BaseSpellEffect> spellEffect;
        DESCRIBE(AniTriggerSpellEffects, (), triggerName, spellEffect)
    };
    std::vector<AniTriggerSpellEffects> aniSpellEffects;  // in the order of the clip
    std::string unitEndAnimationName;
    Ref<BaseSpellEffect> unitEndAnimationSpellEffect;  // at its "effect_on"
    std::string multiAniSound;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MultiAniTriggersSpellBook, (BaseSpellBook), aniSpellEffects, unitEndAnimationName,
             unitEndAnimationSpellEffect, multiAniSound)

private:
    /// Plays a clip to its end, and has the effects land at their moments, strictly in their order.
    Sequence ApplyAnimationTriggerSpellEffect(CastSpellInfo info, std::string clip,
                                              std::vector<AniTriggerSpellEffects> triggers);
    Sequence ApplySpellEffectOnTarget(CastSpellInfo info, Ref<BaseSpellEffect> effectPrefab);
};
