#pragma once

#include <string>

#include "core/ColorManager.h"
#include "engine/Engine.h"

class UILabel;
class UISprite;

/// A badge with a text, such as a price. It shows whether something is available, not available, or locked.
class SpriteWithText : public Behaviour {
public:
    /// What the badge shows. Null means that no state has been set yet.
    NESTED_ENUM(State, Null, Hide, Available, NotAvailable, Locked)

    static constexpr const char* AVAILABLE_SPRITE_NAME = "layer60_upgrade_starbg_on";
    static constexpr const char* NOT_AVAILABLE_SPRITE_NAME = "layer60_upgrade_starbg_off";
    static constexpr const char* LOCKED_SPRITE_NAME = "layer60_upgrade_lock";

    Event<SpriteWithText*> OnStateChanged;

    State CurrentState() const { return _currentState; }
    void CurrentState(State value);
    const std::string& Text() const { return _text; }
    /// Sets the text of the badge. An empty text hides the badge.
    void Text(const std::string& value);
    void SetTextAndState(const std::string& text, State state, ColorName colorName);

private:
    Ref<UISprite> sprite;
    Ref<UILabel> textLabel;
    State _currentState = State::Null;
    std::string _text;
    DESCRIBE(SpriteWithText, (), sprite, textLabel, _currentState, _text)
};
