#pragma once

#include "spells/RangeSpellBook.h"

class AreaSpell;

/// Shoots projectiles at points on the ground. An area spell starts where a projectile lands.
class RangeAreaSpellBook : public RangeSpellBook {
public:
    NESTED_ENUM(TargetMode, MiddleBetweenCasterAndTarget, AtTarget, AtCaster)

    TargetMode targetMode = TargetMode::MiddleBetweenCasterAndTarget;
    Ref<AreaSpell> areaSpellPrefab;

    DESCRIBE(RangeAreaSpellBook, (RangeSpellBook), targetMode, areaSpellPrefab)

protected:
    /// Shoots maxTargetCount projectiles. Their landing points are spread evenly on a circle around the caster.
    void ShootProjectiles(CastSpellInfo& info) override;
    void InstaniateAndShootProjectile(CastSpellInfo& info) override;
    void ApplySpellEffect(Object* target, CastSpellInfo info) override;
    /// Finishes the cast without waiting for the end of the caster's clip, which has played for `playedSeconds`.
    Sequence EndCast(CastSpellInfo info, float playedSeconds) override;
    /// Whether the landing point is to the right of the caster. True if there is no caster.
    static bool IsTargetAtRight(const CastSpellInfo& info);

private:
    /// Returns where the projectile lands. Depending on targetMode, this is at the caster, at the target, or half the
    /// casting range away from the caster in the direction of the target. If there is no target, the position at which
    /// the spell is aimed replaces the last two.
    vec3 GetTargetSpellLocation(const CastSpellInfo& info) const;
    /// Returns the point that is half the casting range away from the caster, in the direction of the target.
    vec3 GetMiddlePoint(vec3 caster, vec3 target) const;
};

/// A rain of projectiles: the first one lands on the target, the others land one after the other around the target.
class MultiRangeAreaSpellBook : public RangeAreaSpellBook {
public:
    float eachProjectileDelay = 0.2f;
    /// Radius in which each projectile takes effect. `areaOfEffect` is the radius of the whole area in which the
    /// projectiles land.
    float areaSpellRad = 10;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MultiRangeAreaSpellBook, (RangeAreaSpellBook), eachProjectileDelay, areaSpellRad)

protected:
    void ApplySpellEffect(Object* target, CastSpellInfo info) override;

private:
    Sequence CoShootProjectiles(CastSpellInfo info);
    /// Returns where a projectile starts, relative to its landing point. This is spawnOnTopProjectileOffset. If the
    /// target is to the left of the caster, the sign of x is reversed.
    vec3 GetSpawnOnTopProjectileOffset(const CastSpellInfo& info) const;
};
