#pragma once

#include "engine/Engine.h"

class UISprite;

/// Makes a sprite pulse: fades it in and out once a second, also while the game is paused.
class PingPongSprite : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ref<UISprite> pingPongSprite;
    int currentTweenId = Tween::NONE;
    DESCRIBE(PingPongSprite, (), pingPongSprite)
};
