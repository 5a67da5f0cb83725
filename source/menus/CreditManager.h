#pragma once

#include "engine/Engine.h"

/// The rolling credits. They scroll upwards endlessly while they are shown. While the player touches them, they pause
/// and can be dragged up and down.
class CreditManager : public Behaviour {
public:
    /// Restarts the credits from the beginning.
    void Init();
    /// Pauses the scrolling, because the player touches the credits.
    void PauseTweening() { bBegin = false; }
    /// Continues the scrolling when the touch has ended.
    void ResumeTweening() { bBegin = true; }
    /// Called when the back button of the title screen is tapped. While the credits are still sliding into view, the
    /// tap does not close them, but starts them again from the beginning.
    void OnButtonClick(Object* sender);

    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    float fInitY = -725;    // local y of the credits when they start
    float fFinalY = 765;    // local y at which they have scrolled out of sight, and start again
    float fIncrement = 60;  // scrolling speed in units per second
    bool bBegin = false;    // whether the credits are scrolling; false while the player touches them
    Ref<Object> dragPanel;  // the parent of the credits; a touch drags this parent
    Rect clipRangeReset;    // the usual visible area of `dragPanel`, restored after a touch has moved it
    DESCRIBE(CreditManager, (), fInitY, fFinalY, fIncrement, bBegin)
};

/// Pauses the credits while the player touches them.
class CreditDraggingControl : public Behaviour {
public:
    void OnPress(bool isTapDown);
    void OnCreated() override;

private:
    Ref<CreditManager> _creditManager;
    DESCRIBE(CreditDraggingControl, (), OnPress)
};
