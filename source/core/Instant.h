#pragma once

#include <string>

#include "engine/Engine.h"

/// Options for tweens in one line, and what is often asked of the screen.
namespace Instant {

// ---- tween options. `onComplete` is the name of an operation that the target hears when the tween has ended.
/// A kind that says how to repeat, such as pingPong, may stand in the ease's place.
TweenOptions Hash(TweenType ease = TweenType::notUsed, float delay = 0, const std::string& onComplete = {},
                  Object* onCompleteTarget = nullptr, const Argument& onCompleteParam = {});
TweenOptions Hash(TweenType ease, const std::string& onComplete, Object* onCompleteTarget,
                  const Argument& onCompleteParam = {});
TweenOptions Hash(float delay, const std::string& onComplete = {}, Object* onCompleteTarget = nullptr,
                  const Argument& onCompleteParam = {});
TweenOptions Hash(const std::string& onComplete, Object* onCompleteTarget, const Argument& onCompleteParam = {});

/// The same on real time: these tweens run while the game is paused.
template <class... Args>
TweenOptions HashEST(const Args&... args) {
    TweenOptions options = Hash(args...);
    options.useEstimatedTime = true;
    return options;
}

TweenOptions HashLoop(TweenType ease, TweenType loop);
TweenOptions HashLoop(float delay, TweenType ease, TweenType loop, const std::string& onComplete = {},
                      Object* onCompleteTarget = nullptr);
/// Calls an operation at every step.
TweenOptions HashUpdate(const std::string& onUpdate, Object* onUpdateTarget = nullptr,
                        const Argument& onUpdateParam = {});

// ---- the screen and its camera
float aspectRatio();     // height by width
float aspectRatioRev();  // width by height
float ScreenRatio();     // screen pixels for one of the design
bool IsHD();             // the fine art is shown; `ZemHelper::IsHD` says whether it should be
bool IsPhone5();
bool IsPhone6();
float CamOrthoSize();
constexpr float CamOrthoSizeOri = 96;
/// The sprites' camera always shows the whole screen, pixel by pixel.
constexpr float spriteCamScale = 1;

/// Where things wait that must exist, but not be seen.
constexpr vec3 AssetHidePos{0, 0, -1000};
constexpr Color Purple{0.5f, 0.25f, 0.75f, 1};
/// Another number at every moment.
int RandomSeed();

// ---- for what need not happen in every frame
bool FrameCountReached(int count);
/// Twice a second.
bool FrameCountReachedHalf();

}  // namespace Instant
