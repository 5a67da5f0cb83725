#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class UISprite;

/// Tells that the summoner is in danger, wherever the player looks: the edges of the screen glow, her portrait jumps,
/// and one hears her heart. At half of her health, and once more near the end.
class SummonerAlarm final : public CachedTransformObject {
public:
    void OnCreated() override;
    void OnFrame() override;

private:
    void Warn();
    void Beat(float part);

    Ref<Object> portrait;
    DESCRIBE(SummonerAlarm, (CachedTransformObject), portrait, warnings)

    int warnings = 0;  // since she was well
    std::vector<Ref<UISprite>> glows;
    float portraitY = 0;
};
