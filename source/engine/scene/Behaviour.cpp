#include "engine/scene/Behaviour.h"

#include "engine/data/ClassTable.h"
#include "engine/data/Log.h"
#include "engine/scene/Object.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Population.h"
#include "engine/time/Sequences.h"
#include "engine/time/Tweens.h"

namespace {
/// Passes the object to the constructor of Behaviour, so that `object` is set before the constructor of the derived
/// class runs.
Object* objectOfNewBehaviour = nullptr;
}  // namespace

void ReportFailedStep(const Behaviour& behaviour, std::string_view step, const char* reason) {
    const ClassTable* table = behaviour.Table();
    Log::Error("{}{}{} of \"{}\" failed: {}", table ? table->name : "", table ? "." : "", step,
               behaviour.object->Path(), reason);
}

void ReportFailedHandler(const Referable* owner, const char* reason) {
    const auto* behaviour = dynamic_cast<const Behaviour*>(owner);
    const auto* object = behaviour ? behaviour->object : dynamic_cast<const Object*>(owner);
    Log::Error("A handler of \"{}\" failed: {}", object ? object->Path() : "no object", reason);
}

Behaviour::Behaviour() : object(std::exchange(objectOfNewBehaviour, nullptr)) {
    if (!object) throw std::logic_error("a behaviour can only be created by adding it to an object");
}

/// Constructs a behaviour on the object, and adds it to the lists of the engine. Behaviours of a template are not in
/// these lists, because they never run.
Behaviour* Behaviour::Create(Object& object, Behaviour* (*construct)(), const BehaviourTypeInfo& typeInfo) {
    const ClassTable* table = ClassTable::Of(*typeInfo.type);
    objectOfNewBehaviour = &object;  // the constructor of Behaviour reads it
    Behaviour* behaviour = construct();
    behaviour->table_ = table;  // lists the members and functions of the class by their names
    object.behaviours_.push_back(behaviour);
    if (object.isTemplate_) return behaviour;

    Population& population = Population::Current();
    behaviour->creationNumber_ = ++population.lastCreationNumber;  // `OnStarted` runs on older behaviours first
    population.behaviours.push_back(behaviour);
    if (typeInfo.overridesOnFrame) population.behavioursWithOnFrame.push_back(behaviour);
    return behaviour;
}

Behaviour* Behaviour::CreateAndInitialize(Object& object, Behaviour* (*construct)(),
                                          const BehaviourTypeInfo& typeInfo) {
    Behaviour* behaviour = Create(object, construct, typeInfo);
    if (!object.isTemplate_) behaviour->Initialize();
    return behaviour;
}

void Behaviour::Initialize() {
    // A step of an older behaviour may have initialized this one already, or returned its object to a pool.
    if (isInitialized_ || Pool::IsInPool(object)) return;
    RunAndLogErrors(*this, "OnCreated", [this] { OnCreated(); });
    isInitialized_ = true;
    UpdateIsOn();
}

/// Finds out whether the behaviour is on now. Runs `OnEnabled` or `OnDisabled` if that has changed.
void Behaviour::UpdateIsOn() {
    const bool isOn = isInitialized_ && enabled_ && !isBeingDeleted_ && object->ActiveWithParents();
    if (isOn == isOn_) return;
    isOn_ = isOn;
    if (isOn) {
        Population& population = Population::Current();
        // If the engine is just calling `OnFrame` of all behaviours, this behaviour has to wait for the next frame.
        switchedOnInPass_ = population.onFramePass;
        if (!hasStarted_ && !isQueuedToStart_) {
            isQueuedToStart_ = true;
            population.behavioursToStart.push_back(this);
        }
        RunAndLogErrors(*this, "OnEnabled", [this] { OnEnabled(); });
    } else {
        RunAndLogErrors(*this, "OnDisabled", [this] { OnDisabled(); });
    }
}

void Behaviour::Enabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    if (!object->isTemplate_) UpdateIsOn();
}

void Behaviour::Destroy() {
    if (destroyed_) return;
    destroyed_ = true;
    Population::Current().destroyedBehaviours.push_back(this);
}

SequenceHandle Behaviour::Start(Sequence sequence) { return Sequences::Start(*this, std::move(sequence)); }
void Behaviour::Stop(const SequenceName& operation) { Sequences::Stop(*this, operation); }
void Behaviour::StopAll() { Sequences::StopAll(*this); }
bool Behaviour::IsRunning(const SequenceName& operation) const { return Sequences::IsRunning(*this, operation); }

bool Behaviour::TryCall(std::string_view operation, const Argument& argument) {
    bool called = false;
    RunAndLogErrors(*this, operation, [&] { called = ClassTable::Call(*this, operation, argument); });
    return called;
}
bool Behaviour::Call(std::string_view operation, const Argument& argument) {
    if (!table_ || !table_->HasOperation(operation))
        Log::Warning("{} of \"{}\" has no operation \"{}\"", table_ ? table_->name : "A behaviour", object->Path(),
                     operation);
    return TryCall(operation, argument);
}

int Behaviour::AddDelayedCall(const OperationName& operation, std::function<void()> call, Delay delay, float interval) {
    return Tweens::AddCall(*this, operation, std::move(call), delay, interval);
}
void Behaviour::CancelCalls(const OperationName& operation) { Tweens::CancelCalls(*this, &operation); }
void Behaviour::CancelCalls() { Tweens::CancelCalls(*this, /*operation=*/nullptr); }
