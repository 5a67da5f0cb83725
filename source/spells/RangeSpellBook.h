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
    float projectileHeight = 10;  // height of the arc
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
    /// Launches one projectile and schedules its effect. If the projectile falls from above, it starts at
    /// `startFromAbove` and is returned. Otherwise the result is null.
    BulletController* ApplyInstaniateAndShootProjectile(const CastSpellInfo& info, float speed,
                                                        vec3 startFromAbove = vec3(0));
    /// Calls the function after this many seconds, unless the battle is over or the target has left it by then.
    /// `target` may be null.
    static void CallLaterOnTarget(float seconds, Object* target, std::function<void(Object*)> callback);

    /// Returns the flight time in seconds. `height` is the height of the arc, which makes the way longer; it is ignored
    /// if the flight is straight.
    static float GetDuration(float speed, float height, vec3 from, vec3 to, bool isStraight);
    /// Returns where a projectile starts: at the fixed position `projectileOffset` if it is set, otherwise at a marked
    /// point of the caster's figure. If there is no such point, or if the projectile does not fly from the caster but
    /// falls from above or is invisible, returns `GetInitPosElseCasterPos(info)`.
    vec3 GetInitPos(const CastSpellInfo& info) const;
    /// Returns `info.initPos`, which is set for projectiles that do not start at the caster. If it is not set, returns
    /// the caster's position, or the target's position if there is no caster.
    static vec3 GetInitPosElseCasterPos(const CastSpellInfo& info);
    static vec3 GetTargetPos(const CastSpellInfo& info);
    /// Returns up to `count` targets within the range, the nearest first. Leaves out the caster, and the characters
    /// that a chain spell has already hit.
    std::vector<Object*> GetNearestTargets(int count, float range, const CastSpellInfo& info) const;

private:
    /// Moves a shadow on the ground below the projectile.
    Sequence BlobFollow(Ref<BulletController> projectile, vec3 start, vec3 end, float duration);
};
