#include "core/Instant.h"

#include <algorithm>

#include "core/Const.h"
#include "core/Helper.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"

namespace Instant {

// ---- tween options

/// Returns the options of a tween. `easeOrLoop` sets how the tween's speed changes, or how the tween repeats. At its
/// end, the tween calls the function named `onComplete` of the target.
TweenOptions Hash(TweenType easeOrLoop, float delay, const std::string& onComplete, Object* onCompleteTarget,
                  const Argument& onCompleteParam) {
    TweenOptions options;
    // The loop types are `punch`, `once`, `clamp` and `pingPong`.
    const bool isLoopType = easeOrLoop >= TweenType::punch && easeOrLoop <= TweenType::pingPong;
    if (isLoopType)
        options.loopType = easeOrLoop;
    else
        options.ease = easeOrLoop;
    options.delay = std::max(delay, 0.0f);
    if (onComplete.empty()) return options;
    options.onComplete = onComplete;
    options.onCompleteTarget = onCompleteTarget;
    options.onCompleteParam = onCompleteParam;
    return options;
}
TweenOptions Hash(TweenType easeOrLoop, const std::string& onComplete, Object* onCompleteTarget,
                  const Argument& onCompleteParam) {
    return Hash(easeOrLoop, 0, onComplete, onCompleteTarget, onCompleteParam);
}
TweenOptions Hash(float delay, const std::string& onComplete, Object* onCompleteTarget,
                  const Argument& onCompleteParam) {
    return Hash(TweenType::notUsed, delay, onComplete, onCompleteTarget, onCompleteParam);
}
TweenOptions Hash(const std::string& onComplete, Object* onCompleteTarget, const Argument& onCompleteParam) {
    return Hash(TweenType::notUsed, 0, onComplete, onCompleteTarget, onCompleteParam);
}

/// Returns the options of a tween that repeats.
TweenOptions HashLoop(TweenType ease, TweenType loop) { return HashLoop(/*delay=*/0, ease, loop); }
TweenOptions HashLoop(float delay, TweenType ease, TweenType loop, const std::string& onComplete,
                      Object* onCompleteTarget) {
    TweenOptions options = Hash(delay, onComplete, onCompleteTarget);
    options.ease = ease;
    options.loopType = loop;
    return options;
}

/// Returns the options of a tween that calls the function named `onUpdate` of the target at every step.
TweenOptions HashUpdate(const std::string& onUpdate, Object* onUpdateTarget, const Argument& onUpdateParam) {
    TweenOptions options;
    if (onUpdate.empty()) {
        Log::Error("'onUpdate' cannot be null");
        return options;
    }
    options.onUpdate = onUpdate;
    options.onUpdateTarget = onUpdateTarget;
    options.onUpdateParam = onUpdateParam;
    return options;
}

// ---- the screen and its camera

/// Returns the screen's height divided by its width.
float aspectRatio() { return static_cast<float>(Screen::Height()) / Screen::Width(); }
float aspectRatioRev() { return static_cast<float>(Screen::Width()) / Screen::Height(); }
/// Returns the width of the screen in pixels, divided by the width of the interface's design.
float ScreenRatio() { return static_cast<float>(Screen::Width()) / Const::DESIGN_WIDTH; }
/// Whether the pictures of the interface are shown in high resolution now.
bool IsHD() { return Screen::ArtScale() == "2x"; }
// The next two functions ask for certain phones. Both always return false, because `Screen::Height` is at least 768.
bool IsPhone5() { return Screen::Width() == 1136 && Screen::Height() == 640; }
bool IsPhone6() { return Screen::Height() == 750; }
/// Returns half the height of what the main camera shows, in units.
float CamOrthoSize() {
    const Camera* camera = Camera::Main();
    return camera ? camera->orthographicSize : CamOrthoSizeOri;
}

int RandomSeed() {
    const DateTime now = Time::Calendar();
    return now.year + now.month + now.day + now.hour + now.minute + now.second + now.millisecond;
}

// ---- for work that is not needed in every frame

/// Returns true in every frame whose number is a multiple of `interval`.
bool FrameCountReached(int interval) { return Time::Frame() % std::max(interval, 1) == 0; }
/// Returns true in one frame of each half second.
bool FrameCountReachedHalf() { return FrameCountReached(Helper::round(Time::TargetFrameRate() / 2.0f)); }

}  // namespace Instant
