#include "menus/LevelLock.h"

#include "battle_ui/UiMainController.h"
#include "engine/interface/UILabel.h"
#include "menus/UiLevelSelectController.h"

DESCRIBED_BEHAVIOUR(LevelLock);

namespace {
constexpr float UNLOCK_HINT_SECONDS = 3;
}

void LevelLock::OnClick() {
    if (!UiLevelSelectController::uiLevelSelect->CanOpenNewUI()) return;
    UiMainController::ShakeButton(object);
    if (lockWithVisibleHint) lockWithVisibleHint->OnDisabled();
    lockWithVisibleHint = this;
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
