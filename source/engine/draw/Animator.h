#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Sprite.h"

class AnimatedSprite;

/// Moves all clips on. What changes in every frame lies side by side; a sprite itself is only touched when its next
/// picture is due.
class Animators {
public:
    /// Step 7 of a frame: sprites take their next frame and tell its event; particles fly on.
    static void Advance();

private:
    friend class AnimatedSprite;
    struct Player {
        AnimatedSprite* sprite = nullptr;
        double position = 0;        // in frames since the clip began, over all its rounds
        double due = 0;             // the frame to take next
        float rate = 0;             // frames a second
        std::uint32_t changes = 0;  // how often it was told to do something else
        std::uint32_t unasked = 0;  // of those, the first that were nobody's wish
        std::uint64_t begun = 0;    // when; its time starts with the next frame of the game
        bool isOn = false;
        bool plays = false;
        bool isPaused = false;
    };
    static std::vector<Player>& Players();
    static void TakeFrames(std::size_t place);
};

/// Why somebody who waited for a clip goes on. `Exchanged`: another clip took its place, or it was stopped.
ENUM(ClipMoment, Event, End, Missing, Exchanged)

/// A sprite that plays clips of its collection. Clips follow the game's time and stand still while the sprite is off.
class AnimatedSprite : public Sprite {
public:
    /// The clip to begin with. Until somebody plays something it shows the first frame.
    std::string clip;
    /// Plays that clip from the start step on, unless it has been told something else by then.
    bool playAtStart = true;

    // ---- which clips there are
    const Clip* FindClip(std::string_view name) const;
    bool HasClip(std::string_view name) const { return FindClip(name) != nullptr; }
    /// In seconds; -1 if there is no such clip.
    float ClipLength(std::string_view name) const;

    // ---- playing; what plays already begins anew
    /// False, and nothing changes, if there is no such clip.
    bool Play(std::string_view name) { return PlayFromFrame(name, 0); }
    bool PlayFromFrame(std::string_view name, int frame);
    /// From a time within the clip, at another rate than its own; a rate of 0 is its own.
    bool PlayFrom(std::string_view name, float seconds, float framesPerSecond = 0);
    bool PlayDefault() { return Play(clip); }
    /// Stays at the frame that it shows.
    void Stop();
    void Pause();
    void Resume();
    /// What plays goes on so many times as fast as it was drawn, until something else plays.
    void Pace(float times);
    /// Stops, and shows one frame of a clip; -1 is the last one.
    void ShowFrame(std::string_view name, int frame);
    /// Stops before a clip begins: nothing is seen until something plays.
    void StopBefore(std::string_view name);

    // ---- playing, and waiting for it; without a name it goes on with what plays. A round of a looping clip is its end
    /// Until the next frame event: `const ClipMoment moment = co_await figure->PlayToEvent("Attack");`
    /// The one that waits goes on in the same frame, while the picture of the event is shown.
    Answering<ClipMoment> PlayToEvent(std::string name = "");
    Answering<ClipMoment> PlayToEnd(std::string name = "");

    // ---- what plays
    /// Also while it is paused.
    bool IsPlaying() const { return Now().plays; }
    bool IsPlaying(std::string_view name) const { return IsPlaying() && current_->name == name; }
    bool IsPaused() const { return Now().isPaused; }
    /// What plays, or played last; none at first.
    const Clip* CurrentClip() const { return current_; }
    int CurrentFrame() const { return frame_; }
    /// Seconds since the clip, or its latest round, began.
    float ClipTime() const;

    /// A frame was reached that has something to tell: `clip->EventText(frame)`. None is left out, however long the
    /// time between two pictures.
    Event<AnimatedSprite*, const Clip*, int> onFrameEvent;
    /// A clip that does not loop is over.
    Event<AnimatedSprite*, const Clip*> onCompleted;

    ~AnimatedSprite() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnDisabled() override;

    DESCRIBE(AnimatedSprite, (Sprite), clip, playAtStart, Stop, Pause, Resume, PlayDefault, (bool() const)IsPlaying)

protected:
    void Ready() override;

private:
    friend class Animators;
    Animators::Player& Now() const;
    void Begin(const Clip& from, double position, float rate);
    Answering<ClipMoment> PlayTo(ClipMoment wanted, std::string name);
    void Reach(int frame);

    const Clip* current_ = nullptr;
    int frame_ = 0;
    int place_ = -1;  // among the players
};
