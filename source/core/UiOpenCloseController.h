#pragma once

#include <string>

#include "engine/Engine.h"

/// Opens a panel by scaling its content up, and closes it by scaling it down. Runs in real time, so it also works while
/// a battle is paused.
namespace UiOpenCloseController {

constexpr float defaultTweenTime = 0.3f;

void Open(Object* container, vec3 endScale, float seconds = defaultTweenTime,
          TweenType easeType = TweenType::easeOutQuint, float delaySeconds = 0);
/// The same, but the content starts with the scale `startScale` instead of its present scale.
void Open(Object* container, vec3 startScale, vec3 endScale, float seconds, TweenType easeType, float delaySeconds);

/// Closes the panel, then calls the operation `onComplete` on the target. If the panel opens again before that, the
/// call is cancelled. With `fadeOutDimScreen`, the dim screen fades out between the two, and the call is never
/// cancelled.
void Close(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete,
           bool fadeOutDimScreen = false);
void Close(Object* container, Object* onCompleteTarget, const std::string& onComplete);
/// Like `Close` without `fadeOutDimScreen`. For the panels of a battle.
void CloseGameUI(Object* container, float seconds, Object* onCompleteTarget, const std::string& onComplete);

}  // namespace UiOpenCloseController
