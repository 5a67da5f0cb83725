#include "core/UiAnimateController.h"

#include <algorithm>

#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "engine/draw/Screen.h"
#include "engine/interface/UISprite.h"
#include "engine/sound/Sound.h"

DESCRIBED_BEHAVIOUR(UiAnimateController);

// ---- the animations

/// Calculates the durations. With `useAutoFrame`, also fills the list of frames with numbered images: "star_2" to
/// "star_12" if `frameStart` is 2 and `frameCount` is 13.
void UiSpriteAnim::Prepare() {
    if (useAutoFrame) {
        frames.clear();
        // `frameCount` counts all images from number 0 on, also those before `frameStart`.
        for (int number = frameStart; number < frameCount; ++number)
            frames.push_back(framePrefix + std::to_string(number));
    }
    singleTime = fps > 0 ? 1 / fps : 0;
    time = static_cast<float>(frames.size()) * singleTime;
    idleFrame = std::clamp(idleFrame, 0, std::max(static_cast<int>(frames.size()) - 1, 0));
}

const UiSpriteAnim::PlaySoundOnFrame* UiSpriteAnim::GetSoundOnFrame(int frame) const {
    return Helper::FindByMember(playSoundOnFrames, &PlaySoundOnFrame::frame, frame);
}
const UiSpriteAnim::FrameFeature* UiSpriteAnim::GetFrameFeat(int frame, bool isPhone6) const {
    return Helper::FindByMember(isPhone6 ? frameFeatures6 : frameFeatures, &FrameFeature::frame, frame);
}

namespace {
/// Returns the factor by which a sprite is larger than its image on this screen, or 0 if it has the size of the image.
float ScaleOnThisScreen(const UiSpriteAnim& anim) {
    constexpr int TABLET_WIDTH = 1024;
    if (Instant::IsPhone5() || Instant::IsPhone6()) return anim.resizeOnChangePhone6;
    return Instant::IsHD() || Screen::Width() == TABLET_WIDTH ? anim.resizeOnChangeHD : anim.resizeOnChange;
}
}  // namespace

// ---- playing them

void UiAnimateController::OnCreated() {
    for (UiSpriteAnim& anim : anims) anim.Prepare();
}
void UiAnimateController::OnEnabled() {
    if (playOnAwake) Play(loop);
}
void UiAnimateController::OnDisabled() { Stop(); }

int UiAnimateController::Find(std::string_view name) const {
    for (std::size_t i = 0; i < anims.size(); ++i)
        if (anims[i].name == name) return static_cast<int>(i);
    return NONE;
}
const UiSpriteAnim* UiAnimateController::GetAnim(std::string_view name) const {
    const int animIndex = Find(name);
    return animIndex == NONE ? nullptr : &anims[animIndex];
}
UISprite* UiAnimateController::Sprite() {
    if (!_sprite) _sprite = object->Get<UISprite>();
    return _sprite;
}

void UiAnimateController::Play(bool shouldLoop) {
    Stop();
    if (!anims.empty() && !anims.front().frames.empty()) StartAnimation(0, 0, shouldLoop);
}

/// Plays an animation, beginning with the frame `startFrame`. Returns the seconds until its end, or 0 if there is no
/// such animation.
float UiAnimateController::Play(std::string_view name, int startFrame, bool shouldLoop) {
    Stop();
    const int animIndex = Find(name);
    if (animIndex == NONE || anims[animIndex].frames.empty()) {
        Log::Warning("No such animation: {}", name);
        return 0;
    }
    StartAnimation(animIndex, startFrame, shouldLoop);
    const UiSpriteAnim& anim = anims[animIndex];
    const float skippedShare = static_cast<float>(startFrame) / static_cast<float>(anim.frames.size());
    return anim.time * (1 - skippedShare);
}

void UiAnimateController::PlayAndHideOnEnd() {
    Play(/*shouldLoop=*/false);
    disableSpriteOnEnd = true;
}

void UiAnimateController::Stop() {
    index = NONE;
    _isPlaying = false;
    CancelCalls();
}

void UiAnimateController::Idle(std::string_view name) {
    if (!CurrentAnim() || CurrentAnim()->name != name) currentAnim = Find(name);
    const UiSpriteAnim* anim = CurrentAnim();
    if (anim && !anim->frames.empty()) Helper::ChangeSprite(Sprite(), anim->frames[anim->idleFrame]);
}

/// Shows the frame `startFrame` at once. The following frames are shown when they are due.
void UiAnimateController::StartAnimation(int animIndex, int startFrame, bool shouldLoop) {
    currentAnim = animIndex;
    index = startFrame - 1;  // `ShowNextFrame` adds 1
    nextFrameTime = Time::Now();
    _isLoop = shouldLoop;
    _isPlaying = true;
    ShowNextFrame();
}

/// Shows the next image and plays its sound. Then waits until the image after it is due.
void UiAnimateController::ShowNextFrame() {
    const UiSpriteAnim& anim = *CurrentAnim();
    ++index;
    const bool hasEnded = index >= static_cast<int>(anim.frames.size());
    if (hasEnded) {
        if (!_isLoop) {
            if (disableSpriteOnEnd) Sprite()->Enabled(false);
            disableSpriteOnEnd = false;
            return Stop();
        }
        index = 0;
    }

    if (const auto* sound = anim.GetSoundOnFrame(index)) MainController::PlayAudio_SoundEffect_UI(sound->sound);
    Helper::ChangeSprite(Sprite(), anim.frames[index]);  // gives the sprite the size of the image
    if (const float scale = ScaleOnThisScreen(anim); scale > 0)
        Sprite()->object->LocalScale(Sprite()->object->LocalScale() * scale);

    nextFrameTime += anim.singleTime;  // counts from the planned time, so that delays do not add up
    CallLater(&UiAnimateController::ShowNextFrame, nextFrameTime - Time::Now());
}
