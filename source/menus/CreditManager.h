#pragma once

#include "engine/Engine.h"

/// The roll of credits: it climbs without end while it is shown. A finger holds it, and may move it up and down.
class CreditManager : public Behaviour {
public:
    /// Begins the roll anew.
    void Init();
    void PauseTweening() { bBegin = false; }
    void ResumeTweening() { bBegin = true; }
    void OnButtonClick(Object* sender);

    void OnStarted() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    float fInitY = -725, fFinalY = 765;
    float fIncrement = 60;  // units a second
    bool bBegin = false;
    Ref<Object> dragPanel;
    Rect clipRangeReset;
    DESCRIBE(CreditManager, (), fInitY, fFinalY, fIncrement, bBegin)
};

/// Takes the finger that holds the roll.
class CreditDraggingControl : public Behaviour {
public:
    void OnPress(bool isTapDown);
    void OnCreated() override;

private:
    Ref<CreditManager> _creditManager;
    DESCRIBE(CreditDraggingControl, (), OnPress)
};
