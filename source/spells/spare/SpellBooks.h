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

/// A spell that applies several effects while the caster plays a clip. Each effect starts at its own frame of the clip.
/// A second clip with one more effect can follow.
class MultiAniTriggersSpellBook : public BaseSpellBook {
public:
    struct AniTriggerSpellEffects {
        std::string triggerName;  // the effect starts when the clip reaches the event with this name
        Ref<BaseSpellEffect> spellEffect;
        DESCRIBE(AniTriggerSpellEffects, (), triggerName, spellEffect)
    };
    /// The effects during the clip `animationName`, in the order in which they start.
    std::vector<AniTriggerSpellEffects> aniSpellEffects;
    std::string unitEndAnimationName;  // a second clip that the caster plays afterwards; empty for none
    /// The effect during the clip `unitEndAnimationName`. It starts when this clip reaches the event "effect_on".
    Ref<BaseSpellEffect> unitEndAnimationSpellEffect;
    std::string multiAniSound;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MultiAniTriggersSpellBook, (BaseSpellBook), aniSpellEffects, unitEndAnimationName,
             unitEndAnimationSpellEffect, multiAniSound)

private:
    /// Plays a clip of the caster to its end. Each entry of `triggers` names an event in the clip, and the effect that
    /// starts when the clip reaches this event.
    Sequence ApplyAnimationTriggerSpellEffect(CastSpellInfo info, std::string clip,
                                              std::vector<AniTriggerSpellEffects> triggers);
    Sequence ApplySpellEffectOnTarget(CastSpellInfo info, Ref<BaseSpellEffect> effectPrefab);
};
