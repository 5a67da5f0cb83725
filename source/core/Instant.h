#pragma once

#include <string>

#include "engine/Engine.h"

/// Common questions about the screen and the current frame.
namespace Instant {

// ---- the screen and its camera
float aspectRatio();     // height of the screen divided by its width
float aspectRatioRev();  // width of the screen divided by its height
float ScreenRatio();     // width of the screen divided by 1024 pixels, the width for which the interface is designed
/// Whether the interface shows high-resolution pictures now. The game decides this with `ZemHelper::IsHD`.
bool IsHD();
/// Whether the screen has 1136 x 640 pixels. Always false, because `Screen::Height` is at least 768.
bool IsPhone5();
/// Whether the screen is 750 pixels high. Always false, because `Screen::Height` is at least 768.
bool IsPhone6();
float CamOrthoSize();  // half the height of what the main camera shows, in world units
constexpr float CamOrthoSizeOri = 96;
/// Not used yet.
constexpr float spriteCamScale = 1;

/// A position out of sight, for objects that have to exist but must not be seen.
constexpr vec3 AssetHidePos{0, 0, -1000};
constexpr Color Purple{0.5f, 0.25f, 0.75f, 1};
/// Returns a seed that is made from the current date and time.
int RandomSeed();

// ---- for work that is not needed in every frame
/// Returns true in every frame whose number is a multiple of `interval`.
bool FrameCountReached(int interval);
/// Returns true in one frame of each half second.
bool FrameCountReachedHalf();

// ---- for later: tween options as functions. `TweenOptions` does the same with names.
/// Returns the options of a tween, which changes a value gradually. `easeOrLoop` sets how the speed of the change
/// varies, or how the change repeats. `delay` is in seconds. At the end, the function of `onCompleteTarget` that is
/// named `onComplete` is called.
TweenOptions Hash(TweenType easeOrLoop = TweenType::notUsed, float delay = 0, const std::string& onComplete = {},
                  Object* onCompleteTarget = nullptr, const Argument& onCompleteParam = {});
TweenOptions Hash(TweenType easeOrLoop, const std::string& onComplete, Object* onCompleteTarget,
                  const Argument& onCompleteParam = {});
TweenOptions Hash(float delay, const std::string& onComplete = {}, Object* onCompleteTarget = nullptr,
                  const Argument& onCompleteParam = {});
TweenOptions Hash(const std::string& onComplete, Object* onCompleteTarget, const Argument& onCompleteParam = {});

/// Returns the options of a tween, which changes a value gradually. This tween continues while the game is paused. The
/// arguments are those of `Hash`.
template <class... Args>
TweenOptions HashEST(const Args&... args) {
    TweenOptions options = Hash(args...);
    options.isRealTime = true;
    return options;
}

/// Returns the options of a tween, which changes a value gradually. `ease` sets how the speed of the change varies, and
/// `loop` how the change repeats.
TweenOptions HashLoop(TweenType ease, TweenType loop);
TweenOptions HashLoop(float delay, TweenType ease, TweenType loop, const std::string& onComplete = {},
                      Object* onCompleteTarget = nullptr);
/// Returns the options of a tween, which changes a value gradually. The tween calls a function in every frame:
/// `onUpdate` is the function's name, and `onUpdateTarget` the object that has the function. If the object is null,
/// nothing is called.
TweenOptions HashUpdate(const std::string& onUpdate, Object* onUpdateTarget = nullptr,
                        const Argument& onUpdateParam = {});

}  // namespace Instant
