#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class UISprite;

/// Warns the player that the summoner is in danger, even if she is not on the screen: the edges of the screen glow, her
/// portrait jumps, and a heartbeat sounds. This happens when she has less than half of her health left, and again below
/// a quarter.
class SummonerAlarm final : public CachedTransformObject {
public:
    void OnCreated() override;
    void OnFrame() override;

private:
    void StartWarning();
    /// Shows the glow and the jump of the portrait at this point of the warning, from 0 to 1.
    void ShowHeartbeat(float progress);

    Ref<Object> portrait;
    DESCRIBE(SummonerAlarm, (CachedTransformObject), portrait, warnings)

    /// For how many of the two limits, 50% and 25% of the summoner's health, the player has been warned. Becomes 0 when
    /// she has more than 75% of her health again.
    int warnings = 0;
    std::vector<Ref<UISprite>> glows;
    float portraitY = 0;
};
