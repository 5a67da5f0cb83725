#pragma once

#include "engine/Engine.h"

/// Stands where a layout expects rewards for watching advertisements. There are none.
class GreeAdsRewardManager : public Behaviour {
    DESCRIBE(GreeAdsRewardManager, ())
};
