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
struct Steps;

/// The delay before a call. A plain number means seconds of game time. `RealSeconds` also pass while the game is
/// paused.
struct Delay {
    Delay(float ofGameTime) : seconds(ofGameTime) {}
    Delay(const RealSeconds& real) : seconds(static_cast<float>(real.seconds)), isReal(true) {}
    float seconds;
    bool isReal = false;
};

/// Identifies an operation of a class, `&Door::Open`, so that its delayed calls can be cancelled. Lambdas cannot be
/// identified: two of them are never equal.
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

/// A component that makes its object do something. It is created, enabled and started, and then stepped once a frame
/// while it is on. It is on while it is enabled and its object and all parents are active.
class Behaviour : public Referable {
public:
    /// The object that this behaviour belongs to. It outlives the behaviour.
    Object* const object;

    // ---- life cycle steps, in their order. An override calls the step of its base class first.
    /// `OnCreated` runs inside the call that adds the behaviour. `OnEnabled` and `OnDisabled` run whenever the
    /// behaviour goes on or off. `OnStarted` runs once, before the first `OnFrame`.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStarted() {}
    virtual void OnFrame() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    /// Called with true when the game goes to the background, and with false when it comes back.
    virtual void OnPaused(bool) {}

    bool Enabled() const { return enabled_; }
    void Enabled(bool enabled);
    /// Whether this behaviour is enabled, and its object and all parents are active.
    bool IsOn() const { return on_; }
    /// Removes this behaviour at the end of the frame. The object stays.
    void Destroy();
    bool IsDestroyed() const { return destroyed_; }

    // ---- sequences
    /// Starts a sequence on this behaviour and runs it up to its first wait. Does nothing if the object is inactive.
    Running Start(Sequence sequence);
    /// Stops all running sequences of an operation on this behaviour: `Stop(&Door::Open)`.
    void Stop(const SequenceName& operation);
    void StopAll();
    bool IsRunning(const SequenceName& operation) const;

    // ---- delayed calls. They are also made while this behaviour is off. They are cancelled when it is destroyed or
    // its object returns to a pool. If a call must happen even then, use `CallLater` of a behaviour that lives longer.
    /// Calls an operation or a lambda after a delay: `CallLater(&Door::Open, 2, speed)` calls `Open(speed)` after two
    /// seconds, `CallLater([this] { isOpen = true; }, RealSeconds(2))` a lambda. If the operation is a sequence, it is
    /// started. Returns an id for `Tween::Cancel`.
    template <class Operation, class... Given>
    int CallLater(Operation operation, Delay delay, Given... given) {
        return AddCall(operation, Calling(operation, given...), delay, 0);
    }
    /// Calls an operation or a lambda after the delay `firstAfter`, and then again every `every` seconds.
    template <class Operation>
    int CallRepeatedly(Operation operation, Delay firstAfter, float every) {
        return AddCall(operation, Calling(operation), firstAfter, every);
    }
    /// Cancels the delayed calls of an operation: `CancelCalls(&Door::Open)`.
    void CancelCalls(const OperationName& operation);
    void CancelCalls();

    /// Calls an operation by the name that content or a scenario gives. Starts it if it is a sequence. Returns false
    /// and logs a warning if there is no such operation or the argument does not fit.
    bool Call(std::string_view operation, const Argument& argument = {});
    /// Like `Call`, but logs nothing if there is no such operation. For calls to many behaviours of which only some
    /// have it.
    bool Hear(std::string_view operation, const Argument& argument = {});

    /// Returns the description of this behaviour's class, or null if the class is not described.
    const ClassTable* Table() const { return table_; }

protected:
    Behaviour();

private:
    friend class Object;
    friend class World;
    friend class Pool;
    friend class Templates;
    static Behaviour* Attach(Object& object, Behaviour* (*make)(), const Steps& steps);
    static Behaviour* Make(Object& object, Behaviour* (*make)(), const Steps& steps);
    void Wake();
    void RefreshOn();
    int AddCall(const OperationName& operation, std::function<void()> call, Delay delay, float every);
    template <class Operation, class... Given>
    std::function<void()> Calling(Operation operation, Given... given) {
        static_assert(((!std::is_pointer_v<Given> || std::is_same_v<Given, const char*>)&&...),
                      "a late call takes values and Refs, no pointers");
        return [this, operation, given...] { Do(operation, given...); };
    }
    template <class Operation, class... Given>
    void Do(const Operation& operation, const Given&... given) {
        if constexpr (std::is_member_function_pointer_v<Operation>)
            DoOwn(operation, given...);
        else
            StartOrDrop([&]() -> decltype(auto) { return operation(given...); });
    }
    template <class Function, class T, class... Given>
    void DoOwn(Function T::*operation, const Given&... given) {
        StartOrDrop([&]() -> decltype(auto) { return (dynamic_cast<T&>(*this).*operation)(given...); });
    }
    template <class Step>
    void StartOrDrop(Step step) {
        if constexpr (std::is_same_v<decltype(step()), Sequence>)
            Start(step());
        else
            step();
    }

    const ClassTable* table_ = nullptr;
    std::uint64_t onSince_ = 0;  // the value of Population::frameSteps when this was last switched on
    std::uint32_t birth_ = 0;    // lower for older behaviours
    bool created_ = false;
    bool started_ = false;
    bool enabled_ = true;
    bool on_ = false;
    bool destroyed_ = false;
    bool buried_ = false;  // it is being deleted, and `OnDisabled` and `OnDestroyed` run for the last time
    bool waitsToStart_ = false;
};

/// The type of a behaviour, and whether it overrides `OnFrame`. Only behaviours that do are called every frame.
struct Steps {
    const std::type_info* type = nullptr;
    bool frame = true;

    template <class T>
    static Steps Of() {
        Steps steps;
        steps.type = &typeid(T);
        if constexpr (requires { &T::OnFrame; })
            steps.frame = !std::is_same_v<decltype(&T::OnFrame), void (Behaviour::*)()>;
        return steps;
    }
};
