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

/// Closes a panel, then calls a function of `onCompleteTarget`. `onComplete` is the name of this function. If
/// `fadeOutDimScreen` is true, the dark layer behind the panel also fades out.
///
/// If `fadeOutDimScreen` is false and the panel opens again while it is closing, the function is not called.
void Close(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete,
           bool fadeOutDimScreen = false);
void Close(Object* container, Object* onCompleteTarget, const std::string& onComplete);
/// Closes a panel, then calls a function of `onCompleteTarget`. `onComplete` is the name of this function. It is not
/// called if the panel opens again while it is closing. The dark layer behind the panel does not change.
void CloseGameUI(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete);

}  // namespace UiOpenCloseController
