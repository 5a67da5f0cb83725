#include "core/SpriteWithText.h"

#include "core/Helper.h"
#include "engine/interface/UILabel.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(SpriteWithText);

/// Changes the picture of the badge. For example, the badge of an upgrade shows whether the player can buy the upgrade
/// (Available), cannot buy it yet (NotAvailable), or has to unlock it first (Locked).
void SpriteWithText::CurrentState(State value) {
    if (value == _currentState) return;
    const bool hasText = value == State::Available || value == State::NotAvailable;
    const bool hasSprite = value != State::Hide;
    const auto updateBadge = [&](const char* spriteName) {
        textLabel->Enabled(hasText);
        sprite->Enabled(hasSprite);
        Helper::ChangeSprite(sprite, spriteName);
    };
    switch (value) {
        case State::Hide:
            updateBadge(NOT_AVAILABLE_SPRITE_NAME);  // any picture, because the sprite is hidden
            break;
        case State::Available:
            updateBadge(AVAILABLE_SPRITE_NAME);
            break;
        case State::NotAvailable:
            updateBadge(NOT_AVAILABLE_SPRITE_NAME);
            break;
        case State::Locked:
            updateBadge(LOCKED_SPRITE_NAME);
            break;
        case State::Null:  // no state has been set yet
            break;
    }
    _currentState = value;
    OnStateChanged(this);
}

void SpriteWithText::Text(const std::string& value) {
    if (value.empty()) return CurrentState(State::Hide);
    textLabel->text = _text = value;
}

void SpriteWithText::SetTextAndState(const std::string& text, State state, ColorName colorName) {
    CurrentState(state);
    Text(text);
    if (const ColorManager* colors = ColorManager::Instance()) textLabel->color = colors->GetColorFor(colorName);
}
