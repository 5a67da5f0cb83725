#include "core/BlackScreenLoan.h"

#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(BlackScreenLoan);

namespace {
constexpr float SHARED_SCREEN_ALPHA = 0.5f;
constexpr float SHARED_SCREEN_FADE_SECONDS = 0.1f;
}  // namespace

void BlackScreenLoan::OnCreated() {
    instance = this;
    MainController::onSceneCloses.Add(this, &BlackScreenLoan::UnactiveBlackScreen);
    UnactiveBlackScreen();
}

void BlackScreenLoan::UnactiveBlackScreen() {
    if (_blackScreen) _blackScreen->object->Active(false);
}

/// Fades the dim screen in or out. Several panels share it, so the dim screen moves to the depth `z`, behind the
/// present panel.
void BlackScreenLoan::ShowBlackScreen(bool shouldShow, float z) {
    const Ref<UISprite> screen = instance ? instance->_blackScreen : nullptr;
    if (!screen) return;
    Object* screenObject = screen->object;
    screenObject->Active(true);
    Helper::reposLocalZ(screenObject, z);
    // A fade-out that is still running would deactivate the screen again.
    Tween::CancelAll(screenObject);
    instance->CancelCalls();
    const float startAlpha = shouldShow ? 0 : SHARED_SCREEN_ALPHA, endAlpha = shouldShow ? SHARED_SCREEN_ALPHA : 0;
    Helper::AlphaTween(screen, startAlpha, endAlpha, SHARED_SCREEN_FADE_SECONDS);
    if (!shouldShow) instance->CallLater(&BlackScreenLoan::UnactiveBlackScreen, SHARED_SCREEN_FADE_SECONDS);
}

void BlackScreenLoan::ShowBlackScreenBehind(const Object* panel, bool shouldShow) {
    ShowBlackScreen(shouldShow, panel->LocalPosition().z + 1);
}
