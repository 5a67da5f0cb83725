#include "developer/TapSwitches.h"

#include "core/Helper.h"
#include "developer/DebugConsole.h"
#include "engine/interface/UILabel.h"

DESCRIBED_BEHAVIOUR(TapSwitch);
DESCRIBED_BEHAVIOUR(TriggerBugReporter);
DESCRIBED_BEHAVIOUR(TriggerDebugger);
DESCRIBED_BEHAVIOUR(UnlockDebugButton);

void TapSwitch::OnClick() {
    if (++currentTapCount < REQUIRED_TAPS) return;
    currentTapCount = 0;
    Activate();
}

/// Shows the form for bug reports, which is `target`.
void TriggerBugReporter::Activate() { Helper::SetActive(target, true); }

void TriggerDebugger::Activate() { DebugConsole::Open(); }

/// Shows the debug button, which is `target`, and its text.
void UnlockDebugButton::Activate() {
    currentTapCount = REQUIRED_TAPS;  // so that each further tap calls this function again
    if (!target) return;
    target->Active(true);
    if (UILabel* label = target->Get<UILabel>()) label->Enabled(true);
}
