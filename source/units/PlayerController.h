#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "units/PlayerClassType.h"

/// A character of our own side. There is no battle yet in which one could stand.
class PlayerController : public CachedTransformObject {
public:
    using ClassType = PlayerClassType;

    ClassType classType = ClassType::Summoner;

    /// The summoned units that are in the battle.
    static Registry<PlayerController> enabledFollowers;
    /// All who fight on our side.
    static std::vector<PlayerController*> EnabledPlayers();

    DESCRIBE(PlayerController, (CachedTransformObject), classType)
};
