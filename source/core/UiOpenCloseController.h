#pragma once

#include <string>

#include "engine/Engine.h"

/// Shows a panel's content growing from nothing, and lets it shrink again. Runs on real time, so a paused battle can
/// still open its menu.
namespace UiOpenCloseController {

constexpr float defaultTweenTime = 0.3f;

void Open(Object* container, vec3 to, float time = defaultTweenTime, TweenType easeType = TweenType::easeOutQuint,
          float delay = 0);
/// Begins at another size than it has.
void Open(Object* container, vec3 from, vec3 to, float time, TweenType easeType, float delay);

/// Calls an operation of the target by name when the content has gone; opening it again before that takes the call
/// back. With `fadeOut` the dim screen behind the panel goes after the content, and the call comes after both.
void Close(Object* container, float time, Object* onCompleteTarget, const std::string& onComplete,
           bool fadeOut = false);
void Close(Object* container, Object* onCompleteTarget, const std::string& onComplete);
/// The same for the panels of a battle.
void CloseGameUI(Object* container, float time, Object* onCompleteTarget, const std::string& onComplete);

}  // namespace UiOpenCloseController
