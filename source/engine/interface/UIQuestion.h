#pragma once

#include "engine/data/Describe.h"
#include "engine/scene/Behaviour.h"

/// A question whose answer spends, deletes or leaves something. For a moment after it has appeared, its object and
/// everything below it ignore touches. Otherwise the second tap of a hasty player would answer the question unread.
class UIQuestion : public Behaviour {
public:
    static constexpr float TOUCH_DELAY_SECONDS = 0.5f;  // of real time

    /// Returns whether an object accepts touches now. Always true for objects that do not belong to a question.
    static bool AcceptsTouches(const Object& touchedObject);
    /// Ignores touches for this time again, although the question is visible already. Called automatically when the
    /// question appears.
    void StartTouchDelay();

    void OnEnabled() override { StartTouchDelay(); }

private:
    float delayStartTime_ = 0;
    DESCRIBE(UIQuestion, ())
};
