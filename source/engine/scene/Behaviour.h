#pragma once

#include <cstdint>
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
    /// Stops every running copy of the operation.
    void Stop(std::string_view operation);
    void StopAll();
    bool IsRunning(std::string_view operation) const;

    // ---- calls by name, to this behaviour alone
    /// False if it has no such operation. A sequence is started.
    bool Call(std::string_view operation, const Argument& argument = {});
    /// Goes on while this is off; ends with it, and when its object returns to a pool.
    void CallLater(std::string_view operation, float seconds, const Argument& argument = {});
    void CallRepeatedly(std::string_view operation, float firstAfter, float every);
    void CancelCalls(std::string_view operation);
    void CancelCalls();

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
