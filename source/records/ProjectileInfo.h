#pragma once

#include <string>

#include "engine/data/Describe.h"

/// What flies; `BulletController::BulletType` to most. Templates and sounds are named after them.
ENUM(BulletType, Arrow, Arcane, Bullet, MagicBall, GooBall, Bomb, DarkwalkerSpikes, Fireball, HolyBall, Shuriken, Fan,
     Arcane2, SentinelArrow1, SentinelArrow2, TrapProjectile, StingerProjectile, IceBolt, Arrow2, Cannonball, Spear,
     MorgukStone, MimeWall, Fireball2, TrollWarlordSpear, SummonBomb, PoisonBomb, BlindBomb, TickingBomb)

/// Whether a character shoots, and how the shot flies.
struct ProjectileInfo {
    NESTED_ENUM(Type, Float, MoveStraight, DirectSpawn, MoveStraightFromTop)

    bool hasProjectile = false;
    BulletType bulletType = BulletType::Arrow;
    Type type = Type::Float;
    float floatHeight = 0;      // of the arc
    float disableDelay = 0;     // how long a DirectSpawn stays after its clip
    std::string hitEffectName;  // on whoever is hit
    DESCRIBE(ProjectileInfo, (), hasProjectile, bulletType, type, floatHeight, disableDelay, hitEffectName)
};
