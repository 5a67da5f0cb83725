#pragma once

#include <vector>

#include "records/PlayerClassType.h"
#include "records/StatInfo.h"
#include "spells/MagicFragment.h"

class Drawable;
class IUnitWithStats;
class MagicPropertySprite;

/// Makes somebody stronger, weaker, slower .. for a while, or for as long as its effect is on him. What it has given is
/// taken back however it ends. Bosses are neither stunned nor frozen.
class StatBuff : public MagicFragment {
public:
    static constexpr float DURATION_REDUCE_RATE = 0.5f;

    Sequence Activate(CastSpellInfo info) override;
    void OnDisabled() override { OnPreDestroy(); }

protected:
    /// Not everybody takes it. The class filter and the roll.
    bool Takes(const Object* target) const;
    void ApplyStatBuff(Object* target);
    virtual void OnPreDestroy();
    /// It has held for its whole time.
    virtual void OnStatBuffActivated(const CastSpellInfo&) {}

    StatInfo statInfo;
    float buffDuration = 2;    // 0 or below: for as long as the effect
    Ref<IUnitWithStats> unit;  // who has it now

private:
    /// Resistant warriors bear harm for half the time.
    float BuffDuration(const Object* target) const;
    void ShowSprites();
    void HideSprites();

    int hitPercent = 100;
    bool affectedAllClass = true;
    PlayerClassType affectedClassType = PlayerClassType::Archer;
    std::vector<Ref<MagicPropertySprite>> sprites;      // shown while it holds
    std::vector<Ref<Drawable>> relatedSpriteRenderers;  // hidden when a boss shrugs it off
    DESCRIBE(StatBuff, (MagicFragment), statInfo, buffDuration, hitPercent, affectedAllClass, affectedClassType,
             sprites, relatedSpriteRenderers)
};

/// Ends with the caster's next attack, if not before.
class ActiveStatBuff : public StatBuff {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    DESCRIBE(ActiveStatBuff, (StatBuff))
};

/// When somebody thaws by himself, the ice bursts.
class FreezeStatBuff : public StatBuff {
public:
    Ref<BaseSpellEffect> freezeBurstSpellEffect;

private:
    void OnStatBuffActivated(const CastSpellInfo& info) override;
    DESCRIBE(FreezeStatBuff, (StatBuff), freezeBurstSpellEffect)
};
