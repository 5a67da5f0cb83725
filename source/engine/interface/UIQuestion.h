#pragma once

#include "engine/data/Describe.h"
#include "engine/scene/Behaviour.h"

/// Prevents the player from answering a dialog by accident, because he was still tapping when it appeared. For a moment
/// after the dialog has appeared, its object and all objects below ignore touches.
class UIQuestion : public Behaviour {
public:
    static constexpr float TOUCH_DELAY_SECONDS = 0.5f;  // how long a dialog that has just appeared ignores touches

    /// Returns whether an object accepts touches now. Returns false only if the object belongs to a dialog that has
    /// just appeared.
    static bool AcceptsTouches(const Object& touchedObject);
    /// Lets the dialog ignore touches for `TOUCH_DELAY_SECONDS` from now on. This happens automatically when it
    /// appears.
    void StartTouchDelay();

    void OnEnabled() override { StartTouchDelay(); }

private:
    float delayStartTime_ = 0;
    DESCRIBE(UIQuestion, ())
};
