#pragma once

#include "engine/Engine.h"

/// The rolling credits. They scroll upwards endlessly while they are shown. A touch holds them and can drag them up and
/// down.
class CreditManager : public Behaviour {
public:
    /// Restarts the credits from the beginning.
    void Init();
    void PauseTweening() { bBegin = false; }
    void ResumeTweening() { bBegin = true; }
    void OnButtonClick(Object* sender);

    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    float fInitY = -725, fFinalY = 765;
    float fIncrement = 60;  // units per second
    bool bBegin = false;
    Ref<Object> dragPanel;
    Rect clipRangeReset;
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
