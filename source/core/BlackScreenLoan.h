#pragma once

#include "engine/Engine.h"

class UISprite;

/// The dim screen: a dark layer behind some panels of the menus, such as questions to the player. All these panels
/// share the dim screen. A panel that opens moves the dim screen directly behind itself.
class BlackScreenLoan : public Behaviour {
public:
    inline static Ref<BlackScreenLoan> instance;

    /// Fades the dim screen, the dark layer behind a panel, in or out, and sets its local z to `z`. Panels with a
    /// smaller z are in front of the dim screen.
    static void ShowBlackScreen(bool shouldShow, float z);
    /// Fades the dim screen in or out, and moves it directly behind `panel`.
    static void ShowBlackScreenBehind(const Object* panel, bool shouldShow);
    UISprite* BlackScreen() const { return _blackScreen; }
    /// Hides the dim screen at once.
    void UnactiveBlackScreen();

    void OnCreated() override;

private:
    Ref<UISprite> _blackScreen;
    DESCRIBE(BlackScreenLoan, (), _blackScreen, UnactiveBlackScreen)
};
