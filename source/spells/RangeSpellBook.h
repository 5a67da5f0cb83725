#pragma once

#include <string_view>
#include <vector>

#include "records/ProjectileInfo.h"
#include "spells/BaseSpellBook.h"

class BulletController;

/// Shoots at its target, or at several of the nearest. What flies is only the picture: the effect lands when its time
/// has come, whatever has become of the caster by then.
class RangeSpellBook : public BaseSpellBook {
public:
    // From where a caster shoots, the first before the second; they may lie among his bushes.
    static constexpr const char* CAST_SPELL_POS = "CastSpellPos";
    static constexpr const char* SHOOT_POS = "ShootPos";
    static constexpr const char* BUSHES = "Bushes";

    int maxTargetCount = 1;
    float projectileTravelSpeed = 1;
    BulletType bulletType = BulletType::Arrow;
    float projectileHeight = 10;  // of the arc
    ProjectileInfo::Type projectileType = ProjectileInfo::Type::Float;
    vec3 spawnOnTopProjectileOffset{0};  // from where it comes down, seen from where it lands
    float castAreaSpellTimingMod = 0;    // it lands so much later
    vec3 projectileOffset{0};            // the place in the world that all of them come from
    bool castShadow = true;              // below what comes down

    Event<BulletController*> OnShootProjectile;  // with each that comes down from above

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(RangeSpellBook, (BaseSpellBook), maxTargetCount, projectileTravelSpeed, bulletType, projectileHeight,
             projectileType, spawnOnTopProjectileOffset, castAreaSpellTimingMod, projectileOffset, castShadow)

protected:
    // ---- what a book of its own kind exchanges
    /// What is fired at whom.
    virtual void ShootProjectiles(CastSpellInfo& info);
    /// One shot.
    virtual void InstaniateAndShootProjectile(CastSpellInfo& info);
    /// What happens when it lands.
    virtual void ApplySpellEffect(Object* target, CastSpellInfo info);

    /// One shot at each.
    void ShootProjectilesToNearestTargets(const CastSpellInfo& info, const std::vector<Object*>& targets);
    /// Fires, and has the effect land in time. Only what comes down from above starts at the given place, and is
    /// answered.
    BulletController* ApplyInstaniateAndShootProjectile(const CastSpellInfo& info, float speed, vec3 initProjectilePos);
    /// Does something when a shot arrives; not if the battle, or the one who was aimed at, is gone by then.
    static void Later(float seconds, Object* target, std::function<void(Object*)> land);

    /// Seconds over the ground, with an arc if it is not straight.
    static float GetDuration(float speed, float height, vec3 from, vec3 to, bool isStraight);
    /// From where a shot starts: the caster's marks of these names, or where he stands.
    vec3 GetInitPos(const CastSpellInfo& info) const;
    static vec3 GetInitPosElseCasterPos(const CastSpellInfo& info);
    static vec3 GetTargetPos(const CastSpellInfo& info);
    /// The nearest first; without the caster and whoever a chain has hit.
    std::vector<Object*> GetNearestTargets(int count, float range, const CastSpellInfo& info) const;

private:
    Sequence BlobFollow(Ref<BulletController> projectile, vec3 start, vec3 end, float duration);
};
