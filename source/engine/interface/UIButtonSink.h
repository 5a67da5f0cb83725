#pragma once

#include <vector>

#include "engine/data/Describe.h"
#include "engine/interface/Touchable.h"
#include "engine/scene/Behaviour.h"

class UISprite;

/// Lets a button look pressed while it is held. This concerns all widgets on the button's object and its children. A
/// sprite "button" changes to "button_down" if its atlas has such a sprite. All other widgets move down a little.
class UIButtonSink : public Behaviour, public Touchable {
public:
    float depth = 6;  // how far widgets move down, in units of the interface (see `UIRoot`)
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
