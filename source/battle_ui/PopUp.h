#pragma once

#include "core/Helper.h"
#include "engine/time/Tween.h"

/// Animations with which the parts of a panel appear at the end of a battle.
namespace PopUp {

/// Makes a part appear: its scale grows from `startShare` of `size` to the full `size`, with a small overshoot.
inline void Grow(Object* part, vec3 size, float startShare, float durationSeconds) {
    Tween::CancelAll(part);
    part->LocalScale(size * startShare);
    Tween::Scale(part, size, durationSeconds, {.ease = TweenType::easeOutBack});
}

/// Unrolls a paper scroll of the panel: stretches `paper` to its full height, with a small overshoot. Calls `onDone` at
/// the end.
inline void Unroll(Object* paper, TweenType ease, std::function<void()> onDone = {}) {
    Tween::CancelAll(paper);
    Helper::rescaleY(paper, 0.8f);
    Tween::ScaleY(paper, 1.1f, 0.1f, {.ease = ease});
    TweenOptions options{.ease = ease, .delay = 0.1f};
    options.then = std::move(onDone);
    Tween::ScaleY(paper, 1, 0.2f, options);
}

}  // namespace PopUp
