#pragma once

#include "spells/RangeSpellBook.h"

class AreaSpell;

/// Shoots at places on the ground, where a spell lies then.
class RangeAreaSpellBook : public RangeSpellBook {
public:
    NESTED_ENUM(TargetMode, MiddleBetweenCasterAndTarget, AtTarget, AtCaster)

    TargetMode targetMode = TargetMode::MiddleBetweenCasterAndTarget;
    Ref<AreaSpell> areaSpellPrefab;

    DESCRIBE(RangeAreaSpellBook, (RangeSpellBook), targetMode, areaSpellPrefab)

protected:
    /// With several targets the others stand evenly on a circle round the caster.
    void ShootProjectiles(CastSpellInfo& info) override;
    void InstaniateAndShootProjectile(CastSpellInfo& info) override;
    void ApplySpellEffect(Object* target, CastSpellInfo info) override;
    /// The common end follows as soon as all is thrown.
    Sequence EndCast(CastSpellInfo info, float waited) override;
    /// Where it lands, seen from the caster.
    static bool IsTargetAtRight(const CastSpellInfo& info);

private:
    vec3 GetTargetSpellLocation(const CastSpellInfo& info) const;
    /// Half of the book's range away, however far the target is.
    vec3 GetMiddlePoint(vec3 caster, vec3 target) const;
};

/// A rain: the first comes down on its target, the others around it, one after the other.
class MultiRangeAreaSpellBook : public RangeAreaSpellBook {
public:
    float eachProjectileDelay = 0.2f;
    float areaSpellRad = 10;  // of each; `areaOfEffect` is how far they scatter

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MultiRangeAreaSpellBook, (RangeAreaSpellBook), eachProjectileDelay, areaSpellRad)

protected:
    void ApplySpellEffect(Object* target, CastSpellInfo info) override;

private:
    Sequence CoShootProjectiles(CastSpellInfo info);
    /// From where each comes down: from the caster's side.
    vec3 GetSpawnOnTopProjectileOffset(const CastSpellInfo& info) const;
};
