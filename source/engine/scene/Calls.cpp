/*
 * Queues calls by name, and `Step` runs those that are due, then erases entries whose behaviour is
 * null.
 */
#include "engine/scene/Calls.h"

#include <deque>

#include "engine/scene/Behaviour.h"
#include "engine/time/Clock.h"
#include "engine/time/Time.h"

namespace {
struct Later {
    Ref<Behaviour> behaviour;
    std::string operation;
    Argument argument;
    double due = 0, every = 0;
    // Even with a delay of 0, a call waits for a later frame than this one.
    std::uint64_t bornIn = 0;
};
// A deque, because `push_back` keeps the reference that `Step` holds valid when a running call
// adds another.
std::deque<Later> calls;
}  // namespace

void Calls::Add(Behaviour& behaviour, std::string_view operation, const Argument& argument, float after, float every) {
    calls.push_back({&behaviour, std::string(operation), argument, Clock::Now(false) + static_cast<double>(after),
                     static_cast<double>(every), Time::Frame()});
}

void Calls::Cancel(const Behaviour& behaviour, std::string_view operation) {
    // Only marks entries, so the indices in a running `Step` stay right.
    for (Later& call : calls)
        if (call.behaviour == &behaviour && (operation.empty() || call.operation == operation))
            call.behaviour = nullptr;
}

void Calls::Step() {
    const double now = Clock::Now(false);
    const std::size_t count = calls.size();
    for (std::size_t i = 0; i < count; ++i) {
        Later& call = calls[i];
        if (!call.behaviour || now < call.due || Time::Frame() <= call.bornIn) continue;
        const Ref<Behaviour> behaviour = call.behaviour;
        // With `due` 1.0 and `every` 0.5, a step at 2.2 runs once and sets 1.5, so later steps
        // catch up.
        if (call.every > 0)
            call.due += call.every;
        else
            call.behaviour = nullptr;
        behaviour->Call(call.operation, call.argument);
    }
    std::erase_if(calls, [](const Later& call) { return !call.behaviour; });
}

void Calls::Clear() { calls.clear(); }
