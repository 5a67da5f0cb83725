#pragma once

#include <vector>

#include "engine/data/Describe.h"
#include "engine/interface/Touchable.h"
#include "engine/scene/Behaviour.h"

class UISprite;

/// Lets a button sink while it is pressed. Sprites on it or below it show their pressed picture, "button_down" for
/// "button", if their atlas has one. All other widgets move down.
class UIButtonSink : public Behaviour, public Touchable {
public:
    float depth = 6;  // units
    float sinkTime = 0.05f, riseTime = 0.15f;
    DESCRIBE(UIButtonSink, (), depth, sinkTime, riseTime)

    void OnDisabled() override;
    void OnPress(bool isPressed) override;

private:
    void CollectWidgets();
    void MoveToDepth(float newDepth);
    void ShowPressedSprites(bool isPressed);

    std::vector<Ref<UISprite>> pressableSprites_;
    std::vector<Ref<Object>> sinkingObjects_;
    float currentDepth_ = 0;
    int tweenId_ = -1;
};
