#include "developer/TapSwitches.h"

#include "core/Helper.h"
#include "developer/DebugConsole.h"
#include "engine/interface/UILabel.h"

DESCRIBED_BEHAVIOUR(TapSwitch);
DESCRIBED_BEHAVIOUR(TriggerBugReporter);
DESCRIBED_BEHAVIOUR(TriggerDebugger);
DESCRIBED_BEHAVIOUR(UnlockDebugButton);

void TapSwitch::OnClick() {
    if (++currentTapCount < TAPS) return;
    currentTapCount = 0;
    Fire();
}

void TriggerBugReporter::Fire() { Helper::SetActive(target, true); }

void TriggerDebugger::Fire() { DebugConsole::Open(); }

void UnlockDebugButton::Fire() {
    currentTapCount = TAPS;
    if (!target) return;
    target->Active(true);
    if (UILabel* word = target->Get<UILabel>()) word->Enabled(true);
}
