#pragma once

#include <vector>

#include "records/PlayerClassType.h"
#include "records/StatInfo.h"
#include "spells/MagicFragment.h"

class Drawable;
class IUnitWithStats;
class MagicPropertySprite;

/// Changes a stat of the target for some time, or as long as the effect lasts. The change is always undone at the end,
/// however the effect ends. Bosses cannot be stunned or frozen.
class StatBuff : public MagicFragment {
public:
    static constexpr float DURATION_REDUCE_RATE = 0.5f;

    Sequence Activate(CastSpellInfo info) override;
    void OnDisabled() override { OnPreDestroy(); }

protected:
    /// Whether the target receives the buff: checks the class filter and the hit chance.
    bool CanAffect(const Object* target) const;
    void ApplyStatBuff(Object* target);
    /// Ends the buff: takes back the change and hides the sprites.
    virtual void OnPreDestroy();
    /// Called when the buff has lasted for its full duration, in spite of the name.
    virtual void OnStatBuffActivated(const CastSpellInfo&) {}

    StatInfo statInfo;
    float buffDuration = 2;    // 0 or less: as long as the effect lasts
    Ref<IUnitWithStats> unit;  // the character that has the buff now

private:
    /// Returns the duration. Debuffs are shorter on units that have the upgrade DebuffDuration.
    float BuffDuration(const Object* target) const;
    void ShowSprites();
    void HideSprites();

    int hitPercent = 100;
    bool affectedAllClass = true;
    PlayerClassType affectedClassType = PlayerClassType::Archer;
    std::vector<Ref<MagicPropertySprite>> sprites;      // shown while the buff lasts
    std::vector<Ref<Drawable>> relatedSpriteRenderers;  // hidden if a boss is immune to the buff
    DESCRIBE(StatBuff, (MagicFragment), statInfo, buffDuration, hitPercent, affectedAllClass, affectedClassType,
             sprites, relatedSpriteRenderers)
};

/// A buff that ends with the caster's next attack, or after its duration if that is earlier.
class ActiveStatBuff : public StatBuff {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    DESCRIBE(ActiveStatBuff, (StatBuff))
};

/// A buff that freezes its target. After its full duration, it applies freezeBurstSpellEffect.
class FreezeStatBuff : public StatBuff {
public:
    Ref<BaseSpellEffect> freezeBurstSpellEffect;

private:
    void OnStatBuffActivated(const CastSpellInfo& info) override;
    DESCRIBE(FreezeStatBuff, (StatBuff), freezeBurstSpellEffect)
};
