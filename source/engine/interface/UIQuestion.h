#pragma once

#include "engine/data/Describe.h"
#include "engine/scene/Behaviour.h"

/// Protects a question whose answer spends, deletes or leaves something. For a moment after the question has appeared,
/// its object and everything below ignore touches. Otherwise a hasty second tap would answer it before it is read.
class UIQuestion : public Behaviour {
public:
    static constexpr float TOUCH_DELAY_SECONDS = 0.5f;  // how long a new question ignores touches

    /// Returns whether an object accepts touches now. This is always true for objects that belong to no question.
    static bool AcceptsTouches(const Object& touchedObject);
    /// Ignores touches for `TOUCH_DELAY_SECONDS` from now on. This happens automatically when the question appears.
    void StartTouchDelay();

    void OnEnabled() override { StartTouchDelay(); }

private:
    float delayStartTime_ = 0;
    DESCRIBE(UIQuestion, ())
};
