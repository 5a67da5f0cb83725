#pragma once

#include <string_view>
#include <vector>

#include "records/ProjectileInfo.h"
#include "spells/BaseSpellBook.h"

class BulletController;

/// Shoots at its target, or at several of the nearest targets. The projectile is only an animation: the effect starts
/// when the flight time is over, even if the caster has died meanwhile.
class RangeSpellBook : public BaseSpellBook {
public:
    // Names of the caster's children that mark where projectiles start. The first name takes precedence. If an enemy is
    // disguised as bushes, the marks can also be inside its child BUSHES.
    static constexpr const char* CAST_SPELL_POS = "CastSpellPos";
    static constexpr const char* SHOOT_POS = "ShootPos";
    static constexpr const char* BUSHES = "Bushes";

    int maxTargetCount = 1;
    float projectileTravelSpeed = 1;
    BulletType bulletType = BulletType::Arrow;
    float projectileHeight = 10;  // height of the arc, for projectiles that fly in one
    ProjectileInfo::Type projectileType = ProjectileInfo::Type::Float;
    vec3 spawnOnTopProjectileOffset{0};  // where projectiles that fall from above start, relative to the landing point
    float castAreaSpellTimingMod = 0;    // seconds between the landing and the effect
    /// Not an offset, in spite of its name: a fixed position in the world where all projectiles start. If it is not
    /// set, they start at the caster.
    vec3 projectileOffset{0};
    bool castShadow = true;  // whether projectiles that fall from above have a shadow on the ground

    Event<BulletController*> OnShootProjectile;  // fires when a projectile that falls from above is launched

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(RangeSpellBook, (BaseSpellBook), maxTargetCount, projectileTravelSpeed, bulletType, projectileHeight,
             projectileType, spawnOnTopProjectileOffset, castAreaSpellTimingMod, projectileOffset, castShadow)

protected:
    // ---- steps that subclasses can replace
    /// Chooses the targets and shoots at them.
    virtual void ShootProjectiles(CastSpellInfo& info);
    /// Shoots one projectile at the target in `info`.
    virtual void InstaniateAndShootProjectile(CastSpellInfo& info);
    /// Called when a projectile lands. Starts the effect on the target.
    virtual void ApplySpellEffect(Object* target, CastSpellInfo info);

    /// Shoots one projectile at each target.
    void ShootProjectilesToNearestTargets(const CastSpellInfo& info, const std::vector<Object*>& targets);
    /// Launches one projectile and schedules its effect. Returns the projectile if it falls from above, otherwise null.
    /// `startFromAbove` is the position where a falling projectile starts; all others ignore this value.
    BulletController* ApplyInstaniateAndShootProjectile(const CastSpellInfo& info, float speed,
                                                        vec3 startFromAbove = vec3(0));
    /// Calls the function after this many seconds. Does not call it if the battle has ended or the target has left the
    /// battle in the meantime. `target` can be null.
    static void CallLaterOnTarget(float seconds, Object* target, std::function<void(Object*)> callback);

    /// Returns how many seconds a projectile flies. `height` is the height of its arc in world units, and is ignored if
    /// `isStraight` is true.
    static float GetDuration(float speed, float height, vec3 from, vec3 to, bool isStraight);
    /// Returns where a projectile starts. If it flies from the caster, this is the fixed position `projectileOffset`.
    /// If that is not set, it is a marked point of the caster's figure. If there is no such point, or if the projectile
    /// does not fly from the caster, returns the same as `GetInitPosElseCasterPos`.
    vec3 GetInitPos(const CastSpellInfo& info) const;
    /// Returns the start position that `info.initPos` contains. If this position is not set, returns the caster's
    /// position. If there is no caster either, returns the target's position.
    static vec3 GetInitPosElseCasterPos(const CastSpellInfo& info);
    static vec3 GetTargetPos(const CastSpellInfo& info);
    /// Returns up to `count` targets within the range, the nearest first. Leaves out the caster, and the characters
    /// that a chain spell has already hit.
    std::vector<Object*> GetNearestTargets(int count, float range, const CastSpellInfo& info) const;

private:
    /// Moves a shadow on the ground below the projectile.
    Sequence BlobFollow(Ref<BulletController> projectile, vec3 start, vec3 end, float duration);
};
