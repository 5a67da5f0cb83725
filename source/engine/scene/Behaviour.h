#pragma once

#include <cstdint>
#include <cstring>
#include <functional>
#include <string_view>
#include <type_traits>
#include <typeinfo>

#include "engine/data/Argument.h"
#include "engine/data/Describe.h"
#include "engine/scene/Ref.h"
#include "engine/time/Sequence.h"

class ClassTable;
class Object;
struct BehaviourTypeInfo;

/// The delay before a call: `2` is two seconds of game time, `RealSeconds(2)` two seconds that also pass while the game
/// is paused.
struct Delay {
    Delay(float gameSeconds) : seconds(gameSeconds) {}
    Delay(const RealSeconds& realSeconds) : seconds(static_cast<float>(realSeconds.seconds)), isRealTime(true) {}
    float seconds;
    bool isRealTime = false;
};

/// Identifies a member function, for example `&Door::Open`, so that its delayed calls can be cancelled. Lambdas cannot
/// be identified. Their delayed calls can be cancelled only by the id that `CallLater` returns.
class OperationName {
public:
    template <class Operation>
    OperationName(const Operation& operation) {
        if constexpr (std::is_member_function_pointer_v<Operation>) {
            static_assert(sizeof(operation) <= sizeof(pointer_));
            type_ = &typeid(Operation);
            std::memcpy(pointer_, &operation, sizeof(operation));
        }
    }
    OperationName() = default;
    OperationName(const OperationName&) = default;
    bool operator==(const OperationName& other) const {
        return type_ && other.type_ && *type_ == *other.type_ &&
               !std::memcmp(pointer_, other.pointer_, sizeof(pointer_));
    }

private:
    const std::type_info* type_ = nullptr;
    unsigned char pointer_[2 * sizeof(void*)] = {};
};

/// The base of all components that make an object do something. Derived classes override the functions `On..`, which
/// the engine calls. A behaviour is on while it is enabled and its object and all parents are active.
class Behaviour : public Referable {
public:
    /// The object that this behaviour belongs to. Never null, because the object is deleted after its behaviours.
    Object* const object;

    // ---- the steps of a behaviour's life, in their order. An override calls the step of its base class first.
    /// Runs inside the call that adds the behaviour to its object. Also runs whenever the object is taken from a
    /// `Pool`, which keeps used objects for their next use.
    virtual void OnCreated() {}
    /// Runs whenever `IsOn` becomes true.
    virtual void OnEnabled() {}
    /// Runs once, before the first `OnFrame`.
    virtual void OnStarted() {}
    /// Runs in every frame while the behaviour is on.
    virtual void OnFrame() {}
    /// Runs whenever `IsOn` becomes false, also before the behaviour is deleted.
    virtual void OnDisabled() {}
    /// Runs before the behaviour is deleted. Also runs whenever its object returns to a `Pool`, unless
    /// `Pool::SkipOnDestroyedWhenReturned` prevents this.
    virtual void OnDestroyed() {}
    /// Called with true when the game goes to the background or is about to close, and with false when it comes back.
    /// Not called while the behaviour is off.
    virtual void OnPaused(bool isPaused) {}

    bool Enabled() const { return enabled_; }
    void Enabled(bool enabled);
    /// Returns whether this behaviour is enabled, and its object and all parents are active.
    bool IsOn() const { return isOn_; }
    /// Removes this behaviour at the end of the frame. The object stays.
    void Destroy();
    bool IsDestroyed() const { return destroyed_; }

    // ---- sequences
    /// Starts a sequence, which is a coroutine, on this behaviour. Its code runs at once, up to its first wait. Does
    /// nothing if the object is inactive.
    SequenceHandle Start(Sequence sequence);
    /// Stops all sequences of one member function that run on this behaviour: `Stop(&Door::Open)`.
    void Stop(const SequenceName& operation);
    void StopAll();
    bool IsRunning(const SequenceName& operation) const;

    // ---- delayed calls. They are also made while this behaviour is off. They are cancelled when it is destroyed or
    // its object returns to a pool. If a call must happen even then, use `CallLater` of a behaviour that lives longer.
    /// Calls an operation or a lambda after a delay: `CallLater(&Door::Open, 2, speed)` calls `Open(speed)` after two
    /// seconds. If the operation is a sequence, it is started. Returns an id, with which `Tween::Cancel` cancels the
    /// call.
    template <class Operation, class... Args>
    int CallLater(Operation operation, Delay delay, Args... args) {
        return AddDelayedCall(operation, MakeCall(operation, args...), delay, 0);
    }
    /// Calls an operation or a lambda after `firstDelay`, and then again every `interval` seconds.
    template <class Operation>
    int CallRepeatedly(Operation operation, Delay firstDelay, float interval) {
        return AddDelayedCall(operation, MakeCall(operation), firstDelay, interval);
    }
    /// Cancels the delayed calls of an operation: `CancelCalls(&Door::Open)`.
    void CancelCalls(const OperationName& operation);
    void CancelCalls();

    /// Calls a member function by its name, for example a name from a layout file. If the function is a sequence, it is
    /// started. Logs a warning and returns false if there is no such function. Also returns false if the argument does
    /// not fit.
    bool Call(std::string_view operation, const Argument& argument = {});
    /// Calls a member function by its name, if the behaviour has such a function. Returns false if it has none, or if
    /// the argument does not fit. Unlike `Call`, logs no warning about a missing function.
    bool TryCall(std::string_view operation, const Argument& argument = {});

    /// Returns the table of the members and functions that this behaviour's class lists with the macro `DESCRIBE`. Null
    /// if the class does not use that macro.
    const ClassTable* Table() const { return table_; }

protected:
    Behaviour();

private:
    friend class Object;
    friend class World;
    friend class Pool;
    friend class Templates;
    /// Adds a behaviour to the object. Runs `OnCreated`, and `OnEnabled` if the behaviour is on. If the object is a
    /// template, which only serves as an original for copies, runs neither.
    static Behaviour* CreateAndInitialize(Object& object, Behaviour* (*construct)(), const BehaviourTypeInfo& typeInfo);
    /// Adds a behaviour to the object, but does not run `OnCreated` yet.
    static Behaviour* Create(Object& object, Behaviour* (*construct)(), const BehaviourTypeInfo& typeInfo);
    /// Runs `OnCreated`, and `OnEnabled` if the behaviour is on.
    void Initialize();
    void UpdateIsOn();
    int AddDelayedCall(const OperationName& operation, std::function<void()> call, Delay delay, float interval);
    template <class Operation, class... Args>
    std::function<void()> MakeCall(Operation operation, Args... args) {
        static_assert(((!std::is_pointer_v<Args> || std::is_same_v<Args, const char*>)&&...),
                      "a delayed call takes values and Refs, no pointers");
        return [this, operation, args...] { CallOperation(operation, args...); };
    }
    template <class Operation, class... Args>
    void CallOperation(const Operation& operation, const Args&... args) {
        if constexpr (std::is_member_function_pointer_v<Operation>)
            CallMethod(operation, args...);
        else
            StartIfSequence([&]() -> decltype(auto) { return operation(args...); });
    }
    template <class Function, class T, class... Args>
    void CallMethod(Function T::*operation, const Args&... args) {
        StartIfSequence([&]() -> decltype(auto) { return (dynamic_cast<T&>(*this).*operation)(args...); });
    }
    template <class Call>
    void StartIfSequence(Call call) {
        if constexpr (std::is_same_v<decltype(call()), Sequence>)
            Start(call());
        else
            call();
    }

    const ClassTable* table_ = nullptr;
    /// The value of `Population::onFramePass` when this behaviour was last switched on. If that happened while the
    /// engine was calling `OnFrame` of all behaviours, this behaviour has to wait for the next frame.
    std::uint64_t switchedOnInPass_ = 0;
    std::uint32_t creationNumber_ = 0;  // lower for older behaviours
    bool isInitialized_ = false;        // whether `OnCreated` has run, and `OnDestroyed` has not run since
    bool hasStarted_ = false;           // whether `OnStarted` has run
    bool enabled_ = true;
    bool isOn_ = false;
    bool destroyed_ = false;
    bool isBeingDeleted_ = false;  // whether the deletion has begun; `OnDestroyed` may not have run yet
    bool isQueuedToStart_ = false;
};

/// The type of a behaviour, and whether that class overrides `OnFrame`. To save time, the engine calls `OnFrame` only
/// on behaviours that override it.
struct BehaviourTypeInfo {
    const std::type_info* type = nullptr;
    bool overridesOnFrame = true;

    template <class T>
    static BehaviourTypeInfo Of() {
        BehaviourTypeInfo info;
        info.type = &typeid(T);
        if constexpr (requires { &T::OnFrame; })
            info.overridesOnFrame = !std::is_same_v<decltype(&T::OnFrame), void (Behaviour::*)()>;
        return info;
    }
};
