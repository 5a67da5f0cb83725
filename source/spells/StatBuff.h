#pragma once

#include <vector>

#include "records/PlayerClassType.h"
#include "records/StatInfo.h"
#include "spells/MagicFragment.h"

class Drawable;
class IUnitWithStats;
class MagicPropertySprite;

/// Changes a value of the target, such as its speed, for some time or as long as the spell effect lasts. The change is
/// always undone at the end, however the effect ends.
class StatBuff : public MagicFragment {
public:
    static constexpr float DURATION_REDUCE_RATE = 0.5f;

    Sequence Activate(CastSpellInfo info) override;
    void OnDisabled() override { OnPreDestroy(); }

protected:
    /// Whether the buff works on the target. Some buffs only work on one class of units, and some miss at random.
    bool CanAffect(const Object* target) const;
    void ApplyStatBuff(Object* target);
    /// Ends the buff: takes back the change and hides the sprites.
    virtual void OnPreDestroy();
    /// In spite of its name, called when the buff has lasted for its full duration.
    virtual void OnStatBuffActivated(const CastSpellInfo&) {}

    StatInfo statInfo;
    float buffDuration = 2;    // in seconds; with 0 or less, the buff lasts as long as the spell effect
    Ref<IUnitWithStats> unit;  // the character that has the buff now; null if nobody has it

private:
    /// Returns the duration in seconds. Debuffs are shorter on units that have the upgrade DebuffDuration.
    float BuffDuration(const Object* target) const;
    void ShowSprites();
    void HideSprites();

    int hitPercent = 100;
    bool affectedAllClass = true;
    PlayerClassType affectedClassType = PlayerClassType::Archer;
    std::vector<Ref<MagicPropertySprite>> sprites;  // sprites that are visible while the buff lasts
    /// Sprites that show a stun or frost. They are hidden if the target is a boss, because bosses are immune.
    std::vector<Ref<Drawable>> relatedSpriteRenderers;
    DESCRIBE(StatBuff, (MagicFragment), statInfo, buffDuration, hitPercent, affectedAllClass, affectedClassType,
             sprites, relatedSpriteRenderers)
};

/// A buff that ends when the caster's next attack hits, or earlier if its duration is over.
class ActiveStatBuff : public StatBuff {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    DESCRIBE(ActiveStatBuff, (StatBuff))
};

/// A buff that freezes its target. If the target stays frozen for the full duration, `freezeBurstSpellEffect` then hits
/// it.
class FreezeStatBuff : public StatBuff {
public:
    Ref<BaseSpellEffect> freezeBurstSpellEffect;

private:
    void OnStatBuffActivated(const CastSpellInfo& info) override;
    DESCRIBE(FreezeStatBuff, (StatBuff), freezeBurstSpellEffect)
};
