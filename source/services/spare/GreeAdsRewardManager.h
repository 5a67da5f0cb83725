#pragma once

#include "engine/Engine.h"

/// A placeholder for layouts that expect rewards for watching advertisements. The game has none.
class GreeAdsRewardManager : public Behaviour {
    DESCRIBE(GreeAdsRewardManager, ())
};
