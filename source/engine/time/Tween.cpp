#include "engine/time/Tween.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>

#include "engine/data/Log.h"
#include "engine/scene/Object.h"
#include "engine/scene/Pool.h"
#include "engine/time/Clock.h"
#include "engine/time/Time.h"
#include "engine/time/Tweens.h"

namespace {
constexpr float WHOLE_TURN = 360;

enum Axis { X, Y, Z, ALL };

/// A tween or a delayed call.
struct Moving {
    int id = 0;
    bool alive = false, hasOwner = false, hasBehaviour = false, begun = false, paused = false;
    Ref<Object> owner;
    Lease<Behaviour> behaviour;
    OperationName operation;  // only for delayed calls
    vec3 from{0}, to{0};
    double start = 0, seconds = 0, pausedAt = 0, every = 0;
    std::uint64_t bornIn = 0;
    std::function<void(vec3)> write;  // null for delayed calls
    std::function<vec3()> read;       // reads the start value when the tween begins; may be null
    TweenOptions options;
};

// An id consists of the slot and a counter that changes when the slot is reused.
constexpr int SLOTS = 1 << 14;
constexpr int TENANTS = 1 << 16;

struct Runner {
    std::deque<Moving> slots;
    std::vector<int> free;
    std::vector<int> order;  // slots, oldest tween first
} runner;

Moving& SlotAt(std::size_t place) { return runner.slots[static_cast<std::size_t>(runner.order[place])]; }

Moving* Find(int id) {
    if (id <= 0) return nullptr;
    const auto slot = static_cast<std::size_t>(id % SLOTS);
    if (slot >= runner.slots.size()) return nullptr;
    Moving& moving = runner.slots[slot];
    return moving.alive && moving.id == id ? &moving : nullptr;
}

Moving& Begin(TweenOwner owner, float seconds, TweenOptions&& options) {
    int slot;
    if (runner.free.empty()) {
        slot = static_cast<int>(runner.slots.size());
        if (slot >= SLOTS) throw std::runtime_error("too many tweens at once");
        runner.slots.emplace_back().id = slot;
    } else {
        slot = runner.free.back();
        runner.free.pop_back();
    }
    Moving& moving = runner.slots[static_cast<std::size_t>(slot)];
    moving.id = slot + SLOTS * ((moving.id / SLOTS + 1) % TENANTS);
    if (moving.id == 0) moving.id = slot + SLOTS;
    moving.alive = true;
    moving.begun = moving.paused = false;
    moving.owner = owner.object;
    moving.hasOwner = owner.object != nullptr;
    moving.behaviour = Lease<Behaviour>(owner.behaviour);
    moving.hasBehaviour = owner.behaviour != nullptr;
    moving.options = std::move(options);
    // `punch` is an easing function, but may be given as `loopType`.
    if (moving.options.loopType == TweenType::punch) moving.options.ease = TweenType::punch;
    moving.start =
        Clock::Now(moving.options.useEstimatedTime) + static_cast<double>(std::max(moving.options.delay, 0.0f));
    moving.seconds = static_cast<double>(std::max(seconds, 0.0f));
    moving.bornIn = Time::Frame();
    runner.order.push_back(slot);
    return moving;
}

/// Ends a tween. `Tweens::Step` later releases its callbacks and its slot, when no loop uses them any more.
void End(Moving& moving) {
    moving.alive = false;
    moving.owner = nullptr;
}
void Clean(Moving& moving) {
    moving.write = nullptr;
    moving.read = nullptr;
    moving.options = {};
}

void Tell(const std::string& operation, const Ref<Object>& target, const Argument& argument) {
    if (!operation.empty() && target) target->Call(operation, argument);
}

/// Returns a point on a smooth curve through all points.
vec3 Along(const std::vector<vec3>& points, float fraction) {
    const float place = std::clamp(fraction, 0.0f, 1.0f) * static_cast<float>(points.size() - 1);
    const auto last = static_cast<int>(points.size()) - 1;
    const int i = std::min(static_cast<int>(place), last - 1);
    const float t = place - static_cast<float>(i);
    const auto at = [&](int index) { return points[static_cast<std::size_t>(std::clamp(index, 0, last))]; };
    const vec3 a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
    return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                   (3.0f * b - a - 3.0f * c + d) * t * t * t);
}

void CallNow(Moving& call) {
    if (Clock::Now(call.options.useEstimatedTime) < call.start || Time::Frame() == call.bornIn) return;
    if (call.every > 0) {
        call.start += call.every;
        const std::function<void()> then = call.options.then;  // a copy, because the call may cancel itself
        return then();
    }
    const std::function<void()> then = std::move(call.options.then);
    End(call);
    then();
}

void StepOne(Moving& moving) {
    if ((moving.hasOwner && !moving.owner) || (moving.hasBehaviour && !moving.behaviour)) return End(moving);
    if (!moving.write) return CallNow(moving);
    const double now = Clock::Now(moving.options.useEstimatedTime);
    if (moving.paused || now < moving.start) return;
    if (!moving.begun) {
        moving.begun = true;
        if (moving.read) moving.from = moving.read();
    }

    const TweenType loop = moving.options.loopType;
    const bool endless = loop == TweenType::pingPong || loop == TweenType::clamp;
    const bool landed = !endless && now >= moving.start + moving.seconds && Time::Frame() > moving.bornIn;
    double fraction = moving.seconds > 0 ? (now - moving.start) / moving.seconds : landed ? 1 : 0;
    if (loop == TweenType::clamp) {
        fraction -= std::floor(fraction);
    } else if (loop == TweenType::pingPong) {
        fraction = std::fmod(fraction, 2.0);
        if (fraction > 1) fraction = 2 - fraction;
    }
    const TweenType ease = moving.options.ease;
    const float t = static_cast<float>(std::clamp(fraction, 0.0, 1.0));
    const bool curved = ease == TweenType::animationCurve && moving.options.curve;
    // A curve or a punch may end elsewhere; everything else ends exactly on its target.
    const bool exact = landed && !curved && ease != TweenType::punch;
    const float place = curved ? moving.options.curve->At(t) : Ease(ease, t);
    moving.write(exact ? moving.to : moving.from + (moving.to - moving.from) * place);
    // `write` may have cancelled this tween.
    if (!moving.alive) return;
    Tell(moving.options.onUpdate, moving.options.onUpdateTarget, moving.options.onUpdateParam);
    if (!landed || !moving.alive) return;

    const TweenOptions options = std::move(moving.options);
    End(moving);
    if (options.then) options.then();
    Tell(options.onComplete, options.onCompleteTarget, options.onCompleteParam);
}

/// Starts a tween of a property of the object, or of one axis of it.
template <vec3 (Object::*GET)() const, void (Object::*SET)(vec3), Axis AXIS>
int Property(Object* object, vec3 to, float seconds, TweenOptions&& options) {
    Moving& moving = Begin(object, seconds, std::move(options));
    moving.to = to;
    moving.read = [it = Ref<Object>(object)] { return ((*it).*GET)(); };
    moving.write = [it = Ref<Object>(object)](vec3 value) {
        vec3 whole = value;
        if constexpr (AXIS != ALL) {
            whole = ((*it).*GET)();
            whole[AXIS] = value[AXIS];
        }
        ((*it).*SET)(whole);
    };
    return moving.id;
}
constexpr auto WorldPlace = &Property<&Object::Position, &Object::Position, ALL>;
template <Axis AXIS>
constexpr auto LocalPlace = &Property<&Object::LocalPosition, &Object::LocalPosition, AXIS>;
template <Axis AXIS>
constexpr auto LocalSize = &Property<&Object::LocalScale, &Object::LocalScale, AXIS>;

/// Steps all tweens and delayed calls from this place in `order` on. Those that are added meanwhile are not stepped.
void StepFrom(std::size_t first) {
    for (std::size_t i = first, count = runner.order.size(); i < count; ++i) {
        Moving& moving = SlotAt(i);
        if (!moving.alive) continue;
        const Ref<Object> owner = moving.owner;
        try {
            StepOne(moving);
        } catch (const std::exception& error) {
            Log::Error("A tween of \"{}\" failed: {}", owner ? owner->Path() : "nobody", error.what());
            End(moving);
        }
    }
}

/// Visits all tweens of an object, but not its delayed calls.
template <class Do>
void ForAll(const Object* owner, Do does) {
    for (const int slot : runner.order) {
        Moving& moving = runner.slots[static_cast<std::size_t>(slot)];
        if (moving.alive && moving.hasOwner && moving.write && moving.owner == owner) does(moving);
    }
}
}  // namespace

void Tweens::Step() {
    StepFrom(0);
    std::erase_if(runner.order, [](int slot) {
        Moving& moving = runner.slots[static_cast<std::size_t>(slot)];
        if (moving.alive) return false;
        Clean(moving);
        runner.free.push_back(slot);
        return true;
    });
}

void Tweens::ShowNew() {
    std::size_t first = runner.order.size();
    while (first > 0 && !SlotAt(first - 1).begun && SlotAt(first - 1).bornIn == Time::Frame()) --first;
    StepFrom(first);
}

void Tweens::Clear() { runner = {}; }

std::size_t Tweens::Count() {
    return static_cast<std::size_t>(
        std::ranges::count_if(runner.slots, [](const Moving& moving) { return moving.alive; }));
}

int Tweens::AddCall(Behaviour& behaviour, const OperationName& operation, std::function<void()> call, Delay delay,
                    float every) {
    TweenOptions options;
    options.then = std::move(call);
    options.delay = delay.seconds;
    options.useEstimatedTime = delay.isReal;
    Moving& moving = Begin(&behaviour, 0, std::move(options));
    moving.operation = operation;
    moving.every = static_cast<double>(every);
    return moving.id;
}

void Tweens::CancelCalls(const Behaviour& behaviour, const OperationName* operation) {
    for (const int slot : runner.order) {
        Moving& moving = runner.slots[static_cast<std::size_t>(slot)];
        if (moving.alive && !moving.write && moving.behaviour.Get() == &behaviour &&
            (!operation || moving.operation == *operation))
            End(moving);
    }
}

TweenOwner::TweenOwner(Behaviour* owner) : object(owner ? owner->object : nullptr), behaviour(owner) {}

int Tween::Value(TweenOwner owner, float from, float to, float seconds, std::function<void(float)> step,
                 TweenOptions options) {
    auto write = [step = std::move(step)](vec3 value) { step(value.x); };
    return Value(owner, vec3(from), vec3(to), seconds, std::move(write), std::move(options));
}
int Tween::Value(TweenOwner owner, vec3 from, vec3 to, float seconds, std::function<void(vec3)> step,
                 TweenOptions options) {
    Moving& moving = Begin(owner, seconds, std::move(options));
    moving.from = from;
    moving.to = to;
    moving.write = std::move(step);
    return moving.id;
}

int Tween::Move(Object* object, vec3 to, float seconds, TweenOptions options) {
    return WorldPlace(object, to, seconds, std::move(options));
}
int Tween::MoveLocal(Object* object, vec3 to, float seconds, TweenOptions options) {
    return LocalPlace<ALL>(object, to, seconds, std::move(options));
}
int Tween::MoveLocalX(Object* object, float to, float seconds, TweenOptions options) {
    return LocalPlace<X>(object, vec3(to), seconds, std::move(options));
}
int Tween::MoveLocalY(Object* object, float to, float seconds, TweenOptions options) {
    return LocalPlace<Y>(object, vec3(to), seconds, std::move(options));
}
int Tween::MoveLocalZ(Object* object, float to, float seconds, TweenOptions options) {
    return LocalPlace<Z>(object, vec3(to), seconds, std::move(options));
}
int Tween::Scale(Object* object, vec3 to, float seconds, TweenOptions options) {
    return LocalSize<ALL>(object, to, seconds, std::move(options));
}
int Tween::ScaleX(Object* object, float to, float seconds, TweenOptions options) {
    return LocalSize<X>(object, vec3(to), seconds, std::move(options));
}
int Tween::ScaleY(Object* object, float to, float seconds, TweenOptions options) {
    return LocalSize<Y>(object, vec3(to), seconds, std::move(options));
}
int Tween::Turn(Object* object, vec3 to, float seconds, TweenOptions options) {
    const auto turn = [object = Ref<Object>(object), to, from = std::optional<quat>()](float part) mutable {
        if (!from) from = object->Rotation();
        if (part == 1)
            object->EulerAngles(to);
        else
            object->Rotation(glm::slerp(*from, ToRotation(to), part));
    };
    return Value(object, 0, 1, seconds, turn, std::move(options));
}
int Tween::TurnZ(Object* object, float to, float seconds, TweenOptions options) {
    const auto turn = [object = Ref<Object>(object), to, way = std::optional<float>()](float part) mutable {
        vec3 angles = object->LocalEulerAngles();
        // The current angle reads 300 if it was set to -60.
        if (!way) way = std::trunc(to / WHOLE_TURN) * WHOLE_TURN + std::remainder(to - angles.z, WHOLE_TURN);
        angles.z = to - *way * (1 - part);
        object->LocalEulerAngles(angles);
    };
    return Value(object, 0, 1, seconds, turn, std::move(options));
}
int Tween::MoveAlong(Object* object, std::vector<vec3> points, float seconds, TweenOptions options) {
    if (points.size() < 2) return points.empty() ? NONE : Move(object, points.front(), seconds, std::move(options));
    auto walk = [object = Ref<Object>(object), points = std::move(points)](float part) {
        object->Position(part == 1 ? points.back() : Along(points, part));
    };
    return Value(object, 0, 1, seconds, std::move(walk), std::move(options));
}

void Tween::Cancel(int id) {
    if (Moving* moving = Find(id)) End(*moving);
}
void Tween::CancelAll(const Object* owner) {
    ForAll(owner, [](Moving& moving) { End(moving); });
}
void Tween::CancelAllBelow(const Object* top) {
    for (const int slot : runner.order) {
        Moving& moving = runner.slots[static_cast<std::size_t>(slot)];
        if (!moving.alive || !moving.write) continue;
        const Object* owner = moving.owner;
        if (owner && (owner == top || owner->IsBelow(top))) End(moving);
    }
}
void Tween::Pause(const Object* owner) {
    ForAll(owner, [](Moving& moving) {
        if (moving.paused) return;
        moving.paused = true;
        moving.pausedAt = Clock::Now(moving.options.useEstimatedTime);
    });
}
void Tween::Resume(const Object* owner) {
    ForAll(owner, [](Moving& moving) {
        if (!moving.paused) return;
        moving.paused = false;
        moving.start += Clock::Now(moving.options.useEstimatedTime) - moving.pausedAt;
    });
}
bool Tween::IsTweening(const Object* owner) {
    bool tweening = false;
    ForAll(owner, [&](const Moving&) { tweening = true; });
    return tweening;
}
bool Tween::IsTweening(int id) { return Find(id) != nullptr; }
