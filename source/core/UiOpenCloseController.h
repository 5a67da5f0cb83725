#pragma once

#include <string>

#include "engine/Engine.h"

/// Opens a panel by scaling its content up, and closes it by scaling it down. The scaling runs in real time, and so
/// also while the game is paused.
namespace UiOpenCloseController {

constexpr float defaultTweenTime = 0.3f;

void Open(Object* container, vec3 endScale, float seconds = defaultTweenTime,
          TweenType easeType = TweenType::easeOutQuint, float delaySeconds = 0);
/// Opens a panel by scaling its content from `startScale` to `endScale`.
void Open(Object* container, vec3 startScale, vec3 endScale, float seconds, TweenType easeType, float delaySeconds);

/// Closes a panel, then calls the function of `onCompleteTarget` that is named `onComplete`. If `fadeOutDimScreen` is
/// true, the dark layer behind the panel also fades out. If it is false and the panel opens again while it is closing,
/// the function is not called.
void Close(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete,
           bool fadeOutDimScreen = false);
void Close(Object* container, Object* onCompleteTarget, const std::string& onComplete);
/// Closes a panel, then calls the function of `onCompleteTarget` that is named `onComplete`. Does not change the dark
/// layer behind the panel. If the panel opens again while it is closing, the function is not called.
void CloseGameUI(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete);

}  // namespace UiOpenCloseController
