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
std::string_view ShortName(std::string_view function) {
    function = function.substr(0, function.find('('));
    const std::size_t before = function.find_last_of(": ");
    return before == std::string_view::npos ? function : function.substr(before + 1);
}
}  // namespace

struct Sequences::Run {
    std::coroutine_handle<> frame;
    Ref<Behaviour> host;
    Ref<Referable> owner;
    const char* operation = "";
    std::uint32_t generation = 1;
    std::uint32_t order = 0;
    bool alive = false, onStack = false, stopped = false;
    bool (*holds)(const void*) = nullptr;
    const void* condition = nullptr;
    std::vector<Running> waiters;
};

/// What is read of every sequence in every frame. Kept apart from Run, so that it lies close together in memory.
struct Sequences::Order {
    double until;             // when the wait ends, on the clock that `kind` names
    std::uint32_t notBefore;  // first frame in which the wait can end; for EndOfFrame, first value of `endsOfFrame`
    std::uint32_t slot;
    enum class Kind : std::uint8_t { Game, Real, EndOfFrame, Condition, None, Gone } kind;
};

struct Sequences::Runner {
    std::deque<Run> runs;
    std::vector<std::uint32_t> free;
    std::vector<Order> order;  // in the order of starting
    std::uint32_t current = NOBODY;
    std::uint32_t endsOfFrame = 0;
    std::size_t gone = 0;
    int stepping = 0;
    static constexpr std::uint32_t NOBODY = 0xffffffff;
};

Sequences::Runner& Sequences::The() {
    static auto* runner = new Runner;
    return *runner;
}

Sequences::Run* Sequences::Find(const Running& running) {
    if (running.generation_ == 0) return nullptr;
    Run& run = The().runs[running.slot_];
    return run.alive && !run.stopped && run.generation == running.generation_ ? &run : nullptr;
}

Running Sequences::Begin(Ref<Behaviour> host, Sequence& sequence) {
    Runner& runner = The();
    if (!host || !host->object->ActiveWithParents()) return {};
    std::uint32_t slot;
    if (runner.free.empty()) {
        slot = static_cast<std::uint32_t>(runner.runs.size());
        runner.runs.emplace_back();
    } else {
        slot = runner.free.back();
        runner.free.pop_back();
    }
    Run& run = runner.runs[slot];
    run.frame = std::exchange(sequence.frame_, {});
    SequencePromise& promise = *sequence.promise_;
    promise.slot = slot;
    run.host = host;
    run.owner = promise.owner;
    run.operation = promise.operation;
    run.alive = true;
    run.onStack = run.stopped = false;
    run.order = static_cast<std::uint32_t>(runner.order.size());
    runner.order.push_back({NEVER, 0, slot, Order::Kind::None});

    Running running;
    running.slot_ = slot;
    running.generation_ = run.generation;
    running.stopped_ = !Resume(slot);
    return running;
}

bool Sequences::Resume(std::uint32_t slot) {
    Runner& runner = The();
    Run& run = runner.runs[slot];
    runner.order[run.order].kind = Order::Kind::None;

    const std::uint32_t before = std::exchange(runner.current, slot);
    run.onStack = true;
    run.frame.resume();
    run.onStack = false;
    runner.current = before;

    if (run.stopped) {
        Free(slot);
        return false;
    }
    if (run.frame.done()) Ended(slot);
    return true;
}

void Sequences::Ended(std::uint32_t slot) {
    Run& run = The().runs[slot];
    std::vector<Running> waiters = std::move(run.waiters);
    Free(slot);
    for (const Running& waiter : waiters)
        if (Find(waiter)) Resume(waiter.slot_);
}

void Sequences::StopRun(std::uint32_t slot) {
    Run& run = The().runs[slot];
    if (!run.alive || run.stopped) return;
    run.stopped = true;
    const std::vector<Running> waiters = std::move(run.waiters);
    if (!run.onStack) Free(slot);
    for (const Running& waiter : waiters)
        if (Find(waiter)) StopRun(waiter.slot_);
}

void Sequences::Free(std::uint32_t slot) {
    Runner& runner = The();
    Run& run = runner.runs[slot];
    run.alive = false;
    ++run.generation;
    runner.order[run.order].kind = Order::Kind::Gone;
    ++runner.gone;
    // Destroys the local variables of the sequence. Their destructors may start or stop other sequences.
    std::exchange(run.frame, {}).destroy();
    run.waiters.clear();
    run.host = nullptr;
    run.owner = nullptr;
    runner.free.push_back(slot);
}

Running Sequences::Start(Behaviour& host, Sequence sequence) { return Begin(&host, sequence); }

template <class Matches>
void Sequences::StopIf(Matches matches) {
    Runner& runner = The();
    const std::size_t count = runner.order.size();
    ++runner.stepping;
    for (std::size_t i = 0; i < count; ++i) {
        const Order order = runner.order[i];
        if (order.kind == Order::Kind::Gone) continue;
        const Run& run = runner.runs[order.slot];
        if (run.alive && !run.stopped && matches(run)) StopRun(order.slot);
    }
    --runner.stepping;
}

class Sequences::Asked {
public:
    Asked(const Behaviour& host, const SequenceName& operation) : host_(&host), operation_(&operation) {}
    bool operator()(const Run& run) {
        if (run.host != host_) return false;
        if (!name_) name_ = operation_->Of(run.owner);
        return name_ && std::strcmp(name_, run.operation) == 0;
    }

private:
    const Behaviour* host_;
    const SequenceName* operation_;
    const char* name_ = nullptr;
};

void Sequences::Stop(const Behaviour& host, const SequenceName& operation) { StopIf(Asked(host, operation)); }
void Sequences::StopAll(const Behaviour& host) {
    StopIf([&](const Run& run) { return run.host == &host; });
}
void Sequences::StopOn(const Object& object) {
    StopIf([&](const Run& run) { return run.host && run.host->object == &object; });
}
void Sequences::Forget(const Behaviour& behaviour) {
    const Referable* it = &behaviour;
    StopIf([&](const Run& run) { return run.host == &behaviour || run.owner == it; });
}
bool Sequences::Runs(const Behaviour& host, const SequenceName& operation) {
    Asked asked(host, operation);
    for (const Run& run : The().runs)
        if (run.alive && !run.stopped && asked(run)) return true;
    return false;
}

Running Sequences::Current() {
    Running running;
    running.slot_ = The().current;
    running.generation_ = The().runs[running.slot_].generation;
    return running;
}
void Sequences::GoOn(const Running& waiting) {
    if (const Run* run = Find(waiting); run && !run->onStack) Resume(waiting.slot_);
}

void Sequences::ReportFailure(const Run& run, const std::string& reason) {
    Log::Error("{} of \"{}\" failed: {}", ShortName(run.operation), run.host ? run.host->object->Path() : "nobody",
               reason);
}

bool Sequences::Holds(std::uint32_t slot) {
    Run& run = The().runs[slot];
    bool holds = false;
    run.onStack = true;
    try {
        holds = run.holds(run.condition);
    } catch (const std::exception& error) {
        ReportFailure(run, error.what());
        StopRun(slot);
    }
    run.onStack = false;
    // The condition may have stopped the sequence that waits for it.
    if (!run.stopped) return holds;
    Free(slot);
    return false;
}

void Sequences::StepThrough(bool endOfFrame) {
    using Kind = Order::Kind;
    Runner& runner = The();
    const auto frame = static_cast<std::uint32_t>(Time::Frame());
    const double now = Clock::Now(false), realNow = Clock::Now(true);
    const auto isOver = [&](const Order& wait) {
        if (endOfFrame) return wait.kind == Kind::EndOfFrame && runner.endsOfFrame >= wait.notBefore;
        if (frame < wait.notBefore) return false;
        if (wait.kind == Kind::Game) return now >= wait.until;
        if (wait.kind == Kind::Real) return realNow >= wait.until;
        return wait.kind == Kind::Condition && Holds(wait.slot);
    };

    const std::size_t count = runner.order.size();
    ++runner.stepping;
    for (std::size_t i = 0; i < count; ++i) {
        const Order order = runner.order[i];  // a copy, because the resumed sequence may start others
        if (isOver(order)) Resume(order.slot);
    }
    --runner.stepping;
    DropGone();
}

void Sequences::DropGone() {
    Runner& runner = The();
    const bool isWorthIt = runner.gone * 4 >= runner.order.size();
    if (runner.stepping > 0 || !isWorthIt) return;
    std::size_t kept = 0;
    for (const Order& order : runner.order) {
        if (order.kind == Order::Kind::Gone) continue;
        runner.runs[order.slot].order = static_cast<std::uint32_t>(kept);
        runner.order[kept++] = order;
    }
    runner.order.resize(kept);
    runner.gone = 0;
}

void Sequences::Step() { StepThrough(false); }
void Sequences::StepEndOfFrame() {
    ++The().endsOfFrame;
    StepThrough(true);
}

void Sequences::Clear() {
    StopIf([](const Run&) { return true; });
}

std::size_t Sequences::Count() { return The().runs.size() - The().free.size(); }

// ---- waits

// The sequence that suspends is always the current one.
void Wait::await_suspend(std::coroutine_handle<>) const {
    using Kind = Sequences::Order::Kind;
    Sequences::Runner& runner = Sequences::The();
    Sequences::Run& run = runner.runs[runner.current];
    Sequences::Order& order = runner.order[run.order];
    order.notBefore = static_cast<std::uint32_t>(Time::Frame()) + 1;
    switch (what) {
        case For::Time:
            order.kind = Kind::Game;
            order.until = Clock::Now(false) + seconds;
            break;
        case For::RealTime:
            order.kind = Kind::Real;
            order.until = Clock::Now(true) + seconds;
            break;
        case For::Frame:
            order.kind = Kind::Game;
            order.until = -NEVER;
            break;
        case For::EndOfFrame:
            order.kind = Kind::EndOfFrame;
            order.notBefore = runner.endsOfFrame + 1;
            break;
        case For::Condition:
            order.kind = Kind::Condition;
            run.holds = holds;
            run.condition = condition;
            break;
    }
}

bool Sequence::await_ready() {
    const Sequences::Runner& runner = Sequences::The();
    running_ = Sequences::Begin(runner.runs[runner.current].host, *this);
    return running_.await_ready();
}

bool Running::Runs() const { return Sequences::Find(*this) != nullptr; }
void Running::Stop() {
    if (Sequences::Find(*this)) Sequences::StopRun(slot_);
}
bool Running::await_ready() const {
    const Sequences::Runner& runner = Sequences::The();
    return !Runs() && !stopped_ && !runner.runs[runner.current].stopped;
}
void Running::await_suspend(std::coroutine_handle<>) const {
    Running waiting = Sequences::Current();
    if (Sequences::Run* run = Sequences::Find(*this))
        run->waiters.push_back(waiting);
    else
        waiting.Stop();
}

void SequencePromise::unhandled_exception() {
    const Sequences::Run& run = Sequences::The().runs[slot];
    std::string reason = "an unknown error";
    try {
        throw;
    } catch (const std::exception& error) {
        reason = error.what();
    } catch (...) {
    }
    Sequences::ReportFailure(run, reason);
}
