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

/// Plays a clip and waits for its end. If `awaitedMoment` is `Event`, the next frame with an event ends the wait, too.
/// Without a `name`, the current clip continues. A looping clip ends after each round. Returns `Exchanged` if the clip
/// was stopped or another one was played.
Answering<ClipMoment> AnimatedSprite::PlayUntil(ClipMoment awaitedMoment, std::string name) {
    if (!name.empty() && !Play(name)) co_return ClipMoment::Missing;
    if (!IsPlaying()) co_return ClipMoment::End;

    const Clip* clip = currentClip_;
    const std::uint64_t startGameFrame = CurrentPlayback().startGameFrame;
    const auto frameCount = static_cast<double>(clip->frames.size());
    // The `framePosition` at which the current round of a looping clip ends. It grows with each round: with 10 frames,
    // the rounds end at 10, 20 and so on.
    const double roundEnd = clip->loop ? (std::floor(CurrentPlayback().framePosition / frameCount) + 1) * frameCount
                                       : std::numeric_limits<double>::infinity();

    // Events of the sprite end the wait in the same game frame.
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
    // The end of a round and interruptions raise no event, so `Until` checks for them in each game frame.
    const auto wasInterrupted = [this, clip, startGameFrame] {
        // The same clip may have been started again, in a later game frame.
        const bool wasNewClipStarted = currentClip_ != clip || CurrentPlayback().startGameFrame != startGameFrame;
        return wasNewClipStarted || !CurrentPlayback().isPlaying;
    };
    const auto shouldStopWaiting = [&wasInterrupted, this, roundEnd] {
        // `nextFrame` is greater than `roundEnd` as soon as the first frame of the next round is visible.
        return wasInterrupted() || CurrentPlayback().nextFrame > roundEnd;
    };
    co_await Until(shouldStopWaiting);
    if (reachedMoment) co_return *reachedMoment;
    co_return wasInterrupted() ? ClipMoment::Exchanged : ClipMoment::End;
}
