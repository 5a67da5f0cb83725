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
    /// Finishes the cast, even if the caster's clip has not ended yet. `playedSeconds` says how long the clip played
    /// before the shot.
    Sequence EndCast(CastSpellInfo info, float playedSeconds) override;
    /// Whether the landing point is to the right of the caster. True if there is no caster.
    static bool IsTargetAtRight(const CastSpellInfo& info);

private:
    /// Returns where the projectile lands, which depends on `targetMode`. If this mode needs a target but `info` has
    /// none, returns `info.spellTargetLocation`.
    vec3 GetTargetSpellLocation(const CastSpellInfo& info) const;
    /// Returns the point that is half the casting range away from the caster, in the direction of the target.
    vec3 GetMiddlePoint(vec3 caster, vec3 target) const;
};

/// A rain of projectiles: the first one lands on the target, the others land one after the other around the target.
class MultiRangeAreaSpellBook : public RangeAreaSpellBook {
public:
    float eachProjectileDelay = 0.2f;
    /// The radius in which a single projectile takes effect, in world units. The projectiles land in an area that has
    /// the radius `areaOfEffect`.
    float areaSpellRad = 10;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MultiRangeAreaSpellBook, (RangeAreaSpellBook), eachProjectileDelay, areaSpellRad)

protected:
    void ApplySpellEffect(Object* target, CastSpellInfo info) override;

private:
    Sequence CoShootProjectiles(CastSpellInfo info);
    /// Returns the offset from a projectile's landing point to its start. This is `spawnOnTopProjectileOffset`,
    /// mirrored if the target is to the left of the caster.
    vec3 GetSpawnOnTopProjectileOffset(const CastSpellInfo& info) const;
};
