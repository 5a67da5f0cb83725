#pragma once

#include <string>

#include "engine/Engine.h"

/// Common questions about the screen and the current frame.
namespace Instant {

// ---- the screen and its camera
float aspectRatio();     // height of the screen divided by its width
float aspectRatioRev();  // width of the screen divided by its height
float ScreenRatio();     // width of the screen divided by 1024 pixels, the width for which the interface is designed
bool IsHD();             // whether the interface has high resolution now; see `ZemHelper::IsHD` for whether it should
bool IsPhone5();         // always false, because the screen is at least 768 pixels high
bool IsPhone6();         // always false for the same reason
float CamOrthoSize();    // half the height of what the main camera shows, in world units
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
/// Despite its name, returns the options of a tween. `easeOrLoop` sets how the tween accelerates or how it repeats. The
/// tween starts after `delay` seconds. At its end, it calls the function named `onComplete` of the object
/// `onCompleteTarget`.
TweenOptions Hash(TweenType easeOrLoop = TweenType::notUsed, float delay = 0, const std::string& onComplete = {},
                  Object* onCompleteTarget = nullptr, const Argument& onCompleteParam = {});
TweenOptions Hash(TweenType easeOrLoop, const std::string& onComplete, Object* onCompleteTarget,
                  const Argument& onCompleteParam = {});
TweenOptions Hash(float delay, const std::string& onComplete = {}, Object* onCompleteTarget = nullptr,
                  const Argument& onCompleteParam = {});
TweenOptions Hash(const std::string& onComplete, Object* onCompleteTarget, const Argument& onCompleteParam = {});

/// Returns the options of a tween that runs in real time ("EST"), and so also while the game is paused. Takes the same
/// arguments as `Hash`.
template <class... Args>
TweenOptions HashEST(const Args&... args) {
    TweenOptions options = Hash(args...);
    options.isRealTime = true;
    return options;
}

/// Returns the options of a tween that repeats.
TweenOptions HashLoop(TweenType ease, TweenType loop);
TweenOptions HashLoop(float delay, TweenType ease, TweenType loop, const std::string& onComplete = {},
                      Object* onCompleteTarget = nullptr);
/// Returns the options of a tween that calls the function named `onUpdate` of the object `onUpdateTarget` at every
/// step.
TweenOptions HashUpdate(const std::string& onUpdate, Object* onUpdateTarget = nullptr,
                        const Argument& onUpdateParam = {});

}  // namespace Instant
