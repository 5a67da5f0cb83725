#pragma once

#include "core/CachedTransformObject.h"

class UILabel;

/// A board with a number. It slides in from above when it is enabled, and out when it is disabled.
class UIScoreBoard final : public CachedTransformObject {
public:
    float showY = 0, hideY = 0;
    float tweenSpeed = 0.5f;  // seconds that the slide takes, despite the name
    Ref<Object> container;
    Ref<UILabel> scoreLabel;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    DESCRIBE(UIScoreBoard, (CachedTransformObject), showY, hideY, tweenSpeed, container, scoreLabel)
};
