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

/// Advances all playing clips by the time since the last game frame, and shows their new frames. Moves all particles.
void Animators::Advance() {
    std::vector<Playback>& playbacks = Playbacks();
    const double seconds = Time::Delta();
    const std::uint64_t gameFrame = Time::Frame();
    // Event handlers may create sprites, which makes the list longer. The new ones wait for the next frame.
    for (std::size_t i = 0, count = playbacks.size(); i < count; ++i) {
        Playback& playback = playbacks[i];
        if (!playback.isPlaying || playback.isPaused || !playback.isSpriteOn) continue;
        const bool wasStartedNow = playback.startGameFrame == gameFrame;  // such a clip still shows its first frame
        if (!wasStartedNow) playback.framePosition += seconds * playback.framesPerSecond;
        // Without the tolerance, rounding errors could delay a frame.
        const bool isNextFrameDue = playback.framePosition + FRAME_TOLERANCE >= playback.nextFrame;
        if (isNextFrameDue) ShowDueFrames(i);
    }
    Particles::Advance();
}

/// Shows all frames of a clip that have become due, and raises their events. Ends the clip after its last frame, unless
/// it loops.
void Animators::ShowDueFrames(std::size_t playbackIndex) {
    // Event handlers may create sprites, which moves the playbacks in memory. So each use looks up the playback again.
    const auto playback = [playbackIndex]() -> Playback& { return Playbacks()[playbackIndex]; };
    AnimatedSprite& sprite = *playback().sprite;
    const Clip& clip = *sprite.currentClip_;
    const auto frameCount = static_cast<std::int64_t>(clip.frames.size());

    // Event handlers may also start, stop or pause a clip. Then `changeCount` grows.
    const auto isStillPlayingClip = [&playback, changeCountBefore = playback().changeCount] {
        return playback().isSpriteOn && playback().changeCount == changeCountBefore;
    };
    const auto isNextFrameDue = [&playback] {
        return playback().framePosition + FRAME_TOLERANCE >= playback().nextFrame;
    };

    while (isStillPlayingClip() && isNextFrameDue()) {
        const auto dueFrame = static_cast<std::int64_t>(playback().nextFrame);  // keeps growing while the clip loops
        const bool hasClipEnded = dueFrame >= frameCount && !clip.loop;
        if (hasClipEnded) {
            playback().isPlaying = false;
            sprite.onCompleted(&sprite, &clip);
            return;
        }

        playback().nextFrame += 1;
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

/// Called when the sprite's collection, a set of pictures and clips (animations), has been loaded. Called again when
/// the collection is replaced by another one. If a clip was playing, the clip of the same name then begins again.
/// Otherwise only the first frame of a clip is shown: of the latest clip or, at first, of the default clip.
void AnimatedSprite::OnCollectionLoaded() {
    const bool isFirstCollection = playbackIndex_ < 0;
    if (isFirstCollection) {
        // Register the sprite, so that `Animators` can play its clips.
        playbackIndex_ = static_cast<int>(Animators::Playbacks().size());
        Animators::Playbacks().push_back({.sprite = this});
    }
    Sprite::OnCollectionLoaded();

    const std::string& defaultClip = clip;
    const std::string clipName = currentClip_ ? currentClip_->name : defaultClip;
    const bool wasPlaying = IsPlaying();
    currentClip_ = nullptr;  // belongs to the previous collection
    if (!wasPlaying)
        ShowFrame(clipName, /*frame=*/0);
    else if (!Play(clipName))
        Stop();  // the new collection has no such clip

    if (IsPlaying()) return;
    // No clip is playing, so `OnStarted` may play the default clip when the sprite starts. But if the game calls
    // `Play`, `Stop` or `Pause` before that, the default clip must not play. So store how many such calls there have
    // been until now: `OnStarted` plays the default clip only if the number is still the same.
    const std::uint32_t callsUntilNow = CurrentPlayback().changeCount;
    CurrentPlayback().changeCountWhenLoaded = callsUntilNow;
}

Animators::Playback& AnimatedSprite::CurrentPlayback() const {
    Collection();  // loads the collection if necessary, which creates the playback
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

/// Begins to play a clip at `startPosition`, which is counted in frames: at 2.5, frame 2 is shown first, for half of
/// its time. Shows this frame at once, but does not raise its event, such as the hit of an attack. `Animators::Advance`
/// does that.
void AnimatedSprite::StartClip(const Clip& newClip, double startPosition, float framesPerSecond) {
    Animators::Playback& playback = CurrentPlayback();
    playback.framePosition = startPosition;
    playback.framesPerSecond = framesPerSecond;
    playback.startGameFrame = Time::Frame();
    playback.isPlaying = true;
    playback.isPaused = false;
    ++playback.changeCount;

    // `nextFrame` is the next frame whose event `Animators::Advance` will raise. So far, this is the first shown frame.
    const double firstShownFrame = std::floor(startPosition + FRAME_TOLERANCE);  // the tolerance is for rounding errors
    playback.nextFrame = firstShownFrame;

    // Show this frame. If `startPosition` lies beyond the end of the clip, a loop continues from its beginning,
    // and other clips show their last frame.
    currentClip_ = &newClip;
    const int frameCount = static_cast<int>(newClip.frames.size());
    const int frame = static_cast<int>(firstShownFrame);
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

/// Stops playing and shows one frame of a clip. A negative `frame` means the last one.
void AnimatedSprite::ShowFrame(std::string_view name, int frame) {
    const Clip* newClip = FindClip(name);
    if (!newClip) return;
    Stop();
    currentClip_ = newClip;
    const int lastFrame = static_cast<int>(newClip->frames.size()) - 1;
    ShowCurrentClipFrame(frame < 0 ? lastFrame : std::min(frame, lastFrame));
}

/// Stops the present clip and makes the sprite invisible until a clip is played. Until then, `name` counts as the
/// current clip. Does nothing if the sprite has no clip with this name.
void AnimatedSprite::HideUntilPlayed(std::string_view name) {
    const Clip* newClip = FindClip(name);
    if (!newClip) return;
    Stop();
    currentClip_ = newClip;
    currentFrame_ = 0;
    ShowPicture(NO_PICTURE);
}

/// Returns how many seconds of the clip have been played, counted at its normal speed. In a loop, counts from the start
/// of the current round.
float AnimatedSprite::ClipTime() const {
    if (!currentClip_) return 0;
    const double frameCount = static_cast<double>(currentClip_->frames.size());
    const double framePosition = CurrentPlayback().framePosition;
    const double framesOfThisRound =
        currentClip_->loop ? std::fmod(framePosition, frameCount) : std::min(framePosition, frameCount);
    return static_cast<float>(framesOfThisRound / currentClip_->framesPerSecond);
}
