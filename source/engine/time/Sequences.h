#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "engine/time/Sequence.h"

class Behaviour;
class Object;

/// Runs all sequences. It owns every coroutine frame, never the one that waits; a frame is freed only when it is off
/// the stack, so a sequence may be stopped from inside, through any depth of calls.
class Sequences {
public:
    static Running Start(Behaviour& host, Sequence sequence);

    static void Stop(const Behaviour& host, const SequenceName& operation);
    static void StopAll(const Behaviour& host);
    static bool Runs(const Behaviour& host, const SequenceName& operation);
    /// The object was deactivated: what runs on it ends.
    static void StopOn(const Object& object);
    /// The behaviour goes: what runs on it ends, and so does what is its own operation elsewhere.
    static void Forget(const Behaviour& behaviour);

    /// The one whose step runs now.
    static Running Current();
    /// What it waited for has come: it goes on inside this call.
    static void GoOn(const Running& waiting);

    /// Goes on with those whose wait is over, the older first.
    static void Step();
    static void StepEndOfFrame();
    static void Clear();
    static std::size_t Count();

private:
    friend class Running;
    friend class SequencePromise;
    friend class Sequence;
    friend struct Wait;
    struct Run;
    struct Order;
    struct Runner;
    static Runner& The();

    static Run* Find(const Running& running);
    static Running Begin(Ref<Behaviour> host, Sequence& sequence);
    /// False if it was stopped meanwhile.
    static bool Resume(std::uint32_t slot);
    static void StopRun(std::uint32_t slot);
    static void Free(std::uint32_t slot);
    static void Ended(std::uint32_t slot);
    static bool Holds(std::uint32_t slot);
    static void ReportFailure(const Run& run, const std::string& reason);
    static void StepThrough(bool endOfFrame);
    static void DropGone();
    template <class Matches>
    static void StopIf(Matches matches);
    /// Asks about runs of one behaviour whether they are of this operation.
    class Asked;
};
