#pragma once

#include "engine/Engine.h"

class UISprite;

/// The one dim screen that questions borrow, at the depth that they need.
class BlackScreenLoan : public Behaviour {
public:
    inline static Ref<BlackScreenLoan> loan;

    static void ShowBlackScreen(bool isShow, float zAxis);
    /// Right behind an open panel.
    static void ShowBehind(const Object* panel, bool isShow);
    UISprite* BlackScreen() const { return _blackScreen; }
    void UnactiveBlackScreen();

    void OnCreated() override;

private:
    Ref<UISprite> _blackScreen;
    DESCRIBE(BlackScreenLoan, (), _blackScreen, UnactiveBlackScreen)
};
