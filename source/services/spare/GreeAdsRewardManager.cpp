/*
 * Contains only the `DESCRIBED_BEHAVIOUR` entry, because the class has no logic.
 */
#include "services/spare/GreeAdsRewardManager.h"

DESCRIBED_BEHAVIOUR(GreeAdsRewardManager);
