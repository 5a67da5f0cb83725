#pragma once

#include <string>
#include <vector>

#include "spells/BaseSpellBook.h"

/// A spell that the caster prepares with the clip `channelAnim` for `channelTime` seconds before it takes effect.
class ChannelSpellBook : public BaseSpellBook {
public:
    std::string channelAnim;
    float channelTime = 0;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(ChannelSpellBook, (BaseSpellBook), channelAnim, channelTime)
};

/// A spell that applies several effects during one clip, each at a frame event: a frame that is marked with a text. A
/// second clip with one more effect can follow.
class MultiAniTriggersSpellBook : public BaseSpellBook {
public:
    struct AniTriggerSpellEffects {
        std::string triggerName;  // text of the frame event at which the effect is applied
        Ref<BaseSpellEffect> spellEffect;
        DESCRIBE(AniTriggerSpellEffects, (), triggerName, spellEffect)
    };
    std::vector<AniTriggerSpellEffects> aniSpellEffects;  // must have the same order as the frame events of the clip
    std::string unitEndAnimationName;                     // the second clip; can be empty
    Ref<BaseSpellEffect> unitEndAnimationSpellEffect;     // applied at the frame event "effect_on" of the second clip
    std::string multiAniSound;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MultiAniTriggersSpellBook, (BaseSpellBook), aniSpellEffects, unitEndAnimationName,
             unitEndAnimationSpellEffect, multiAniSound)

private:
    /// Plays a clip to its end. Meanwhile applies each effect when the clip reaches the frame event of this effect.
    Sequence ApplyAnimationTriggerSpellEffect(CastSpellInfo info, std::string clip,
                                              std::vector<AniTriggerSpellEffects> triggers);
    Sequence ApplySpellEffectOnTarget(CastSpellInfo info, Ref<BaseSpellEffect> effectPrefab);
};
