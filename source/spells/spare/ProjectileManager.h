#pragma once

#include "core/Singleton.h"

class BaseSpellEffect;
struct CastSpellInfo;

/// Throws something in a high arc, and has an effect act when it arrives.
class ProjectileManager : public Singleton<ProjectileManager> {
public:
    Ref<Object> projectile;

    void InitAndShoot(const CastSpellInfo& info, BaseSpellEffect* spellEffect, float travelDurationInSeconds);

    DESCRIBE(ProjectileManager, (CachedTransformObject), projectile)
};
