#include "core/BlackScreenLoan.h"

#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(BlackScreenLoan);

namespace {
constexpr float LOAN_ALPHA = 0.5f;
constexpr float LOAN_FADE_TIME = 0.1f;
}  // namespace

void BlackScreenLoan::OnCreated() {
    loan = this;
    MainController::onSceneCloses.Add(this, &BlackScreenLoan::UnactiveBlackScreen);
    UnactiveBlackScreen();
}

void BlackScreenLoan::UnactiveBlackScreen() {
    if (_blackScreen) _blackScreen->object->Active(false);
}

void BlackScreenLoan::ShowBlackScreen(bool isShow, float zAxis) {
    const Ref<UISprite> screen = loan ? loan->_blackScreen : nullptr;
    if (!screen) return;
    Object* object = screen->object;
    object->Active(true);
    Helper::reposLocalZ(object, zAxis);
    // A fade-out that is still running would deactivate the screen again.
    Tween::CancelAll(object);
    loan->CancelCalls();
    Helper::AlphaTween(screen, isShow ? 0 : LOAN_ALPHA, isShow ? LOAN_ALPHA : 0, LOAN_FADE_TIME);
    if (!isShow) loan->CallLater(&BlackScreenLoan::UnactiveBlackScreen, LOAN_FADE_TIME);
}

void BlackScreenLoan::ShowBehind(const Object* panel, bool isShow) {
    ShowBlackScreen(isShow, panel->LocalPosition().z + 1);
}
