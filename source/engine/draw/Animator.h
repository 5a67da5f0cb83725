#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Sprite.h"

class AnimatedSprite;

/// Plays the clips (animations) of all animated sprites. Keeps the state of all clips in one list, because this is
/// faster than accessing every sprite in every game frame.
class Animators {
public:
    /// Advances the clips of all animated sprites, and moves the particles of all particle systems. Called once in each
    /// game frame.
    static void Advance();

private:
    friend class AnimatedSprite;
    /// How far a sprite has played its clip (animation), and whether the clip is playing now.
    struct Playback {
        AnimatedSprite* sprite = nullptr;
        // The current position in the clip, counted in frames. It keeps growing when the clip repeats: the second round
        // of a clip with 10 frames begins at 10.
        double framePosition = 0;
        // The position at which the sprite shows the next frame, counted like `framePosition`.
        double nextFrame = 0;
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
    /// Shows the next frame of a clip, or several frames if more time has passed. Fires the events of these frames.
    /// `playbackIndex` is the index of the clip's state in the list `Playbacks()`.
    static void ShowDueFrames(std::size_t playbackIndex);
};

/// The result of `PlayToEvent` and `PlayToEnd`. It tells why the wait has ended:
/// - Event: the clip has reached an event, such as the hit of an attack.
/// - End: the clip has ended. If the clip loops, one round has ended. Also returned if no clip was playing.
/// - Missing: the sprite has no clip of this name.
/// - Exchanged: the clip was stopped, or another clip was played.
ENUM(ClipMoment, Event, End, Missing, Exchanged)

/// A sprite that plays clips, which are animations. They belong to the sprite's collection, a set of pictures and
/// clips. Clips run in game time, and stand still while the sprite is disabled.
class AnimatedSprite : public Sprite {
public:
    /// The name of the default clip, which `PlayDefault` plays. Its first frame is visible until a clip is played.
    std::string clip;
    /// Whether the default clip plays by itself when the sprite starts. Calls of `Play`, `Stop` or `Pause` before that
    /// prevent it.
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
    /// Makes the sprite invisible until a clip is played. Until then, `CurrentClip` returns the clip `name`. Does
    /// nothing if there is no such clip.
    void HideUntilPlayed(std::string_view name);

    // ---- playing and waiting
    /// Plays a clip and waits for its next event, such as the hit of an attack. If the clip ends first, the wait ends,
    /// too. Without a name, the current clip continues.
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
    /// Returns the clip that was chosen last, by `Play` or another function. The clip need not be playing. Returns null
    /// if there is none.
    const Clip* CurrentClip() const { return currentClip_; }
    int CurrentFrame() const { return currentFrame_; }
    /// Returns how many seconds of the current clip have been played. In a loop, counts from the start of this round.
    float ClipTime() const;

    /// Fires when a clip reaches an event, such as the hit of an attack. Passes the sprite, the clip and the number of
    /// the frame. No event is skipped, even if the clip advances by several frames at once.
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
