#pragma once

#include "engine/Engine.h"

class UISprite;

/// The dim screen behind panels that ask the player a question. All these panels share it, and each one moves it to its
/// own depth.
class BlackScreenLoan : public Behaviour {
public:
    inline static Ref<BlackScreenLoan> instance;

    static void ShowBlackScreen(bool shouldShow, float z);
    /// Shows or hides the dim screen directly behind an open panel.
    static void ShowBlackScreenBehind(const Object* panel, bool shouldShow);
    UISprite* BlackScreen() const { return _blackScreen; }
    void UnactiveBlackScreen();

    void OnCreated() override;

private:
    Ref<UISprite> _blackScreen;
    DESCRIBE(BlackScreenLoan, (), _blackScreen, UnactiveBlackScreen)
};
