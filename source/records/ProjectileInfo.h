#pragma once

#include <string>

#include "engine/data/Describe.h"

/// The kinds of projectiles. Templates and sounds are named after them. Also called
/// `BulletController::BulletType`.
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
    float floatHeight = 0;      // in world units; a Float projectile rises to about 3/4 of this height
    float disableDelay = 0;     // how many seconds a DirectSpawn projectile stays visible after its animation
    std::string hitEffectName;  // effect shown on the target
    DESCRIBE(ProjectileInfo, (), hasProjectile, bulletType, type, floatHeight, disableDelay, hitEffectName)
};
