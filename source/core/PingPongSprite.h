#pragma once

#include "engine/Engine.h"

class UISprite;

/// Lets a sprite come and go once a second, also in a paused game.
class PingPongSprite : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ref<UISprite> pingPongSprite;
    int currentTweenId = Tween::NONE;
    DESCRIBE(PingPongSprite, (), pingPongSprite)
};
