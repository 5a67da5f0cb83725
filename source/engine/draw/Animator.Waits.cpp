#include <cmath>
#include <limits>

#include "engine/draw/Animator.h"
#include "engine/time/Sequences.h"

// Sequences that play a clip and wait for a moment of it.

Answering<ClipMoment> AnimatedSprite::PlayToEvent(std::string name) {
    return PlayUntil(ClipMoment::Event, std::move(name));
}
Answering<ClipMoment> AnimatedSprite::PlayToEnd(std::string name) {
    return PlayUntil(ClipMoment::End, std::move(name));
}

/// Plays a clip, or continues the current one if `name` is empty, and waits for its next event or its end. A looping
/// clip ends after each round.
Answering<ClipMoment> AnimatedSprite::PlayUntil(ClipMoment awaitedMoment, std::string name) {
    if (!name.empty() && !Play(name)) co_return ClipMoment::Missing;
    if (!IsPlaying()) co_return ClipMoment::End;

    const Clip* clip = currentClip_;
    const std::uint64_t startGameFrame = CurrentPlayback().startGameFrame;
    const auto frameCount = static_cast<double>(clip->frames.size());
    const double loopEnd = clip->loop ? (std::floor(CurrentPlayback().framePosition / frameCount) + 1) * frameCount
                                      : std::numeric_limits<double>::infinity();

    // The sprite's events end the wait at once. `Until` checks once a frame for what raises no event: the end of a
    // round, and interruptions.
    std::optional<ClipMoment> reachedMoment;
    const auto endWait = [&reachedMoment, waitingSequence = Sequences::Current()](ClipMoment moment) {
        if (reachedMoment) return;
        reachedMoment = moment;
        Sequences::ResumeWaiting(waitingSequence);
    };
    const Subscription endSubscription = onCompleted.Listen([&endWait](auto...) { endWait(ClipMoment::End); });
    Subscription eventSubscription;
    if (awaitedMoment == ClipMoment::Event)
        eventSubscription = onFrameEvent.Listen([&endWait](auto...) { endWait(ClipMoment::Event); });
    const auto wasInterrupted = [this, clip, startGameFrame] {
        return currentClip_ != clip || CurrentPlayback().startGameFrame != startGameFrame ||
               !CurrentPlayback().isPlaying;
    };
    const auto shouldStopWaiting = [&wasInterrupted, this, loopEnd] {
        return wasInterrupted() || CurrentPlayback().nextFrame > loopEnd;
    };
    co_await Until(shouldStopWaiting);
    co_return reachedMoment ? *reachedMoment : wasInterrupted() ? ClipMoment::Exchanged : ClipMoment::End;
}
