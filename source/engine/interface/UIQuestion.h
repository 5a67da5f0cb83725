#pragma once

#include "engine/data/Describe.h"
#include "engine/scene/Behaviour.h"

/// Lets its object and all objects below ignore touches for a moment after they have appeared. So a player who is still
/// tapping does not press a new button by accident. Belongs on the button or on its dialog.
class UIQuestion : public Behaviour {
public:
    static constexpr float TOUCH_DELAY_SECONDS = 0.5f;  // how long an object that has just appeared ignores touches

    /// Returns whether an object accepts touches now. Returns false only if the object or one of its parents has a
    /// UIQuestion whose delay is not over.
    static bool AcceptsTouches(const Object& touchedObject);
    /// Lets the object ignore touches for `TOUCH_DELAY_SECONDS` from now on. This happens automatically when the object
    /// is activated.
    void StartTouchDelay();

    void OnEnabled() override { StartTouchDelay(); }

private:
    float delayStartTime_ = 0;
    DESCRIBE(UIQuestion, ())
};
