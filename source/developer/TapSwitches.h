#pragma once

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

// Hidden places of a developer's layout. Nobody taps the same empty place 21 times by accident.

class TapSwitch : public Behaviour, public Touchable {
public:
    void OnClick() override;

protected:
    static constexpr int TAPS = 21;
    virtual void Fire() = 0;
    int currentTapCount = 0;
    DESCRIBE(TapSwitch, (), currentTapCount)
};

/// Shows the form for reports of faults.
class TriggerBugReporter : public TapSwitch {
    void Fire() override;
    Ref<Object> target;
    DESCRIBE(TriggerBugReporter, (TapSwitch), target)
};

/// Opens the console.
class TriggerDebugger : public TapSwitch {
    void Fire() override;
    DESCRIBE(TriggerDebugger, (TapSwitch))
};

/// Shows a button with its word; from then on every tap does.
class UnlockDebugButton : public TapSwitch {
    void Fire() override;
    Ref<Object> target;
    DESCRIBE(UnlockDebugButton, (TapSwitch), target)
};
