#pragma once

#include <string>

#include "engine/Engine.h"

/// Shortcuts for tween options, and common questions about the screen.
namespace Instant {

// ---- tween options
/// Returns the options of a tween. `easeOrLoop` sets how the tween accelerates or, if it is a loop type such as
/// pingPong, how it repeats. When the tween has ended, the operation named `onComplete` is called on the target.
TweenOptions Hash(TweenType easeOrLoop = TweenType::notUsed, float delay = 0, const std::string& onComplete = {},
                  Object* onCompleteTarget = nullptr, const Argument& onCompleteParam = {});
TweenOptions Hash(TweenType easeOrLoop, const std::string& onComplete, Object* onCompleteTarget,
                  const Argument& onCompleteParam = {});
TweenOptions Hash(float delay, const std::string& onComplete = {}, Object* onCompleteTarget = nullptr,
                  const Argument& onCompleteParam = {});
TweenOptions Hash(const std::string& onComplete, Object* onCompleteTarget, const Argument& onCompleteParam = {});

/// Returns the same options for a tween that runs in real time, and so also while the game is paused. Takes the same
/// arguments as `Hash`.
template <class... Args>
TweenOptions HashEST(const Args&... args) {
    TweenOptions options = Hash(args...);
    options.useEstimatedTime = true;
    return options;
}

/// Returns the options of a tween that repeats.
TweenOptions HashLoop(TweenType ease, TweenType loop);
TweenOptions HashLoop(float delay, TweenType ease, TweenType loop, const std::string& onComplete = {},
                      Object* onCompleteTarget = nullptr);
/// Returns the options of a tween that calls the operation named `onUpdate` at every step.
TweenOptions HashUpdate(const std::string& onUpdate, Object* onUpdateTarget = nullptr,
                        const Argument& onUpdateParam = {});

// ---- the screen and its camera
float aspectRatio();     // the screen's height divided by its width
float aspectRatioRev();  // the screen's width divided by its height, which is usually called its aspect ratio
float ScreenRatio();     // screen pixels for each unit of the design
bool IsHD();             // whether high-resolution art is shown; `ZemHelper::IsHD`: whether it should be
bool IsPhone5();
bool IsPhone6();
float CamOrthoSize();
constexpr float CamOrthoSizeOri = 96;
/// Always 1: the sprites' camera shows the whole screen, pixel by pixel.
constexpr float spriteCamScale = 1;

/// A position out of sight, for objects that have to exist but must not be seen.
constexpr vec3 AssetHidePos{0, 0, -1000};
constexpr Color Purple{0.5f, 0.25f, 0.75f, 1};
/// Returns a seed that is made from the current date and time.
int RandomSeed();

// ---- for work that is not needed in every frame
/// Returns true in one frame out of `interval` frames.
bool FrameCountReached(int interval);
/// Returns true in one frame of every half second.
bool FrameCountReachedHalf();

}  // namespace Instant
