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

/// Called after 21 taps on a hidden area. Shows the debug button, which is `target`, and its text. If the button is
/// hidden later, the player needs only one more tap to show it again.
void UnlockDebugButton::Activate() {
    currentTapCount = REQUIRED_TAPS;  // the next tap does not count from 0 again
    if (!target) return;
    target->Active(true);
    if (UILabel* label = target->Get<UILabel>()) label->Enabled(true);
}
