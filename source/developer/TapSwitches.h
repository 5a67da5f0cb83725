#pragma once

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

// Hidden touch areas for developers. They react to the 21st tap, so that nobody uses them by accident.

/// A hidden touch area. Calls `Activate` after 21 taps.
class TapSwitch : public Behaviour, public Touchable {
public:
    void OnClick() override;

protected:
    static constexpr int REQUIRED_TAPS = 21;
    virtual void Activate() = 0;
    int currentTapCount = 0;
    DESCRIBE(TapSwitch, (), currentTapCount)
};

/// Shows the form for bug reports.
class TriggerBugReporter : public TapSwitch {
    void Activate() override;
    Ref<Object> target;
    DESCRIBE(TriggerBugReporter, (TapSwitch), target)
};

/// Opens the debug console.
class TriggerDebugger : public TapSwitch {
    void Activate() override;
    DESCRIBE(TriggerDebugger, (TapSwitch))
};

/// A hidden touch area. After 21 taps, shows a debug button and its label. From then on, each single tap shows them
/// again.
class UnlockDebugButton : public TapSwitch {
    void Activate() override;
    Ref<Object> target;
    DESCRIBE(UnlockDebugButton, (TapSwitch), target)
};
