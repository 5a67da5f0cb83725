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
constexpr float FULL_TURN_DEGREES = 360;

enum Axis { X, Y, Z, ALL };

/// A tween or a delayed call.
struct ActiveTween {
    int id = 0;
    bool isActive = false, hasOwner = false, hasBehaviour = false, hasBegun = false, isPaused = false;
    Ref<Object> owner;
    Lease<Behaviour> behaviour;
    OperationName operation;  // only for delayed calls
    vec3 from{0}, to{0};
    double startTime = 0, duration = 0, pausedAt = 0, repeatInterval = 0;
    std::uint64_t createdInFrame = 0;
    std::function<void(vec3)> setValue;    // null for delayed calls
    std::function<vec3()> readStartValue;  // reads the start value when the tween begins; may be null
    TweenOptions options;
};

// An id consists of the slot and its generation, which changes when the slot is reused.
constexpr int MAX_TWEENS = 1 << 14;
constexpr int MAX_GENERATIONS = 1 << 16;

struct Runner {
    std::deque<ActiveTween> slots;
    std::vector<int> freeSlots;
    std::vector<int> usedSlots;  // slots, oldest tween first
} runner;

/// Returns the tween at this index of `usedSlots`. The oldest tween is at index 0.
ActiveTween& TweenAt(std::size_t index) { return runner.slots[static_cast<std::size_t>(runner.usedSlots[index])]; }

/// Returns the tween with this id, or null if it has ended.
ActiveTween* FindTween(int id) {
    if (id <= 0) return nullptr;
    const auto slot = static_cast<std::size_t>(id % MAX_TWEENS);  // the rest of the id is the slot's generation
    if (slot >= runner.slots.size()) return nullptr;
    ActiveTween& tween = runner.slots[slot];
    return tween.isActive && tween.id == id ? &tween : nullptr;
}

/// Adds a tween. The caller then sets what the tween does.
ActiveTween& CreateTween(TweenOwner owner, float seconds, TweenOptions&& options) {
    // Find a free slot, or add one.
    int slot;
    if (runner.freeSlots.empty()) {
        slot = static_cast<int>(runner.slots.size());
        if (slot >= MAX_TWEENS) throw std::runtime_error("too many tweens at once");
        runner.slots.emplace_back().id = slot;
    } else {
        slot = runner.freeSlots.back();
        runner.freeSlots.pop_back();
    }
    ActiveTween& tween = runner.slots[static_cast<std::size_t>(slot)];

    // Combine the slot and the number of its uses into a new id. 0 is not a valid id.
    const int useCount = (tween.id / MAX_TWEENS + 1) % MAX_GENERATIONS;
    tween.id = slot + MAX_TWEENS * useCount;
    if (tween.id == 0) tween.id = slot + MAX_TWEENS;

    tween.isActive = true;
    tween.hasBegun = tween.isPaused = false;

    // `owner` and `behaviour` may become null later. `hasOwner` and `hasBehaviour` still tell that they were set.
    tween.owner = owner.object;
    tween.hasOwner = owner.object != nullptr;
    tween.behaviour = Lease<Behaviour>(owner.behaviour);
    tween.hasBehaviour = owner.behaviour != nullptr;

    // `punch` may be given as `loopType`, too.
    tween.options = std::move(options);
    if (tween.options.loopType == TweenType::punch) tween.options.ease = TweenType::punch;

    const double now = Clock::Now(/*realTime=*/tween.options.isRealTime);
    tween.startTime = now + static_cast<double>(std::max(tween.options.delay, 0.0f));
    tween.duration = static_cast<double>(std::max(seconds, 0.0f));
    tween.createdInFrame = Time::Frame();
    runner.usedSlots.push_back(slot);
    return tween;
}

/// Ends a tween. `Tweens::Step` later releases its callbacks and its slot, when no loop uses them any more.
void EndTween(ActiveTween& tween) {
    tween.isActive = false;
    tween.owner = nullptr;
}
void ReleaseCallbacks(ActiveTween& tween) {
    tween.setValue = nullptr;
    tween.readStartValue = nullptr;
    tween.options = {};
}

void CallByName(const std::string& operation, const Ref<Object>& target, const Argument& argument) {
    if (!operation.empty() && target) target->Call(operation, argument);
}

/// Returns a point on a smooth curve through all points, a Catmull-Rom spline. `fraction` is 0 at the first point, and
/// 1 at the last one.
vec3 PointOnCurve(const std::vector<vec3>& points, float fraction) {
    const float exactIndex = std::clamp(fraction, 0.0f, 1.0f) * static_cast<float>(points.size() - 1);
    const auto lastIndex = static_cast<int>(points.size()) - 1;
    const int i = std::min(static_cast<int>(exactIndex), lastIndex - 1);
    const float t = exactIndex - static_cast<float>(i);
    const auto pointAt = [&](int index) { return points[static_cast<std::size_t>(std::clamp(index, 0, lastIndex))]; };
    const vec3 a = pointAt(i - 1), b = pointAt(i), c = pointAt(i + 1), d = pointAt(i + 2);
    return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                   (3.0f * b - a - 3.0f * c + d) * t * t * t);
}

/// Makes a delayed call if its time has come, but never in the frame in which it was added.
void MakeCallIfDue(ActiveTween& call) {
    const bool usesRealTime = call.options.isRealTime;
    const double now = Clock::Now(usesRealTime);
    if (now < call.startTime || Time::Frame() == call.createdInFrame) return;
    if (call.repeatInterval > 0) {
        call.startTime += call.repeatInterval;
        const std::function<void()> then = call.options.then;
        return then();
    }
    const std::function<void()> then = std::move(call.options.then);
    EndTween(call);
    then();
}

/// Sets the value that a tween has in this frame, and ends the tween if it has finished. Makes a delayed call if it is
/// due.
void StepTween(ActiveTween& tween) {
    const bool isOwnerGone = (tween.hasOwner && !tween.owner) || (tween.hasBehaviour && !tween.behaviour);
    if (isOwnerGone) return EndTween(tween);
    const bool isDelayedCall = !tween.setValue;
    if (isDelayedCall) return MakeCallIfDue(tween);
    const double now = Clock::Now(/*realTime=*/tween.options.isRealTime);
    if (tween.isPaused || now < tween.startTime) return;
    if (!tween.hasBegun) {
        tween.hasBegun = true;
        if (tween.readStartValue) tween.from = tween.readStartValue();
    }

    const TweenType loop = tween.options.loopType;
    const bool repeatsForever = loop == TweenType::pingPong || loop == TweenType::clamp;
    const bool hasReachedEnd =
        !repeatsForever && now >= tween.startTime + tween.duration && Time::Frame() > tween.createdInFrame;
    double elapsedFraction = tween.duration > 0 ? (now - tween.startTime) / tween.duration : hasReachedEnd ? 1 : 0;
    if (loop == TweenType::clamp) {
        elapsedFraction -= std::floor(elapsedFraction);
    } else if (loop == TweenType::pingPong) {
        elapsedFraction = std::fmod(elapsedFraction, 2.0);
        if (elapsedFraction > 1) elapsedFraction = 2 - elapsedFraction;
    }
    const TweenType ease = tween.options.ease;
    const float timeFraction = static_cast<float>(std::clamp(elapsedFraction, 0.0, 1.0));
    const bool usesCurve = ease == TweenType::animationCurve && tween.options.curve;
    // A curve or a punch may end elsewhere; everything else ends exactly on its target.
    const bool endsOnTarget = hasReachedEnd && !usesCurve && ease != TweenType::punch;
    const float progress = usesCurve ? tween.options.curve->At(timeFraction) : Ease(ease, timeFraction);
    tween.setValue(endsOnTarget ? tween.to : tween.from + (tween.to - tween.from) * progress);
    // `setValue` may have cancelled this tween.
    if (!tween.isActive) return;
    CallByName(tween.options.onUpdate, tween.options.onUpdateTarget, tween.options.onUpdateParam);
    if (!hasReachedEnd || !tween.isActive) return;

    const TweenOptions options = std::move(tween.options);
    EndTween(tween);
    if (options.then) options.then();
    CallByName(options.onComplete, options.onCompleteTarget, options.onCompleteParam);
}

/// Starts a tween of a property of the object, such as its scale, or only of the property's x, y or z.
template <vec3 (Object::*GET)() const, void (Object::*SET)(vec3), Axis AXIS>
int TweenProperty(Object* object, vec3 to, float seconds, TweenOptions&& options) {
    // GET and SET are the functions of Object that read and set the property.
    ActiveTween& tween = CreateTween(object, seconds, std::move(options));
    tween.to = to;
    tween.readStartValue = [target = Ref<Object>(object)] { return ((*target).*GET)(); };
    tween.setValue = [target = Ref<Object>(object)](vec3 value) {
        vec3 newValue = value;
        if constexpr (AXIS != ALL) {
            newValue = ((*target).*GET)();  // the other two axes keep their values
            newValue[AXIS] = value[AXIS];
        }
        ((*target).*SET)(newValue);
    };
    return tween.id;
}
constexpr auto TweenWorldPosition = &TweenProperty<&Object::Position, &Object::Position, ALL>;
template <Axis AXIS>
constexpr auto TweenLocalPosition = &TweenProperty<&Object::LocalPosition, &Object::LocalPosition, AXIS>;
template <Axis AXIS>
constexpr auto TweenLocalScale = &TweenProperty<&Object::LocalScale, &Object::LocalScale, AXIS>;

/// Advances the tweens and delayed calls in `usedSlots`, beginning at `firstIndex`. Those that are added meanwhile have
/// to wait.
void StepTweensFrom(std::size_t firstIndex) {
    for (std::size_t i = firstIndex, count = runner.usedSlots.size(); i < count; ++i) {
        ActiveTween& tween = TweenAt(i);
        if (!tween.isActive) continue;
        const Ref<Object> owner = tween.owner;  // for the error message, because a tween that ends forgets it
        try {
            StepTween(tween);
        } catch (const std::exception& error) {
            Log::Error("A tween of \"{}\" failed: {}", owner ? owner->Path() : "no object", error.what());
            EndTween(tween);
        }
    }
}

/// Visits all tweens of an object, but not its delayed calls.
template <class Visit>
void ForEachTweenOf(const Object* owner, Visit visit) {
    for (const int slot : runner.usedSlots) {
        ActiveTween& tween = runner.slots[static_cast<std::size_t>(slot)];
        if (tween.isActive && tween.hasOwner && tween.setValue && tween.owner == owner) visit(tween);
    }
}
}  // namespace

/// Advances all tweens and delayed calls, and frees the slots of those that have ended.
void Tweens::Step() {
    StepTweensFrom(0);
    std::erase_if(runner.usedSlots, [](int slot) {
        ActiveTween& tween = runner.slots[static_cast<std::size_t>(slot)];
        if (tween.isActive) return false;
        ReleaseCallbacks(tween);
        runner.freeSlots.push_back(slot);
        return true;
    });
}

/// Advances the tweens that were created during or after `Step` in this frame. They are at the end of the list.
void Tweens::StepNewTweens() {
    std::size_t firstNew = runner.usedSlots.size();
    while (firstNew > 0 && !TweenAt(firstNew - 1).hasBegun && TweenAt(firstNew - 1).createdInFrame == Time::Frame())
        --firstNew;
    StepTweensFrom(firstNew);
}

void Tweens::Clear() { runner = {}; }

std::size_t Tweens::Count() {
    return static_cast<std::size_t>(
        std::ranges::count_if(runner.slots, [](const ActiveTween& tween) { return tween.isActive; }));
}

/// Adds a delayed call, which is a tween that changes no value.
int Tweens::AddCall(Behaviour& behaviour, const OperationName& operation, std::function<void()> call, Delay delay,
                    float interval) {
    TweenOptions options;
    options.then = std::move(call);
    options.delay = delay.seconds;
    options.isRealTime = delay.isRealTime;
    ActiveTween& delayedCall = CreateTween(&behaviour, /*seconds=*/0, std::move(options));
    delayedCall.operation = operation;
    delayedCall.repeatInterval = static_cast<double>(interval);
    return delayedCall.id;
}

/// Cancels the behaviour's delayed calls of one member function, such as `&Door::Open`. If `operation` is null, cancels
/// all delayed calls of the behaviour.
void Tweens::CancelCalls(const Behaviour& behaviour, const OperationName* operation) {
    for (const int slot : runner.usedSlots) {
        ActiveTween& tween = runner.slots[static_cast<std::size_t>(slot)];
        const bool isDelayedCall = !tween.setValue;
        if (!tween.isActive || !isDelayedCall || tween.behaviour.Get() != &behaviour) continue;
        if (!operation || tween.operation == *operation) EndTween(tween);
    }
}

TweenOwner::TweenOwner(Behaviour* owner) : object(owner ? owner->object : nullptr), behaviour(owner) {}

int Tween::Value(TweenOwner owner, float from, float to, float seconds, std::function<void(float)> step,
                 TweenOptions options) {
    auto setValue = [step = std::move(step)](vec3 value) { step(value.x); };
    return Value(owner, vec3(from), vec3(to), seconds, std::move(setValue), std::move(options));
}
int Tween::Value(TweenOwner owner, vec3 from, vec3 to, float seconds, std::function<void(vec3)> step,
                 TweenOptions options) {
    ActiveTween& tween = CreateTween(owner, seconds, std::move(options));
    tween.from = from;
    tween.to = to;
    tween.setValue = std::move(step);
    return tween.id;
}

int Tween::Move(Object* object, vec3 to, float seconds, TweenOptions options) {
    return TweenWorldPosition(object, to, seconds, std::move(options));
}
int Tween::MoveLocal(Object* object, vec3 to, float seconds, TweenOptions options) {
    return TweenLocalPosition<ALL>(object, to, seconds, std::move(options));
}
int Tween::MoveLocalX(Object* object, float to, float seconds, TweenOptions options) {
    return TweenLocalPosition<X>(object, vec3(to), seconds, std::move(options));
}
int Tween::MoveLocalY(Object* object, float to, float seconds, TweenOptions options) {
    return TweenLocalPosition<Y>(object, vec3(to), seconds, std::move(options));
}
int Tween::MoveLocalZ(Object* object, float to, float seconds, TweenOptions options) {
    return TweenLocalPosition<Z>(object, vec3(to), seconds, std::move(options));
}
int Tween::Scale(Object* object, vec3 to, float seconds, TweenOptions options) {
    return TweenLocalScale<ALL>(object, to, seconds, std::move(options));
}
int Tween::ScaleX(Object* object, float to, float seconds, TweenOptions options) {
    return TweenLocalScale<X>(object, vec3(to), seconds, std::move(options));
}
int Tween::ScaleY(Object* object, float to, float seconds, TweenOptions options) {
    return TweenLocalScale<Y>(object, vec3(to), seconds, std::move(options));
}
/// Turns the object the shortest way to the angles `to`, in degrees in the world.
int Tween::Turn(Object* object, vec3 to, float seconds, TweenOptions options) {
    const auto turn = [object = Ref<Object>(object), to, from = std::optional<quat>()](float progress) mutable {
        if (!from) from = object->Rotation();  // when the tween begins, which may be after a delay
        if (progress == 1)
            object->EulerAngles(to);  // exactly, without the rounding errors of `slerp`
        else
            object->Rotation(glm::slerp(*from, ToRotation(to), progress));
    };
    return Value(object, 0, 1, seconds, turn, std::move(options));
}
/// Turns the object about its z axis, the shortest way to the angle `to`, in degrees. Each 360 degrees in `to` add a
/// full turn: with 90, the object turns directly to 90 degrees, and with 450, it makes a full turn more.
int Tween::TurnZ(Object* object, float to, float seconds, TweenOptions options) {
    const auto turn = [object = Ref<Object>(object), to,
                       degreesToTurn = std::optional<float>()](float progress) mutable {
        vec3 angles = object->LocalEulerAngles();
        const bool isFirstStep = !degreesToTurn;
        if (isFirstStep) {
            // For example, the object is at 100 degrees, and `to` is 450. This is a full turn, and 10 degrees back.
            const float fullTurnDegrees = std::trunc(to / FULL_TURN_DEGREES) * FULL_TURN_DEGREES;  // 360
            const float shortestWay = std::remainder(to - angles.z, FULL_TURN_DEGREES);            // -10
            degreesToTurn = fullTurnDegrees + shortestWay;                                         // 350
        }
        const float degreesLeft = *degreesToTurn * (1 - progress);
        angles.z = to - degreesLeft;
        object->LocalEulerAngles(angles);
    };
    return Value(object, 0, 1, seconds, turn, std::move(options));
}
int Tween::MoveAlong(Object* object, std::vector<vec3> points, float seconds, TweenOptions options) {
    if (points.size() < 2) return points.empty() ? NONE : Move(object, points.front(), seconds, std::move(options));
    auto walk = [object = Ref<Object>(object), points = std::move(points)](float progress) {
        object->Position(progress == 1 ? points.back() : PointOnCurve(points, progress));
    };
    return Value(object, 0, 1, seconds, std::move(walk), std::move(options));
}

void Tween::Cancel(int id) {
    if (ActiveTween* tween = FindTween(id)) EndTween(*tween);
}
void Tween::CancelAll(const Object* owner) {
    ForEachTweenOf(owner, [](ActiveTween& tween) { EndTween(tween); });
}
/// Cancels the tweens of this object and of all objects below it, but not their delayed calls.
void Tween::CancelAllBelow(const Object* root) {
    for (const int slot : runner.usedSlots) {
        ActiveTween& tween = runner.slots[static_cast<std::size_t>(slot)];
        const bool isDelayedCall = !tween.setValue;
        if (!tween.isActive || isDelayedCall) continue;
        const Object* owner = tween.owner;
        if (owner && (owner == root || owner->IsBelow(root))) EndTween(tween);
    }
}
void Tween::Pause(const Object* owner) {
    ForEachTweenOf(owner, [](ActiveTween& tween) {
        if (tween.isPaused) return;
        tween.isPaused = true;
        tween.pausedAt = Clock::Now(tween.options.isRealTime);
    });
}
void Tween::Resume(const Object* owner) {
    ForEachTweenOf(owner, [](ActiveTween& tween) {
        if (!tween.isPaused) return;
        tween.isPaused = false;
        tween.startTime += Clock::Now(tween.options.isRealTime) - tween.pausedAt;
    });
}
bool Tween::IsTweening(const Object* owner) {
    bool isTweening = false;
    ForEachTweenOf(owner, [&](const ActiveTween&) { isTweening = true; });
    return isTweening;
}
bool Tween::IsTweening(int id) { return FindTween(id) != nullptr; }
