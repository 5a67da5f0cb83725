#pragma once

#include "core/Singleton.h"

class BaseSpellEffect;
struct CastSpellInfo;

/// Throws a projectile in a high arc and applies an effect when it arrives.
class ProjectileManager : public Singleton<ProjectileManager> {
public:
    Ref<Object> projectile;

    void InitAndShoot(const CastSpellInfo& info, BaseSpellEffect* spellEffect, float travelDurationInSeconds);

    DESCRIBE(ProjectileManager, (CachedTransformObject), projectile)
};
