#pragma once

#include "spells/RangeSpellBook.h"

class AreaSpell;

/// Shoots projectiles at points on the ground. Each projectile creates an area spell where it lands.
class RangeAreaSpellBook : public RangeSpellBook {
public:
    NESTED_ENUM(TargetMode, MiddleBetweenCasterAndTarget, AtTarget, AtCaster)

    TargetMode targetMode = TargetMode::MiddleBetweenCasterAndTarget;
    Ref<AreaSpell> areaSpellPrefab;

    DESCRIBE(RangeAreaSpellBook, (RangeSpellBook), targetMode, areaSpellPrefab)

protected:
    /// If maxTargetCount is above 1, the landing points are spread evenly on a circle around the caster.
    void ShootProjectiles(CastSpellInfo& info) override;
    void InstaniateAndShootProjectile(CastSpellInfo& info) override;
    void ApplySpellEffect(Object* target, CastSpellInfo info) override;
    /// Ends the cast without waiting for the rest of the clip.
    Sequence EndCast(CastSpellInfo info, float playedSeconds) override;
    /// Whether the landing point is to the right of the caster.
    static bool IsTargetAtRight(const CastSpellInfo& info);

private:
    vec3 GetTargetSpellLocation(const CastSpellInfo& info) const;
    /// Returns the point in the target's direction at half the casting range, however far away the target is.
    vec3 GetMiddlePoint(vec3 caster, vec3 target) const;
};

/// A rain of projectiles: the first lands on the target, the others follow one after the other around it.
class MultiRangeAreaSpellBook : public RangeAreaSpellBook {
public:
    float eachProjectileDelay = 0.2f;
    float areaSpellRad = 10;  // radius of each area spell; `areaOfEffect` is the radius of the area in which they land

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MultiRangeAreaSpellBook, (RangeAreaSpellBook), eachProjectileDelay, areaSpellRad)

protected:
    void ApplySpellEffect(Object* target, CastSpellInfo info) override;

private:
    Sequence CoShootProjectiles(CastSpellInfo info);
    /// Returns the start of a projectile relative to its landing point. The offset is mirrored if the target is to the
    /// left.
    vec3 GetSpawnOnTopProjectileOffset(const CastSpellInfo& info) const;
};
