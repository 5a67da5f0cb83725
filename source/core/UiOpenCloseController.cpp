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

/// Closes a panel by scaling its content down, then calls the target's function named `onComplete`.
void Close(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete,
           bool fadeOutDimScreen) {
    if (!fadeOutDimScreen) return CloseGameUI(container, seconds, onCompleteTarget, onComplete);

    Tween::CancelAll(container);
    const TweenOptions inRealTime{.ease = TweenType::easeInQuint, .isRealTime = true};
    Tween::Scale(container, vec3(0), seconds, inRealTime);

    // Then fade out the dim screen, the dark layer behind the panel.
    const Ref<UiMenuController> menuController = UiMenuController::uiMenu;
    menuController->CallLater([] { UiMenuController::BlackScreenFadeOut(); }, seconds);

    const auto callOnComplete = [target = Ref<Object>(onCompleteTarget), onComplete] {
        if (target) target->Call(onComplete);
    };
    menuController->CallLater(callOnComplete, RealSeconds(seconds + UiMenuController::BlackScreenTweenTime));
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
