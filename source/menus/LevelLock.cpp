#include "menus/LevelLock.h"

#include "battle_ui/UiMainController.h"
#include "engine/interface/UILabel.h"
#include "menus/UiLevelSelectController.h"

DESCRIBED_BEHAVIOUR(LevelLock);

namespace {
constexpr float UNLOCK_HINT_SECONDS = 3;
}

/// Shows for a few seconds what unlocks the level. Only one lock shows its text at a time.
void LevelLock::OnClick() {
    if (!UiLevelSelectController::uiLevelSelect->CanOpenNewUI()) return;
    UiMainController::ShakeButton(object);
    if (lastTappedLock) lastTappedLock->OnDisabled();  // hides its text
    lastTappedLock = this;
    Start(ShowUnlockHint());
}

Sequence LevelLock::ShowUnlockHint() {
    words->object->Active(true);
    co_await Seconds(UNLOCK_HINT_SECONDS);
    words->object->Active(false);
}

void LevelLock::OnDisabled() {
    StopAll();
    words->object->Active(false);
}
