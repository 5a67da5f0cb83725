#pragma once

#include <string>

#include "engine/Engine.h"

/// Opens a panel by scaling its content up, and closes it by scaling it down. Runs in real time, so it also works while
/// a battle is paused.
namespace UiOpenCloseController {

constexpr float defaultTweenTime = 0.3f;

void Open(Object* container, vec3 to, float time = defaultTweenTime, TweenType easeType = TweenType::easeOutQuint,
          float delay = 0);
/// The same, but the content starts with the scale `from` instead of its present scale.
void Open(Object* container, vec3 from, vec3 to, float time, TweenType easeType, float delay);

/// Closes the panel, then calls the operation `onComplete` on the target. The call is cancelled if the panel opens
/// again before that. With `fadeOut`, the dim screen fades out after the content, and the call comes last. It is then
/// not cancelled if the panel opens again.
void Close(Object* container, float time, Object* onCompleteTarget, const std::string& onComplete,
           bool fadeOut = false);
void Close(Object* container, Object* onCompleteTarget, const std::string& onComplete);
/// Like `Close` without `fadeOut`. For the panels of a battle.
void CloseGameUI(Object* container, float time, Object* onCompleteTarget, const std::string& onComplete);

}  // namespace UiOpenCloseController
