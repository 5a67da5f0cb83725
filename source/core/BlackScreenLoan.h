#pragma once

#include "engine/Engine.h"

class UISprite;

/// The dim screen behind panels that ask the player a question. All these panels share it, and each one moves it to its
/// own depth.
class BlackScreenLoan : public Behaviour {
public:
    inline static Ref<BlackScreenLoan> loan;

    static void ShowBlackScreen(bool isShow, float zAxis);
    /// Shows or hides the dim screen directly behind an open panel.
    static void ShowBehind(const Object* panel, bool isShow);
    UISprite* BlackScreen() const { return _blackScreen; }
    void UnactiveBlackScreen();

    void OnCreated() override;

private:
    Ref<UISprite> _blackScreen;
    DESCRIBE(BlackScreenLoan, (), _blackScreen, UnactiveBlackScreen)
};
