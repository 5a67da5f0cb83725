#pragma once

#include "engine/Engine.h"

/// The rolling credits. They scroll upwards endlessly while they are shown. A touch holds them and can drag them up and
/// down.
class CreditManager : public Behaviour {
public:
    /// Restarts the credits from the beginning.
    void Init();
    /// Stop and continue the scrolling while the player touches the credits.
    void PauseTweening() { bBegin = false; }
    void ResumeTweening() { bBegin = true; }
    /// Restarts the credits when the back button of the title screen is tapped.
    void OnButtonClick(Object* sender);

    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    float fInitY = -725, fFinalY = 765;  // the heights at which the credits start, and start again
    float fIncrement = 60;               // scrolling speed in units per second
    bool bBegin = false;                 // whether the credits are scrolling
    Ref<Object> dragPanel;
    Rect clipRangeReset;  // the clip range of the panel while it is not dragged
    DESCRIBE(CreditManager, (), fInitY, fFinalY, fIncrement, bBegin)
};

/// Receives the touches on the credits and pauses them.
class CreditDraggingControl : public Behaviour {
public:
    void OnPress(bool isTapDown);
    void OnCreated() override;

private:
    Ref<CreditManager> _creditManager;
    DESCRIBE(CreditDraggingControl, (), OnPress)
};
