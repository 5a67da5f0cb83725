#pragma once

#include "engine/data/Describe.h"
#include "engine/scene/Behaviour.h"

/// Something to be answered that spends, deletes or leaves: all that lies on its object or below it hears no finger
/// before it has stood for a moment. The second tap of a hasty finger was meant for what was there before.
class UIQuestion : public Behaviour {
public:
    static constexpr float MOMENT = 0.5f;  // seconds, whether the game is paused or not

    /// Whether a finger may press the object. True for whatever belongs to no question.
    static bool Listens(const Object& pressed);
    /// It is asked anew, though it was still there. Appearing asks by itself.
    void Ask();

    void OnEnabled() override { Ask(); }

private:
    float askedAt_ = 0;
    DESCRIBE(UIQuestion, ())
};
