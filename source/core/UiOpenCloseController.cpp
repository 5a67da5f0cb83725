#include "core/UiOpenCloseController.h"

#include "core/UiMenuController.h"
#include "engine/time/Tween.h"

namespace UiOpenCloseController {

void Open(Object* container, vec3 endScale, float seconds, TweenType easeType, float delaySeconds) {
    Tween::CancelAll(container);
    Tween::Scale(container, endScale, seconds, {.ease = easeType, .delay = delaySeconds, .isRealTime = true});
}

void Open(Object* container, vec3 startScale, vec3 endScale, float seconds, TweenType easeType, float delaySeconds) {
    container->LocalScale(startScale);
    Open(container, endScale, seconds, easeType, delaySeconds);
}

/// Closes a panel by scaling its content down, then calls the target's function named `onComplete`. With
/// `fadeOutDimScreen`, the dark layer behind the panel fades out before this call.
void Close(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete,
           bool fadeOutDimScreen) {
    if (!fadeOutDimScreen) return CloseGameUI(container, seconds, onCompleteTarget, onComplete);

    // First, the content shrinks.
    Tween::CancelAll(container);
    Tween::Scale(container, vec3(0), seconds, {.ease = TweenType::easeInQuint, .isRealTime = true});

    // Then the dark layer fades out.
    const Ref<UiMenuController> menuController = UiMenuController::uiMenu;
    menuController->CallLater([] { UiMenuController::BlackScreenFadeOut(); }, seconds);

    // When both have ended, the target's function is called, unless the target has been deleted.
    const float secondsUntilEnd = seconds + UiMenuController::BlackScreenTweenTime;
    const auto callOnComplete = [target = Ref<Object>(onCompleteTarget), onComplete] {
        if (target) target->Call(onComplete);
    };
    menuController->CallLater(callOnComplete, RealSeconds(secondsUntilEnd));
}

void Close(Object* container, Object* onCompleteTarget, const std::string& onComplete) {
    Close(container, defaultTweenTime, onCompleteTarget, onComplete);
}

void CloseGameUI(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete) {
    Tween::CancelAll(container);
    Tween::Scale(container, vec3(0), seconds,
                 {.ease = TweenType::easeInQuint,
                  .isRealTime = true,
                  .onComplete = onComplete,
                  .onCompleteTarget = onCompleteTarget});
}

}  // namespace UiOpenCloseController
