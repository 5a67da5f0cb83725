#pragma once

#include "engine/Engine.h"

/// Does nothing. Some layouts contain this component, but the game has no rewards for watching advertisements.
class GreeAdsRewardManager : public Behaviour {
    DESCRIBE(GreeAdsRewardManager, ())
};
