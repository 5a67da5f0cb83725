#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Sprite.h"

class AnimatedSprite;

/// Advances the clips of all animated sprites. Their playback data is in one list, which is faster than accessing every
/// sprite in every game frame.
class Animators {
public:
    /// Advances the clips of all animated sprites, and moves the particles of all particle systems. Called once in each
    /// game frame.
    static void Advance();

private:
    friend class AnimatedSprite;
    /// How far an animated sprite has played its clip. Positions are counted in frames of the clip. They keep growing
    /// while it loops: the second round of a clip with 10 frames begins at 10.
    struct Playback {
        AnimatedSprite* sprite = nullptr;
        double framePosition = 0;
        double nextFrame = 0;  // the sprite shows its next frame when `framePosition` reaches this
        float framesPerSecond = 0;
        // Grows by 1 whenever a clip is started, stopped or paused. Code that remembers the number can tell later
        // whether this has happened.
        std::uint32_t changeCount = 0;
        // The `changeCount` when the collection was loaded. `OnStarted` plays the default clip only if `changeCount` is
        // still the same.
        std::uint32_t changeCountWhenLoaded = 0;
        // The number of the game frame in which the clip was started. The clip advances from the next game frame on.
        std::uint64_t startGameFrame = 0;
        bool isSpriteOn = false;
        bool isPlaying = false;
        bool isPaused = false;
    };
    static std::vector<Playback>& Playbacks();
    /// Shows the next frames of a clip if their time has come, and fires their events. `playbackIndex` is an index into
    /// `Playbacks`.
    static void ShowDueFrames(std::size_t playbackIndex);
};

/// Why `PlayToEvent` or `PlayToEnd` has stopped waiting. `Event`: the clip has reached a frame with an event. `End`:
/// the clip or, if it loops, its current round has ended, or no clip was playing. `Missing`: the sprite has no such
/// clip. `Exchanged`: the clip was stopped, or another one was played.
ENUM(ClipMoment, Event, End, Missing, Exchanged)

/// A sprite that plays clips, which are animations. They belong to the sprite's collection, a set of pictures and
/// clips. Clips run in game time, and stand still while the sprite is disabled.
class AnimatedSprite : public Sprite {
public:
    /// The default clip. Its first frame is visible until a clip is played.
    std::string clip;
    /// Whether the sprite plays its default clip when it starts, unless a clip has been played, stopped or paused
    /// before.
    bool playAtStart = true;

    // ---- clips
    /// Returns null if the collection has no such clip.
    const Clip* FindClip(std::string_view name) const;
    bool HasClip(std::string_view name) const { return FindClip(name) != nullptr; }
    /// Returns the length of a clip in seconds, or -1 if there is no such clip.
    float ClipLength(std::string_view name) const;

    // ---- playing
    /// Plays a clip from its first frame, even if it is already playing. Returns false if there is no such clip; the
    /// current one then continues.
    bool Play(std::string_view name) { return PlayFromFrame(name, 0); }
    /// Plays a clip from this frame on. The first frame is 0. Returns false if there is no such clip.
    bool PlayFromFrame(std::string_view name, int frame);
    /// Plays a clip, but leaves out its first `seconds`. `framesPerSecond` replaces the clip's own rate unless it is 0.
    bool PlayFromTime(std::string_view name, float seconds, float framesPerSecond = 0);
    bool PlayDefault() { return Play(clip); }
    /// Stops the clip for good, unlike `Pause`. The current frame stays visible.
    void Stop();
    void Pause();
    void Resume();
    /// Changes the speed of the current clip: 2 is twice as fast as normal. The next clip has its normal speed again.
    void SetSpeedFactor(float factor);
    /// Stops playing and shows one frame of a clip; -1 is the last frame. Does nothing if there is no such clip.
    void ShowFrame(std::string_view name, int frame);
    /// Makes the sprite invisible until a clip is played. `name` becomes the current clip, but does not play yet. Does
    /// nothing if there is no such clip.
    void HideUntilPlayed(std::string_view name);

    // ---- playing and waiting
    /// Plays a clip and waits for its next frame with an event, or for its end if that comes first. Without a name, the
    /// current clip continues. The wait ends in the same game frame in which the event happens.
    ///     const ClipMoment moment = co_await figure->PlayToEvent("Attack");
    Answering<ClipMoment> PlayToEvent(std::string name = "");
    /// Plays a clip and waits for its end, or for the end of the current round if it loops. Without a name, the current
    /// clip continues.
    Answering<ClipMoment> PlayToEnd(std::string name = "");

    // ---- state
    /// Returns whether a clip has been started, and has neither ended nor been stopped. A paused clip counts as
    /// playing.
    bool IsPlaying() const { return CurrentPlayback().isPlaying; }
    bool IsPlaying(std::string_view name) const { return IsPlaying() && currentClip_->name == name; }
    bool IsPaused() const { return CurrentPlayback().isPaused; }
    /// Returns the clip that is playing, was shown last or was passed to `HideUntilPlayed`. Returns null if there is
    /// none.
    const Clip* CurrentClip() const { return currentClip_; }
    int CurrentFrame() const { return currentFrame_; }
    /// Returns how many seconds of the current clip have been played. In a loop, counts from the start of this round.
    float ClipTime() const;

    /// Fires with the sprite, the clip and the number of the frame when a frame with an event is shown. No event is
    /// skipped, even if the clip advances by several frames at once.
    Event<AnimatedSprite*, const Clip*, int> onFrameEvent;
    /// Fires with the sprite and the clip when a clip that does not loop has ended.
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
