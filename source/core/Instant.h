#pragma once

#include <string>

#include "engine/Engine.h"

/// Shortcuts for tween options, and common questions about the screen.
namespace Instant {

// ---- tween options. When the tween has ended, the operation named `onComplete` is called on the target.
/// Returns options for a tween. `ease` may also be a loop type, such as pingPong.
TweenOptions Hash(TweenType easeOrLoop = TweenType::notUsed, float delay = 0, const std::string& onComplete = {},
                  Object* onCompleteTarget = nullptr, const Argument& onCompleteParam = {});
TweenOptions Hash(TweenType easeOrLoop, const std::string& onComplete, Object* onCompleteTarget,
                  const Argument& onCompleteParam = {});
TweenOptions Hash(float delay, const std::string& onComplete = {}, Object* onCompleteTarget = nullptr,
                  const Argument& onCompleteParam = {});
TweenOptions Hash(const std::string& onComplete, Object* onCompleteTarget, const Argument& onCompleteParam = {});

/// Takes the same arguments as `Hash`. The tween runs in real time, so it also runs while the game is paused.
template <class... Args>
TweenOptions HashEST(const Args&... args) {
    TweenOptions options = Hash(args...);
    options.useEstimatedTime = true;
    return options;
}

TweenOptions HashLoop(TweenType ease, TweenType loop);
TweenOptions HashLoop(float delay, TweenType ease, TweenType loop, const std::string& onComplete = {},
                      Object* onCompleteTarget = nullptr);
/// Returns options that call an operation at every step of the tween.
TweenOptions HashUpdate(const std::string& onUpdate, Object* onUpdateTarget = nullptr,
                        const Argument& onUpdateParam = {});

// ---- the screen and its camera
float aspectRatio();     // height divided by width
float aspectRatioRev();  // width divided by height
float ScreenRatio();     // screen pixels for each unit of the design
bool IsHD();             // whether fine art is shown; `ZemHelper::IsHD` tells whether it should be
bool IsPhone5();
bool IsPhone6();
float CamOrthoSize();
constexpr float CamOrthoSizeOri = 96;
/// Always 1: the sprites' camera shows the whole screen, pixel by pixel.
constexpr float spriteCamScale = 1;

/// A place out of sight, for objects that have to exist but must not be seen.
constexpr vec3 AssetHidePos{0, 0, -1000};
constexpr Color Purple{0.5f, 0.25f, 0.75f, 1};
/// Returns a seed that is made from the current date and time.
int RandomSeed();

// ---- for work that is not needed in every frame
/// True in every `interval`-th frame.
bool FrameCountReached(int interval);
/// True twice a second.
bool FrameCountReachedHalf();

}  // namespace Instant
