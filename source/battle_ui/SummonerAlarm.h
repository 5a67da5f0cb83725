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
    /// Shows one moment of the warning: the glow of the screen's edges, and the jump of the portrait. `progress` is 0
    /// at the beginning of the warning and 1 at its end.
    void ShowHeartbeat(float progress);

    Ref<Object> portrait;
    DESCRIBE(SummonerAlarm, (CachedTransformObject), portrait, warnings)

    /// The last warning that the player has received: 0 is none, 1 means less than 50% of the summoner's health, 2
    /// means less than 25%. Becomes 0 again when she has more than 75%.
    int warnings = 0;
    std::vector<Ref<UISprite>> glows;
    float portraitY = 0;
};
