#include "engine/draw/Animator.h"

#include <algorithm>
#include <cmath>

#include "engine/data/ContentCheck.h"
#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Particles.h"
#include "engine/time/Time.h"

DESCRIBED_BEHAVIOUR(AnimatedSprite);

static const bool animatorsChecked =
    ContentCheck::Add<AnimatedSprite>([](const AnimatedSprite& sprite, const auto& reportProblem) {
        if (!sprite.Collection() || sprite.clip.empty() || sprite.HasClip(sprite.clip)) return;
        std::vector<std::string> clips;
        for (const Clip& clip : sprite.Collection()->Clips()) clips.push_back(clip.name);
        reportProblem.At(sprite.clip, "the collection \"{}\" has no clip \"{}\"{}", sprite.CollectionName(),
                         sprite.clip, SuggestNearest(sprite.clip, clips));
    });

namespace {
constexpr double FRAME_TOLERANCE = 1e-4;  // in frames; for the rounding errors of many added times
}

std::vector<Animators::Playback>& Animators::Playbacks() {
    static std::vector<Playback> playbacks;
    return playbacks;
}

void Animators::Advance() {
    std::vector<Playback>& playbacks = Playbacks();
    const double seconds = Time::Delta();
    const std::uint64_t gameFrame = Time::Frame();
    for (std::size_t i = 0, count = playbacks.size(); i < count; ++i) {
        Playback& playback = playbacks[i];
        if (!playback.isPlaying || !playback.isSpriteOn || playback.isPaused) continue;
        if (playback.startGameFrame != gameFrame) playback.framePosition += seconds * playback.framesPerSecond;
        if (playback.framePosition + FRAME_TOLERANCE >= playback.nextFrame) ShowDueFrames(i);
    }
    Particles::Advance();
}

/// Shows all frames of a clip that have become due, and raises their events.
void Animators::ShowDueFrames(std::size_t playbackIndex) {
    AnimatedSprite& sprite = *Playbacks()[playbackIndex].sprite;
    const Clip& clip = *sprite.currentClip_;
    const auto frameCount = static_cast<std::int64_t>(clip.frames.size());
    // Handlers may create new sprites, and may stop this one, switch it off or play another clip on it.
    const auto isStillPlayingClip = [playbackIndex, changeCountBefore = Playbacks()[playbackIndex].changeCount] {
        return Playbacks()[playbackIndex].isSpriteOn && Playbacks()[playbackIndex].changeCount == changeCountBefore;
    };
    while (isStillPlayingClip() &&
           Playbacks()[playbackIndex].framePosition + FRAME_TOLERANCE >= Playbacks()[playbackIndex].nextFrame) {
        const auto dueFrame = static_cast<std::int64_t>(Playbacks()[playbackIndex].nextFrame);
        if (dueFrame >= frameCount && !clip.loop) {
            Playbacks()[playbackIndex].isPlaying = false;
            sprite.onCompleted(&sprite, &clip);
            return;
        }
        Playbacks()[playbackIndex].nextFrame += 1;
        const int clipFrame = static_cast<int>(dueFrame % frameCount);
        sprite.ShowCurrentClipFrame(clipFrame);
        if (isStillPlayingClip() && clip.EventText(clipFrame)) sprite.onFrameEvent(&sprite, &clip, clipFrame);
    }
}

AnimatedSprite::~AnimatedSprite() {
    if (playbackIndex_ < 0) return;
    auto& playbacks = Animators::Playbacks();
    playbacks.erase(playbacks.begin() + playbackIndex_);
    for (std::size_t i = playbackIndex_; i < playbacks.size(); ++i)
        playbacks[i].sprite->playbackIndex_ = static_cast<int>(i);
}

void AnimatedSprite::OnCollectionLoaded() {
    if (playbackIndex_ < 0) {
        playbackIndex_ = static_cast<int>(Animators::Playbacks().size());
        Animators::Playbacks().push_back({.sprite = this});
    }
    Sprite::OnCollectionLoaded();
    // After a change of the collection, the clip of the same name is played.
    const std::string name = currentClip_ ? currentClip_->name : clip;
    currentClip_ = nullptr;
    if (!IsPlaying())
        ShowFrame(name, 0);
    else if (!Play(name))
        Stop();
    // If nothing changes the playback before `OnStarted`, the default clip is played there.
    if (!IsPlaying()) CurrentPlayback().changeCountWhenLoaded = CurrentPlayback().changeCount;
}

Animators::Playback& AnimatedSprite::CurrentPlayback() const {
    Collection();
    return Animators::Playbacks()[playbackIndex_];
}

void AnimatedSprite::OnEnabled() {
    CurrentPlayback().isSpriteOn = true;
    Sprite::OnEnabled();
}

void AnimatedSprite::OnStarted() {
    Sprite::OnStarted();
    if (playAtStart && CurrentPlayback().changeCount == CurrentPlayback().changeCountWhenLoaded) PlayDefault();
}

void AnimatedSprite::OnDisabled() {
    CurrentPlayback().isSpriteOn = false;
    Sprite::OnDisabled();
}

const Clip* AnimatedSprite::FindClip(std::string_view name) const {
    return Collection() ? Collection()->FindClip(name) : nullptr;
}

float AnimatedSprite::ClipLength(std::string_view name) const {
    const Clip* foundClip = FindClip(name);
    return foundClip ? foundClip->Length() : -1;
}

bool AnimatedSprite::PlayFromFrame(std::string_view name, int frame) {
    const Clip* newClip = FindClip(name);
    if (!newClip) return false;
    StartClip(*newClip, std::clamp(frame, 0, static_cast<int>(newClip->frames.size()) - 1), newClip->framesPerSecond);
    return true;
}

bool AnimatedSprite::PlayFromTime(std::string_view name, float seconds, float framesPerSecond) {
    const Clip* newClip = FindClip(name);
    if (!newClip) return false;
    StartClip(*newClip, std::max(seconds, 0.0f) * newClip->framesPerSecond,
              framesPerSecond > 0 ? framesPerSecond : newClip->framesPerSecond);
    return true;
}

void AnimatedSprite::StartClip(const Clip& newClip, double startPosition, float framesPerSecond) {
    Animators::Playback& playback = CurrentPlayback();
    playback.framePosition = startPosition;
    playback.nextFrame = std::floor(startPosition + FRAME_TOLERANCE);
    playback.framesPerSecond = framesPerSecond;
    playback.startGameFrame = Time::Frame();
    playback.isPlaying = true;
    playback.isPaused = false;
    ++playback.changeCount;
    currentClip_ = &newClip;
    const int frameCount = static_cast<int>(newClip.frames.size());
    const int frame = static_cast<int>(playback.nextFrame);
    ShowCurrentClipFrame(newClip.loop ? frame % frameCount : std::min(frame, frameCount - 1));
}

void AnimatedSprite::ShowCurrentClipFrame(int frame) {
    currentFrame_ = frame;
    ShowPicture(currentClip_->frames[frame]);
}

void AnimatedSprite::Stop() {
    Animators::Playback& playback = CurrentPlayback();
    playback.isPlaying = false;
    ++playback.changeCount;
}

void AnimatedSprite::Pause() {
    Animators::Playback& playback = CurrentPlayback();
    playback.isPaused = true;
    ++playback.changeCount;
}

void AnimatedSprite::Resume() { CurrentPlayback().isPaused = false; }

void AnimatedSprite::SetSpeedFactor(float factor) {
    if (currentClip_) CurrentPlayback().framesPerSecond = currentClip_->framesPerSecond * factor;
}

void AnimatedSprite::ShowFrame(std::string_view name, int frame) {
    const Clip* newClip = FindClip(name);
    if (!newClip) return;
    Stop();
    currentClip_ = newClip;
    const int lastFrame = static_cast<int>(newClip->frames.size()) - 1;
    ShowCurrentClipFrame(frame < 0 ? lastFrame : std::min(frame, lastFrame));
}

void AnimatedSprite::HideUntilPlayed(std::string_view name) {
    const Clip* newClip = FindClip(name);
    if (!newClip) return;
    Stop();
    currentClip_ = newClip;
    currentFrame_ = 0;
    ShowPicture(NO_PICTURE);
}

float AnimatedSprite::ClipTime() const {
    if (!currentClip_) return 0;
    const double frameCount = static_cast<double>(currentClip_->frames.size());
    const double framePosition = CurrentPlayback().framePosition;
    return static_cast<float>(
        (currentClip_->loop ? std::fmod(framePosition, frameCount) : std::min(framePosition, frameCount)) /
        currentClip_->framesPerSecond);
}
