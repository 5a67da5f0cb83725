#include "menus/LevelLock.h"

#include "battle_ui/UiMainController.h"
#include "engine/interface/UILabel.h"
#include "menus/UiLevelSelectController.h"

DESCRIBED_BEHAVIOUR(LevelLock);

namespace {
constexpr float TIME_TO_READ = 3;
}

void LevelLock::OnClick() {
    if (!UiLevelSelectController::uiLevelSelect->CanOpenNewUI()) return;
    UiMainController::ShakeButton(object);
    if (telling) telling->OnDisabled();
    telling = this;
    Start(Tell());
}

Sequence LevelLock::Tell() {
    words->object->Active(true);
    co_await Seconds(TIME_TO_READ);
    words->object->Active(false);
}

void LevelLock::OnDisabled() {
    StopAll();
    words->object->Active(false);
}
