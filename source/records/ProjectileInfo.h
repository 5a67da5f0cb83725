#pragma once

#include <string>

#include "engine/data/Describe.h"

/// The kinds of projectiles. Their XML templates and their sounds are named after these values, for example
/// "SFX_Arrow_Hit". Also called `BulletController::BulletType`.
ENUM(BulletType, Arrow, Arcane, Bullet, MagicBall, GooBall, Bomb, DarkwalkerSpikes, Fireball, HolyBall, Shuriken, Fan,
     Arcane2, SentinelArrow1, SentinelArrow2, TrapProjectile, StingerProjectile, IceBolt, Arrow2, Cannonball, Spear,
     MorgukStone, MimeWall, Fireball2, TrollWarlordSpear, SummonBomb, PoisonBomb, BlindBomb, TickingBomb)

/// Whether a character shoots, and how its projectile moves.
struct ProjectileInfo {
    /// Float flies in an arc, and MoveStraight in a straight line. DirectSpawn does not fly, but appears at the target.
    /// MoveStraightFromTop falls on the target from above.
    NESTED_ENUM(Type, Float, MoveStraight, DirectSpawn, MoveStraightFromTop)

    bool hasProjectile = false;
    BulletType bulletType = BulletType::Arrow;
    Type type = Type::Float;
    /// Only for the type Float, which flies in an arc. The height of the arc is about 3/4 of this value, in world
    /// units.
    float floatHeight = 0;
    /// Only for the type DirectSpawn, which appears at the target. The projectile plays its clip, and then stays
    /// visible for this many seconds.
    float disableDelay = 0;
    std::string hitEffectName;  // effect shown on the target
    DESCRIBE(ProjectileInfo, (), hasProjectile, bulletType, type, floatHeight, disableDelay, hitEffectName)
};
