#pragma once

#include <string>
#include <vector>

#include "spells/BaseSpellBook.h"

/// A spell that the caster channels for some time before it takes effect.
class ChannelSpellBook : public BaseSpellBook {
public:
    std::string channelAnim;
    float channelTime = 0;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(ChannelSpellBook, (BaseSpellBook), channelAnim, channelTime)
};

/// Plays a clip with several frame events and applies a different effect at each. A second clip with one more effect
/// can follow.
class MultiAniTriggersSpellBook : public BaseSpellBook {
public:
    struct AniTriggerSpellEffects {
        std::string triggerName;  // text of the frame event
        Ref<BaseSpellEffect> spellEffect;
        DESCRIBE(AniTriggerSpellEffects, (), triggerName, spellEffect)
    };
    std::vector<AniTriggerSpellEffects> aniSpellEffects;  // in the order of the clip
    std::string unitEndAnimationName;                     // the second clip; can be empty
    Ref<BaseSpellEffect> unitEndAnimationSpellEffect;     // applied at the frame event "effect_on" of this second clip
    std::string multiAniSound;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MultiAniTriggersSpellBook, (BaseSpellBook), aniSpellEffects, unitEndAnimationName,
             unitEndAnimationSpellEffect, multiAniSound)

private:
    /// Plays a clip to its end and applies the effects at their frame events, strictly in order.
    Sequence ApplyAnimationTriggerSpellEffect(CastSpellInfo info, std::string clip,
                                              std::vector<AniTriggerSpellEffects> triggers);
    Sequence ApplySpellEffectOnTarget(CastSpellInfo info, Ref<BaseSpellEffect> effectPrefab);
};
