#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Sprite.h"

class AnimatedSprite;

/// Advances the clips of all animated sprites. To be fast, it stores the data that changes in every frame in one list,
/// and accesses a sprite only when its next frame is due.
class Animators {
public:
    /// Step 7 of a frame: sprites show their next frame and raise its event, and particles move.
    static void Advance();

private:
    friend class AnimatedSprite;
    /// The state of an animated sprite. Positions are in frames of the clip, and count on while it loops.
    struct Playback {
        AnimatedSprite* sprite = nullptr;
        double framePosition = 0;
        double nextFrame = 0;  // the position at which the sprite shows its next frame
        float framesPerSecond = 0;
        std::uint32_t changeCount = 0;  // how often a clip was played, stopped or paused
        // If `changeCount` is still the same in `OnStarted`, the default clip plays.
        std::uint32_t changeCountWhenLoaded = 0;
        std::uint64_t startGameFrame = 0;  // in this game frame the clip does not advance yet
        bool isSpriteOn = false;
        bool isPlaying = false;
        bool isPaused = false;
    };
    static std::vector<Playback>& Playbacks();
    static void ShowDueFrames(std::size_t playbackIndex);
};

/// Why the wait for a clip has ended. `Event`: the clip has reached a frame with an event. `Missing`: there is no such
/// clip. `Exchanged`: another clip was played, or this one was stopped.
ENUM(ClipMoment, Event, End, Missing, Exchanged)

/// A sprite that plays clips of its collection. Clips run in game time and do not advance while the sprite is off.
class AnimatedSprite : public Sprite {
public:
    /// The default clip. Its first frame is visible until a clip is played.
    std::string clip;
    /// Plays the default clip in `OnStarted`, unless a clip has been played or stopped before.
    bool playAtStart = true;

    // ---- clips
    const Clip* FindClip(std::string_view name) const;
    bool HasClip(std::string_view name) const { return FindClip(name) != nullptr; }
    /// Returns the length in seconds, or -1 if there is no such clip.
    float ClipLength(std::string_view name) const;

    // ---- playing. A clip that is already playing begins again
    /// Returns false and changes nothing if there is no such clip.
    bool Play(std::string_view name) { return PlayFromFrame(name, 0); }
    bool PlayFromFrame(std::string_view name, int frame);
    /// Plays the clip from a time in seconds. `framesPerSecond` replaces the clip's own rate unless it is 0.
    bool PlayFromTime(std::string_view name, float seconds, float framesPerSecond = 0);
    bool PlayDefault() { return Play(clip); }
    /// Stops the clip for good, unlike `Pause`. The current frame stays visible.
    void Stop();
    void Pause();
    void Resume();
    /// Plays the current clip faster or slower than normal, until the next clip is played.
    void SetSpeedFactor(float factor);
    /// Stops playing and shows one frame of a clip; -1 is the last frame. Does nothing if there is no such clip.
    void ShowFrame(std::string_view name, int frame);
    /// Makes this the current clip, but shows none of its frames: the sprite is invisible until a clip is played.
    void HideUntilPlayed(std::string_view name);

    // ---- playing and waiting. Without a name the current clip continues. A looping clip ends after each round
    /// Waits for the next frame event, or for the end of the clip if it comes first:
    ///     const ClipMoment moment = co_await figure->PlayToEvent("Attack");
    /// The caller continues in the same game frame in which the event happens.
    Answering<ClipMoment> PlayToEvent(std::string name = "");
    Answering<ClipMoment> PlayToEnd(std::string name = "");

    // ---- state
    /// Returns true also while the clip is paused.
    bool IsPlaying() const { return CurrentPlayback().isPlaying; }
    bool IsPlaying(std::string_view name) const { return IsPlaying() && currentClip_->name == name; }
    bool IsPaused() const { return CurrentPlayback().isPaused; }
    /// Returns the clip that is playing or was shown last, or null if there is none.
    const Clip* CurrentClip() const { return currentClip_; }
    int CurrentFrame() const { return currentFrame_; }
    /// Returns the seconds since the clip, or its current round, began.
    float ClipTime() const;

    /// Fires when a frame with an event is reached; `clip->EventText(frame)` is its text. No event is skipped, even if
    /// the clip advances by several frames at once.
    Event<AnimatedSprite*, const Clip*, int> onFrameEvent;
    /// Fires when a clip that does not loop has ended.
    Event<AnimatedSprite*, const Clip*> onCompleted;

    ~AnimatedSprite() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;

    DESCRIBE(AnimatedSprite, (Sprite), clip, playAtStart, Stop, Pause, Resume, PlayDefault, (bool() const)IsPlaying)

protected:
    void OnCollectionLoaded() override;

private:
    friend class Animators;
    Animators::Playback& CurrentPlayback() const;
    void StartClip(const Clip& newClip, double startPosition, float framesPerSecond);
    Answering<ClipMoment> PlayUntil(ClipMoment awaitedMoment, std::string name);
    void ShowCurrentClipFrame(int frame);

    const Clip* currentClip_ = nullptr;
    int currentFrame_ = 0;
    int playbackIndex_ = -1;  // index into `Animators::Playbacks`
};
