#pragma once

#include <string_view>
#include <vector>

#include "records/ProjectileInfo.h"
#include "spells/BaseSpellBook.h"

class BulletController;

/// Shoots at its target, or at several of the nearest targets. The projectile is only an animation: the effect is
/// applied after the flight time, whatever has happened to the caster by then.
class RangeSpellBook : public BaseSpellBook {
public:
    // Names of the caster's children that mark where projectiles start. The first name takes precedence. The marks may
    // be inside the child BUSHES.
    static constexpr const char* CAST_SPELL_POS = "CastSpellPos";
    static constexpr const char* SHOOT_POS = "ShootPos";
    static constexpr const char* BUSHES = "Bushes";

    int maxTargetCount = 1;
    float projectileTravelSpeed = 1;
    BulletType bulletType = BulletType::Arrow;
    float projectileHeight = 10;  // height of the arc
    ProjectileInfo::Type projectileType = ProjectileInfo::Type::Float;
    vec3 spawnOnTopProjectileOffset{0};  // start of projectiles from above, relative to the landing point
    float castAreaSpellTimingMod = 0;    // seconds between the landing and the effect
    vec3 projectileOffset{0};            // if set, a fixed position in the world from which projectiles start
    bool castShadow = true;              // whether projectiles from above have a shadow

    Event<BulletController*> OnShootProjectile;  // fires for each projectile from above

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(RangeSpellBook, (BaseSpellBook), maxTargetCount, projectileTravelSpeed, bulletType, projectileHeight,
             projectileType, spawnOnTopProjectileOffset, castAreaSpellTimingMod, projectileOffset, castShadow)

protected:
    // ---- steps that subclasses can replace
    /// Chooses the targets and shoots at them.
    virtual void ShootProjectiles(CastSpellInfo& info);
    /// Shoots one projectile at the target in `info`.
    virtual void InstaniateAndShootProjectile(CastSpellInfo& info);
    /// Called when a projectile lands. Applies its effect.
    virtual void ApplySpellEffect(Object* target, CastSpellInfo info);

    /// Shoots one projectile at each target.
    void ShootProjectilesToNearestTargets(const CastSpellInfo& info, const std::vector<Object*>& targets);
    /// Launches a projectile at this speed and schedules its effect. Projectiles from above start at `startFromAbove`.
    /// Returns null for all others.
    BulletController* ApplyInstaniateAndShootProjectile(const CastSpellInfo& info, float speed,
                                                        vec3 startFromAbove = vec3(0));
    /// Calls the function after this many seconds, unless the battle has ended or the target has left by then.
    static void CallLaterOnTarget(float seconds, Object* target, std::function<void(Object*)> callback);

    /// Returns the flight time in seconds. Unless it is straight, the flight is longer because of the arc.
    static float GetDuration(float speed, float height, vec3 from, vec3 to, bool isStraight);
    /// Returns where a projectile starts: at projectileOffset, at the caster's child CAST_SPELL_POS or SHOOT_POS, or at
    /// the caster's position.
    vec3 GetInitPos(const CastSpellInfo& info) const;
    /// Returns `info.initPos`, or the caster's position if it is not set.
    static vec3 GetInitPosElseCasterPos(const CastSpellInfo& info);
    static vec3 GetTargetPos(const CastSpellInfo& info);
    /// Returns the nearest targets in order of distance, without the caster and the characters that a chain has hit.
    std::vector<Object*> GetNearestTargets(int count, float range, const CastSpellInfo& info) const;

private:
    /// Moves a shadow on the ground below the projectile.
    Sequence BlobFollow(Ref<BulletController> projectile, vec3 start, vec3 end, float duration);
};
