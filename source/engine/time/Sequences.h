#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "engine/time/Sequence.h"

class Behaviour;
class Object;

/// Runs all sequences, and owns their coroutines. A sequence that stops itself still runs up to its next wait or its
/// end, and is deleted there.
class Sequences {
public:
    static SequenceHandle Start(Behaviour& host, Sequence sequence);

    static void Stop(const Behaviour& host, const SequenceName& operation);
    static void StopAll(const Behaviour& host);
    static bool IsRunning(const Behaviour& host, const SequenceName& operation);
    /// Stops all sequences that run on the object's behaviours. Called when the object is deactivated.
    static void StopAllOn(const Object& object);
    /// Stops all sequences that run on this behaviour, and all that are member functions of this behaviour. For
    /// example, `hall->Start(door->Open())` is stopped both for the hall and for the door. Called when the behaviour is
    /// deleted.
    static void StopAllInvolving(const Behaviour& behaviour);

    /// Returns the sequence whose code is running now. May be called only while a sequence is running.
    static SequenceHandle Current();
    /// Continues a waiting sequence at once, up to its next wait. Does nothing if the sequence has ended, or if its
    /// code is running already.
    static void ResumeWaiting(const SequenceHandle& waiting);

    /// Resumes the sequences whose wait is over, in the order in which they were started.
    static void Step();
    static void StepEndOfFrame();
    static void Clear();
    static std::size_t Count();

private:
    friend class SequenceHandle;
    friend class SequencePromise;
    friend class Sequence;
    friend struct Wait;
    struct Run;  // a started sequence
    struct WaitEntry;
    struct Runner;
    static Runner& GetRunner();

    static Run* Find(const SequenceHandle& handle);
    static SequenceHandle Begin(Ref<Behaviour> host, Sequence& sequence);
    static bool Resume(std::uint32_t slot);
    static void StopRun(std::uint32_t slot);
    static void FreeRun(std::uint32_t slot);
    static void FinishRun(std::uint32_t slot);
    static bool CheckCondition(std::uint32_t slot);
    static void ReportFailure(const Run& run, const std::string& reason);
    static void ResumeFinishedWaits(bool isEndOfFrame);
    static void RemoveFreedEntries();
    template <class Matches>
    static void StopIf(Matches matches);
    /// Tells whether a sequence runs a certain function on a certain behaviour.
    class SequenceMatcher;
};
