#include "engine/time/Sequence.h"

#include <cstring>
#include <deque>
#include <limits>
#include <vector>

#include "engine/data/Log.h"
#include "engine/scene/Behaviour.h"
#include "engine/scene/Object.h"
#include "engine/time/Clock.h"
#include "engine/time/Sequences.h"
#include "engine/time/Time.h"

namespace {
constexpr double NEVER = std::numeric_limits<double>::infinity();

/// "Sequence Door::Open(float)" -> "Open"
std::string_view ShortName(std::string_view signature) {
    signature = signature.substr(0, signature.find('('));
    const std::size_t separator = signature.find_last_of(": ");
    return separator == std::string_view::npos ? signature : signature.substr(separator + 1);
}
}  // namespace

struct Sequences::Run {
    std::coroutine_handle<> coroutine;
    Ref<Behaviour> host;
    Ref<Referable> owner;
    const char* signature = "";
    std::uint32_t generation = 1;
    std::uint32_t waitIndex = 0;
    bool alive = false, isOnCallStack = false, stopped = false;
    bool (*isConditionMet)(const void*) = nullptr;
    const void* condition = nullptr;
    std::vector<SequenceHandle> waiters;
};

/// What a sequence waits for. Kept apart from Run, because the entries of all sequences are read in every frame and
/// should lie close together in memory.
struct Sequences::WaitEntry {
    double endTime;  // when the wait ends, on the clock that `kind` names
    // First frame in which the wait can end; for EndOfFrame, first value of `endOfFrameCount`.
    std::uint32_t firstFrame;
    std::uint32_t slot;
    enum class Kind : std::uint8_t { GameTime, RealTime, EndOfFrame, Condition, None, Freed } kind;
};

struct Sequences::Runner {
    std::deque<Run> runs;
    std::vector<std::uint32_t> freeSlots;
    std::vector<WaitEntry> waits;  // one for each sequence, in the order of starting
    std::uint32_t currentSlot = NO_SLOT;
    std::uint32_t endOfFrameCount = 0;
    std::size_t freedCount = 0;
    int runningLoops = 0;
    static constexpr std::uint32_t NO_SLOT = 0xffffffff;
};

Sequences::Runner& Sequences::GetRunner() {
    static auto* runner = new Runner;
    return *runner;
}

Sequences::Run* Sequences::Find(const SequenceHandle& handle) {
    if (handle.generation_ == 0) return nullptr;
    Run& run = GetRunner().runs[handle.slot_];
    return run.alive && !run.stopped && run.generation == handle.generation_ ? &run : nullptr;
}

/// Starts a sequence on the host, and runs it up to its first wait. Does nothing if the host's object is inactive.
SequenceHandle Sequences::Begin(Ref<Behaviour> host, Sequence& sequence) {
    Runner& runner = GetRunner();
    if (!host || !host->object->ActiveWithParents()) return {};

    // Find a free slot in `runs`, or add one.
    std::uint32_t slot;
    if (runner.freeSlots.empty()) {
        slot = static_cast<std::uint32_t>(runner.runs.size());
        runner.runs.emplace_back();
    } else {
        slot = runner.freeSlots.back();
        runner.freeSlots.pop_back();
    }

    // Take over the coroutine.
    Run& run = runner.runs[slot];
    run.coroutine = std::exchange(sequence.coroutine_, {});
    SequencePromise& promise = *sequence.promise_;
    promise.slot = slot;
    run.host = host;                    // the hall in `hall->Start(door->Open())`
    run.owner = promise.owner;          // the door
    run.signature = promise.signature;  // "Sequence Door::Open()"
    run.alive = true;
    run.isOnCallStack = run.stopped = false;

    // Add an entry for the waits of the sequence. The sequence waits for nothing yet.
    run.waitIndex = static_cast<std::uint32_t>(runner.waits.size());
    runner.waits.push_back({/*endTime=*/NEVER, /*firstFrame=*/0, slot, WaitEntry::Kind::None});

    // The handle refers to this sequence only. When the sequence ends, the generation of the slot changes.
    SequenceHandle handle;
    handle.slot_ = slot;
    handle.generation_ = run.generation;

    // Run the sequence up to its first wait. The sequence may be stopped before that.
    const bool wasStopped = !Resume(slot);
    handle.stopped_ = wasStopped;
    return handle;
}

/// Continues a sequence up to its next wait. Returns false if the sequence was stopped meanwhile.
bool Sequences::Resume(std::uint32_t slot) {
    Runner& runner = GetRunner();
    Run& run = runner.runs[slot];  // stays valid if the code starts other sequences, because `runs` is a deque
    runner.waits[run.waitIndex].kind = WaitEntry::Kind::None;

    // Another sequence may be running now, and continues afterwards.
    const std::uint32_t previousSlot = std::exchange(runner.currentSlot, slot);
    run.isOnCallStack = true;
    run.coroutine.resume();
    run.isOnCallStack = false;
    runner.currentSlot = previousSlot;

    if (run.stopped) {
        FreeRun(slot);  // `StopRun` could not do that while the code was running
        return false;
    }
    if (run.coroutine.done()) FinishRun(slot);
    return true;
}

void Sequences::FinishRun(std::uint32_t slot) {
    Run& run = GetRunner().runs[slot];
    std::vector<SequenceHandle> waiters = std::move(run.waiters);
    FreeRun(slot);
    for (const SequenceHandle& waiter : waiters)
        if (Find(waiter)) Resume(waiter.slot_);
}

/// Stops a sequence, and all sequences that await it.
void Sequences::StopRun(std::uint32_t slot) {
    Run& run = GetRunner().runs[slot];
    if (!run.alive || run.stopped) return;
    run.stopped = true;
    const std::vector<SequenceHandle> waiters = std::move(run.waiters);
    if (!run.isOnCallStack) FreeRun(slot);  // otherwise it is freed at its next wait or at its end
    for (const SequenceHandle& waiter : waiters)
        if (Find(waiter)) StopRun(waiter.slot_);
}

/// Deletes the coroutine of a sequence that has ended, so that its slot can be used again.
void Sequences::FreeRun(std::uint32_t slot) {
    Runner& runner = GetRunner();
    Run& run = runner.runs[slot];
    run.alive = false;
    ++run.generation;  // old handles no longer refer to this slot
    runner.waits[run.waitIndex].kind = WaitEntry::Kind::Freed;
    ++runner.freedCount;
    // Destroys the local variables of the sequence. Their destructors may start or stop other sequences.
    std::exchange(run.coroutine, {}).destroy();
    run.waiters.clear();
    run.host = nullptr;
    run.owner = nullptr;
    runner.freeSlots.push_back(slot);
}

SequenceHandle Sequences::Start(Behaviour& host, Sequence sequence) { return Begin(&host, sequence); }

/// Stops all sequences for which `matches` returns true, in the order in which they were started.
template <class Matches>
void Sequences::StopIf(Matches matches) {
    Runner& runner = GetRunner();
    // The list `waits` has one entry for each sequence, the oldest first. New sequences are added at its end. If some
    // are started during the loop, they are not stopped.
    const std::size_t oldSequenceCount = runner.waits.size();
    ++runner.runningLoops;  // while this number is above 0, no entry is removed from the list
    for (std::size_t i = 0; i < oldSequenceCount; ++i) {
        const WaitEntry wait = runner.waits[i];
        const bool hasEnded = wait.kind == WaitEntry::Kind::Freed;
        if (hasEnded) continue;  // a newer sequence may be using the slot now
        const Run& sequence = runner.runs[wait.slot];
        // A sequence that is stopped while its code is running still exists until the code waits or ends.
        const bool canBeStopped = sequence.alive && !sequence.stopped;
        if (canBeStopped && matches(sequence)) StopRun(wait.slot);
    }
    --runner.runningLoops;
}

class Sequences::SequenceMatcher {
public:
    SequenceMatcher(const Behaviour& host, const SequenceName& operation) : host_(&host), operation_(&operation) {}
    bool operator()(const Run& run) {
        if (run.host != host_) return false;
        if (!signature_) signature_ = operation_->SignatureFor(run.owner);
        return signature_ && std::strcmp(signature_, run.signature) == 0;
    }

private:
    const Behaviour* host_;
    const SequenceName* operation_;
    const char* signature_ = nullptr;
};

void Sequences::Stop(const Behaviour& host, const SequenceName& operation) { StopIf(SequenceMatcher(host, operation)); }
void Sequences::StopAll(const Behaviour& host) {
    StopIf([&](const Run& run) { return run.host == &host; });
}
void Sequences::StopAllOn(const Object& object) {
    StopIf([&](const Run& run) { return run.host && run.host->object == &object; });
}
void Sequences::StopAllInvolving(const Behaviour& behaviour) {
    const Referable* owner = &behaviour;
    StopIf([&](const Run& run) { return run.host == &behaviour || run.owner == owner; });
}
bool Sequences::IsRunning(const Behaviour& host, const SequenceName& operation) {
    SequenceMatcher matches(host, operation);
    for (const Run& run : GetRunner().runs)
        if (run.alive && !run.stopped && matches(run)) return true;
    return false;
}

SequenceHandle Sequences::Current() {
    SequenceHandle handle;
    handle.slot_ = GetRunner().currentSlot;
    handle.generation_ = GetRunner().runs[handle.slot_].generation;
    return handle;
}
void Sequences::ResumeWaiting(const SequenceHandle& waiting) {
    if (const Run* run = Find(waiting); run && !run->isOnCallStack) Resume(waiting.slot_);
}

void Sequences::ReportFailure(const Run& run, const std::string& reason) {
    Log::Error("{} of \"{}\" failed: {}", ShortName(run.signature), run.host ? run.host->object->Path() : "no object",
               reason);
}

/// Returns whether the condition of a waiting sequence is true now. Stops the sequence if the condition throws.
bool Sequences::CheckCondition(std::uint32_t slot) {
    Run& run = GetRunner().runs[slot];
    bool isMet = false;
    run.isOnCallStack = true;  // if the condition stops the sequence, `StopRun` does not free it yet
    try {
        isMet = run.isConditionMet(run.condition);  // calls the lambda that was passed to `Until`
    } catch (const std::exception& error) {
        ReportFailure(run, error.what());
        StopRun(slot);
    }
    run.isOnCallStack = false;
    if (run.stopped) {
        FreeRun(slot);
        return false;
    }
    return isMet;
}

/// Continues the sequences whose wait is over. Called twice in each frame: at its end with `isEndOfFrame` = true, for
/// the sequences that wait for the end of a frame, and before that with false, for all others.
void Sequences::ResumeFinishedWaits(bool isEndOfFrame) {
    using Kind = WaitEntry::Kind;
    Runner& runner = GetRunner();
    const auto frame = static_cast<std::uint32_t>(Time::Frame());
    const double now = Clock::Now(/*realTime=*/false), realNow = Clock::Now(/*realTime=*/true);
    const auto isOver = [&](const WaitEntry& wait) {
        if (isEndOfFrame) {
            if (wait.kind != Kind::EndOfFrame) return false;
            // Here, `firstFrame` contains the number of a frame's end. These ends are counted separately.
            const std::uint32_t awaitedEnd = wait.firstFrame, currentEnd = runner.endOfFrameCount;
            return currentEnd >= awaitedEnd;
        }

        if (frame < wait.firstFrame) return false;
        if (wait.kind == Kind::GameTime) return now >= wait.endTime;
        if (wait.kind == Kind::RealTime) return realNow >= wait.endTime;
        return wait.kind == Kind::Condition && CheckCondition(wait.slot);
    };

    // A continued sequence may start others, which are added at the end of the list `waits`. They have just begun to
    // wait, so the loop leaves them out.
    const std::size_t oldWaitCount = runner.waits.size();
    ++runner.runningLoops;  // while this number is above 0, no entry is removed from the list
    for (std::size_t i = 0; i < oldWaitCount; ++i) {
        const WaitEntry wait = runner.waits[i];
        if (isOver(wait)) Resume(wait.slot);
    }
    --runner.runningLoops;

    RemoveFreedEntries();
}

/// Removes the entries of ended sequences from the list of waits, when they make up a quarter of it.
void Sequences::RemoveFreedEntries() {
    Runner& runner = GetRunner();
    const bool isWorthCompacting = runner.freedCount * 4 >= runner.waits.size();
    if (runner.runningLoops > 0 || !isWorthCompacting) return;
    std::size_t keptCount = 0;
    for (const WaitEntry& wait : runner.waits) {
        if (wait.kind == WaitEntry::Kind::Freed) continue;
        runner.runs[wait.slot].waitIndex = static_cast<std::uint32_t>(keptCount);
        runner.waits[keptCount++] = wait;
    }
    runner.waits.resize(keptCount);
    runner.freedCount = 0;
}

void Sequences::Step() { ResumeFinishedWaits(/*isEndOfFrame=*/false); }
void Sequences::StepEndOfFrame() {
    ++GetRunner().endOfFrameCount;
    ResumeFinishedWaits(/*isEndOfFrame=*/true);
}

void Sequences::Clear() {
    StopIf([](const Run&) { return true; });
}

std::size_t Sequences::Count() { return GetRunner().runs.size() - GetRunner().freeSlots.size(); }

// ---- waits

/// Stores what the current sequence waits for.
void Wait::await_suspend(std::coroutine_handle<>) const {
    using Kind = Sequences::WaitEntry::Kind;
    Sequences::Runner& runner = Sequences::GetRunner();
    Sequences::Run& run = runner.runs[runner.currentSlot];
    Sequences::WaitEntry& wait = runner.waits[run.waitIndex];
    wait.firstFrame = static_cast<std::uint32_t>(Time::Frame()) + 1;

    switch (waitsFor) {
        case For::Time:
            wait.kind = Kind::GameTime;
            wait.endTime = Clock::Now(/*realTime=*/false) + seconds;
            break;
        case For::RealTime:
            wait.kind = Kind::RealTime;
            wait.endTime = Clock::Now(/*realTime=*/true) + seconds;
            break;
        case For::Frame:
            wait.kind = Kind::GameTime;
            wait.endTime = -NEVER;  // always in the past, so only `firstFrame` counts
            break;
        case For::EndOfFrame:
            wait.kind = Kind::EndOfFrame;
            wait.firstFrame = runner.endOfFrameCount + 1;  // counts the ends of frames, not the frames
            break;
        case For::Condition:
            wait.kind = Kind::Condition;
            run.isConditionMet = isConditionMet;  // calls `condition`, the lambda that was passed to `Until`
            run.condition = condition;
            break;
    }
}

bool Sequence::await_ready() {
    const Sequences::Runner& runner = Sequences::GetRunner();
    handle_ = Sequences::Begin(runner.runs[runner.currentSlot].host, *this);
    return handle_.await_ready();
}

bool SequenceHandle::IsRunning() const { return Sequences::Find(*this) != nullptr; }
void SequenceHandle::Stop() {
    if (Sequences::Find(*this)) Sequences::StopRun(slot_);
}
bool SequenceHandle::await_ready() const {
    const Sequences::Runner& runner = Sequences::GetRunner();
    return !IsRunning() && !stopped_ && !runner.runs[runner.currentSlot].stopped;
}
void SequenceHandle::await_suspend(std::coroutine_handle<>) const {
    SequenceHandle waiting = Sequences::Current();
    if (Sequences::Run* run = Sequences::Find(*this))
        run->waiters.push_back(waiting);
    else
        waiting.Stop();
}

/// Logs the exception that has ended this sequence.
void SequencePromise::unhandled_exception() {
    const Sequences::Run& run = Sequences::GetRunner().runs[slot];
    std::string reason = "an unknown error";
    try {
        throw;  // throws the same exception again, to read its message
    } catch (const std::exception& error) {
        reason = error.what();
    } catch (...) {
    }
    Sequences::ReportFailure(run, reason);
}
