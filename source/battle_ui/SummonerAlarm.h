#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class UISprite;

/// Warns the player that the summoner is in danger, even if she is not on the screen: the edges of the screen glow, her
/// portrait jumps, and a heartbeat sounds. It warns at half of her health, and again at a quarter.
class SummonerAlarm final : public CachedTransformObject {
public:
    void OnCreated() override;
    void OnFrame() override;

private:
    void StartWarning();
    void ShowHeartbeat(float progress);

    Ref<Object> portrait;
    DESCRIBE(SummonerAlarm, (CachedTransformObject), portrait, warnings)

    int warnings = 0;  // number of warnings since her health was last high
    std::vector<Ref<UISprite>> glows;
    float portraitY = 0;
};
