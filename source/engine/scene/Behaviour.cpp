#include "engine/scene/Behaviour.h"

#include "engine/data/ClassTable.h"
#include "engine/data/Log.h"
#include "engine/scene/Object.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Population.h"
#include "engine/time/Sequences.h"
#include "engine/time/Tweens.h"

namespace {
/// The object whose behaviour is being constructed. Thus `object` is set before the constructor of the derived class
/// runs.
Object* making = nullptr;
}  // namespace

void ReportFailedStep(const Behaviour& behaviour, std::string_view step, const char* reason) {
    const ClassTable* table = behaviour.Table();
    Log::Error("{}{}{} of \"{}\" failed: {}", table ? table->name : "", table ? "." : "", step,
               behaviour.object->Path(), reason);
}

void ReportFailedHandler(const Referable* owner, const char* reason) {
    const auto* behaviour = dynamic_cast<const Behaviour*>(owner);
    const auto* object = behaviour ? behaviour->object : dynamic_cast<const Object*>(owner);
    Log::Error("A handler of \"{}\" failed: {}", object ? object->Path() : "nobody", reason);
}

Behaviour::Behaviour() : object(std::exchange(making, nullptr)) {
    if (!object) throw std::logic_error("a behaviour is made by adding it to an object");
}

Behaviour* Behaviour::Make(Object& object, Behaviour* (*make)(), const Steps& steps) {
    const ClassTable* table = ClassTable::Of(*steps.type);
    making = &object;
    Behaviour* behaviour = make();
    behaviour->table_ = table;
    object.behaviours_.push_back(behaviour);
    if (object.asleep_) return behaviour;

    Population& people = Population::Now();
    behaviour->birth_ = ++people.births;
    people.behaviours.push_back(behaviour);
    if (steps.frame) people.framers.push_back(behaviour);
    return behaviour;
}

Behaviour* Behaviour::Attach(Object& object, Behaviour* (*make)(), const Steps& steps) {
    Behaviour* behaviour = Make(object, make, steps);
    if (!object.asleep_) behaviour->Wake();
    return behaviour;
}

void Behaviour::Wake() {
    // A step of an older behaviour may have woken this one already, or returned its object to a pool.
    if (created_ || Pool::Rests(object)) return;
    RunStep(*this, "OnCreated", [this] { OnCreated(); });
    created_ = true;
    RefreshOn();
}

void Behaviour::RefreshOn() {
    const bool on = created_ && enabled_ && !buried_ && object->ActiveWithParents();
    if (on == on_) return;
    on_ = on;
    if (on) {
        Population& people = Population::Now();
        onSince_ = people.frameSteps;
        if (!started_ && !waitsToStart_) {
            waitsToStart_ = true;
            people.newcomers.push_back(this);
        }
        RunStep(*this, "OnEnabled", [this] { OnEnabled(); });
    } else {
        RunStep(*this, "OnDisabled", [this] { OnDisabled(); });
    }
}

void Behaviour::Enabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    if (!object->asleep_) RefreshOn();
}

void Behaviour::Destroy() {
    if (destroyed_) return;
    destroyed_ = true;
    Population::Now().dyingBehaviours.push_back(this);
}

Running Behaviour::Start(Sequence sequence) { return Sequences::Start(*this, std::move(sequence)); }
void Behaviour::Stop(const SequenceName& operation) { Sequences::Stop(*this, operation); }
void Behaviour::StopAll() { Sequences::StopAll(*this); }
bool Behaviour::IsRunning(const SequenceName& operation) const { return Sequences::Runs(*this, operation); }

bool Behaviour::Hear(std::string_view operation, const Argument& argument) {
    bool called = false;
    RunStep(*this, operation, [&] { called = ClassTable::Call(*this, operation, argument); });
    return called;
}
bool Behaviour::Call(std::string_view operation, const Argument& argument) {
    if (!table_ || !table_->Has(operation))
        Log::Warning("{} of \"{}\" has no operation \"{}\"", table_ ? table_->name : "A behaviour", object->Path(),
                     operation);
    return Hear(operation, argument);
}

int Behaviour::AddCall(const OperationName& operation, std::function<void()> call, Delay delay, float every) {
    return Tweens::AddCall(*this, operation, std::move(call), delay, every);
}
void Behaviour::CancelCalls(const OperationName& operation) { Tweens::CancelCalls(*this, &operation); }
void Behaviour::CancelCalls() { Tweens::CancelCalls(*this, nullptr); }
