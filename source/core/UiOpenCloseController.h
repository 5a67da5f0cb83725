#pragma once

#include <string>

#include "engine/Engine.h"

/// Opens a panel by scaling its content up, and closes it by scaling it down. The scaling runs in real time, and so
/// also while the game is paused.
namespace UiOpenCloseController {

constexpr float defaultTweenTime = 0.3f;

void Open(Object* container, vec3 endScale, float seconds = defaultTweenTime,
          TweenType easeType = TweenType::easeOutQuint, float delaySeconds = 0);
/// Opens a panel. Its content starts with the scale `startScale` instead of its present scale.
void Open(Object* container, vec3 startScale, vec3 endScale, float seconds, TweenType easeType, float delaySeconds);

/// Closes a panel, then calls the function of `onCompleteTarget` that is named `onComplete`. With `fadeOutDimScreen`,
/// the dark layer behind the panel also fades out. Without `fadeOutDimScreen`, the function is not called if the panel
/// opens again before it has closed.
void Close(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete,
           bool fadeOutDimScreen = false);
void Close(Object* container, Object* onCompleteTarget, const std::string& onComplete);
/// Does the same as `Close` without `fadeOutDimScreen`.
void CloseGameUI(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete);

}  // namespace UiOpenCloseController
