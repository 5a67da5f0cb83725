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

void UiSpriteAnim::Prepare() {
    if (useAutoFrame) {
        frames.clear();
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
/// Returns the factor by which a sprite is larger than its picture on this screen.
float SizeOnThisScreen(const UiSpriteAnim& anim) {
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
    const int found = Find(name);
    return found == NONE ? nullptr : &anims[found];
}
UISprite* UiAnimateController::Sprite() {
    if (!_sprite) _sprite = object->Get<UISprite>();
    return _sprite;
}

void UiAnimateController::Play(bool loop) {
    Stop();
    if (!anims.empty() && !anims.front().frames.empty()) Begin(0, 0, loop);
}

float UiAnimateController::Play(std::string_view name, int startIndex, bool loop) {
    Stop();
    const int found = Find(name);
    if (found == NONE || anims[found].frames.empty()) {
        Log::Warning("No such animation: {}", name);
        return 0;
    }
    Begin(found, startIndex, loop);
    const UiSpriteAnim& anim = anims[found];
    return anim.time * (1 - static_cast<float>(startIndex) / static_cast<float>(anim.frames.size()));
}

void UiAnimateController::PlayAndHideOnEnd() {
    Play(false);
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

void UiAnimateController::Begin(int anim, int startIndex, bool loop) {
    currentAnim = anim;
    index = startIndex - 1;
    nextFrameAt = Time::Now();
    _isLoop = loop;
    _isPlaying = true;
    ShowNextFrame();
}

void UiAnimateController::ShowNextFrame() {
    const UiSpriteAnim& anim = *CurrentAnim();
    if (++index >= static_cast<int>(anim.frames.size())) {
        if (!_isLoop) {
            if (disableSpriteOnEnd) Sprite()->Enabled(false);
            disableSpriteOnEnd = false;
            return Stop();
        }
        index = 0;
    }
    if (const auto* sound = anim.GetSoundOnFrame(index)) MainController::PlayAudio_SoundEffect_UI(sound->sound);
    Helper::ChangeSprite(Sprite(), anim.frames[index]);
    if (const float size = SizeOnThisScreen(anim); size > 0)
        Sprite()->object->LocalScale(Sprite()->object->LocalScale() * size);

    // Counts from the time when this frame was due, not from now. Otherwise every frame would be shown a little too
    // long.
    nextFrameAt += anim.singleTime;
    CallLater(&UiAnimateController::ShowNextFrame, nextFrameAt - Time::Now());
}
