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

/// Seconds until something is done; `RealSeconds` go on while the game's time stands still.
struct Delay {
    Delay(float ofGameTime) : seconds(ofGameTime) {}
    Delay(const RealSeconds& real) : seconds(static_cast<float>(real.seconds)), isReal(true) {}
    float seconds;
    bool isReal = false;
};

/// Which operation is meant: `&Door::Open`. Anything else that can be called has no name.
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

/// Something that an object does. A behaviour is created, then enabled, then started, then stepped once a frame while
/// it is on, that is while it is enabled and its object is active with all parents.
class Behaviour : public Referable {
public:
    /// The object that this belongs to. It lives longer than its behaviours.
    Object* const object;

    // ---- steps, in the order in which life happens; override what you need, and call the base's first
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStarted() {}
    virtual void OnFrame() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    /// The game went to the background (true) or came back.
    virtual void OnPaused(bool) {}

    bool Enabled() const { return enabled_; }
    void Enabled(bool enabled);
    /// Enabled, and its object active with all parents.
    bool IsOn() const { return on_; }
    /// Takes this away at the end of the frame; the object stays.
    void Destroy();
    bool IsDestroyed() const { return destroyed_; }

    // ---- sequences that belong to this behaviour
    /// Runs the first step at once, up to the first wait. Does nothing on an inactive object.
    Running Start(Sequence sequence);
    /// `Stop(&Door::Open)` ends every running copy of that operation on this behaviour.
    void Stop(const SequenceName& operation);
    void StopAll();
    bool IsRunning(const SequenceName& operation) const;

    // ---- calls that come later. They go on while this is off, and end with it and with the life that it has now: when
    // its object returns to a pool, nobody calls the next tenant. What must outlive this, the battle calls later.
    /// `CallLater(&Door::Open, 2, speed)`, `CallLater([this] { isOpen = true; }, RealSeconds(2))`. A sequence is
    /// started. Answers an id for `Tween::Cancel`.
    template <class Operation, class... Given>
    int CallLater(Operation operation, Delay delay, Given... given) {
        return AddCall(operation, Calling(operation, given...), delay, 0);
    }
    template <class Operation>
    int CallRepeatedly(Operation operation, Delay firstAfter, float every) {
        return AddCall(operation, Calling(operation), firstAfter, every);
    }
    /// `CancelCalls(&Door::Open)`
    void CancelCalls(const OperationName& operation);
    void CancelCalls();

    /// A call by the name that content or a scenario gives. False if there is no such operation, and the log says so. A
    /// sequence is started.
    bool Call(std::string_view operation, const Argument& argument = {});
    /// The same for one of many who are asked: nobody minds if there is no such operation.
    bool Hear(std::string_view operation, const Argument& argument = {});

    /// What is known of this behaviour's class; none if it is not described.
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
    std::uint64_t onSince_ = 0;  // counted in frame steps
    std::uint32_t birth_ = 0;    // the older has the lower one
    bool created_ = false;
    bool started_ = false;
    bool enabled_ = true;
    bool on_ = false;
    bool destroyed_ = false;
    bool buried_ = false;  // its last steps have begun
    bool waitsToStart_ = false;
};

/// What a behaviour's class is, and whether it has a frame step: nobody is called for nothing.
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
