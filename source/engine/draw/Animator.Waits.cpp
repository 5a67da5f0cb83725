#include <cmath>
#include <limits>

#include "engine/draw/Animator.h"
#include "engine/time/Sequences.h"

// Sequences that play a clip and wait for a moment of it.

Answering<ClipMoment> AnimatedSprite::PlayToEvent(std::string name) {
    return PlayTo(ClipMoment::Event, std::move(name));
}
Answering<ClipMoment> AnimatedSprite::PlayToEnd(std::string name) { return PlayTo(ClipMoment::End, std::move(name)); }

Answering<ClipMoment> AnimatedSprite::PlayTo(ClipMoment wanted, std::string name) {
    if (!name.empty() && !Play(name)) co_return ClipMoment::Missing;
    if (!IsPlaying()) co_return ClipMoment::End;

    const Clip* clip = current_;
    const std::uint64_t begun = Now().begun;
    const auto count = static_cast<double>(clip->frames.size());
    const double roundEnd =
        clip->loop ? (std::floor(Now().position / count) + 1) * count : std::numeric_limits<double>::infinity();

    // The sprite's events end the wait at once. `Until` checks once a frame for everything without an event.
    std::optional<ClipMoment> reached;
    const auto goOn = [&reached, self = Sequences::Current()](ClipMoment moment) {
        if (reached) return;
        reached = moment;
        Sequences::GoOn(self);
    };
    const Subscription end = onCompleted.Listen([&goOn](auto...) { goOn(ClipMoment::End); });
    Subscription event;
    if (wanted == ClipMoment::Event) event = onFrameEvent.Listen([&goOn](auto...) { goOn(ClipMoment::Event); });
    const auto isAnother = [this, clip, begun] { return current_ != clip || Now().begun != begun || !Now().plays; };
    const auto isOver = [&isAnother, this, roundEnd] { return isAnother() || Now().due > roundEnd; };
    co_await Until(isOver);
    co_return reached ? *reached : isAnother() ? ClipMoment::Exchanged : ClipMoment::End;
}
