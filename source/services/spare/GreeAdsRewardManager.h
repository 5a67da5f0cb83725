#pragma once

#include "engine/Engine.h"

/// Does nothing, because the game has no rewards for watching advertisements.
class GreeAdsRewardManager : public Behaviour {
    DESCRIBE(GreeAdsRewardManager, ())
};
