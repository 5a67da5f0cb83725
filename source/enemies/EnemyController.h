#pragma once

#include "core/CachedTransformObject.h"
#include "enemies/EnemyClassType.h"

/// A character of the other side. There is no battle yet in which one could stand.
class EnemyController : public CachedTransformObject {
public:
    using ClassType = EnemyClassType;

    ClassType classType = ClassType::Dire_Wolf;

    /// Those who have begun to act.
    static Registry<EnemyController> activeEnemies;

    DESCRIBE(EnemyController, (CachedTransformObject), classType)
};
