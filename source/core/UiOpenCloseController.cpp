#include "core/UiOpenCloseController.h"

#include "core/Instant.h"
#include "core/UiMenuController.h"

namespace UiOpenCloseController {

void Open(Object* container, vec3 to, float time, TweenType easeType, float delay) {
    Tween::CancelAll(container);
    Tween::Scale(container, to, time, Instant::HashEST(easeType, delay));
}

void Open(Object* container, vec3 from, vec3 to, float time, TweenType easeType, float delay) {
    container->LocalScale(from);
    Open(container, to, time, easeType, delay);
}

void Close(Object* container, float time, Object* onCompleteTarget, const std::string& onComplete, bool fadeOut) {
    if (!fadeOut) return CloseGameUI(container, time, onCompleteTarget, onComplete);

    Tween::CancelAll(container);
    Tween::Scale(container, vec3(0), time, Instant::HashEST(TweenType::easeInQuint));
    const Ref<UiMenuController> menus = UiMenuController::uiMenu;
    menus->CallLater([] { UiMenuController::BlackScreenFadeOut(); }, time);
    // The call belongs to `menus`, so that it is not cancelled if the panel opens again meanwhile.
    const auto report = [target = Ref<Object>(onCompleteTarget), onComplete] {
        if (target) target->Call(onComplete);
    };
    menus->CallLater(report, RealSeconds(time + UiMenuController::BlackScreenTweenTime));
}

void Close(Object* container, Object* onCompleteTarget, const std::string& onComplete) {
    Close(container, defaultTweenTime, onCompleteTarget, onComplete);
}

void CloseGameUI(Object* container, float time, Object* onCompleteTarget, const std::string& onComplete) {
    Tween::CancelAll(container);
    Tween::Scale(container, vec3(0), time, Instant::HashEST(TweenType::easeInQuint, onComplete, onCompleteTarget));
}

}  // namespace UiOpenCloseController
