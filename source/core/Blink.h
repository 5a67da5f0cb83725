#pragma once

#include "engine/Engine.h"

class UISprite;

/// Makes a character in the interface blink every few seconds: its sprite shows "owl_blink" instead of "owl".
class Blink : public Behaviour {
public:
    void OnStarted() override;
    void OnFrame() override;

private:
    Ref<UISprite> sprite;
    std::string openEyesSprite;
    bool areEyesClosed = false;
    float nextChangeTime = 0;
    DESCRIBE(Blink, ())
};
