#pragma once

#include "engine/Engine.h"

class UISprite;

/// The dim screen behind panels that ask the player a question. There is only one. Each panel borrows it when it opens,
/// and moves it to its own depth.
class BlackScreenLoan : public Behaviour {
public:
    inline static Ref<BlackScreenLoan> instance;

    /// Fades the dim screen in or out, and moves it to the depth `z`.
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
