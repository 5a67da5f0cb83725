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
    if (!isOn) {
        RunAndLogErrors(*this, "OnDisabled", [this] { OnDisabled(); });
        return;
    }

    // In each frame, the engine calls `OnFrame` of all behaviours in one pass, and each pass has a number. Store the
    // number of the latest pass. If that pass is still running, it skips all behaviours that have stored its number, so
    // this behaviour has to wait for the next frame.
    Population& population = Population::Current();
    switchedOnInPass_ = population.onFramePass;

    // `OnStarted` runs only once, before the first `OnFrame`.
    if (!hasStarted_ && !isQueuedToStart_) {
        isQueuedToStart_ = true;
        population.behavioursToStart.push_back(this);
    }
    RunAndLogErrors(*this, "OnEnabled", [this] { OnEnabled(); });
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

/// Starts a sequence on this behaviour. A sequence is a member function that can wait between its steps (a coroutine).
SequenceHandle Behaviour::Start(Sequence sequence) { return Sequences::Start(*this, std::move(sequence)); }
/// Stops a member function that is running as a sequence on this behaviour, for example `Stop(&Door::Open)`.
void Behaviour::Stop(const SequenceName& operation) { Sequences::Stop(*this, operation); }
void Behaviour::StopAll() { Sequences::StopAll(*this); }
/// Returns whether a member function is running as a sequence on this behaviour, for example `IsRunning(&Door::Open)`.
bool Behaviour::IsRunning(const SequenceName& operation) const { return Sequences::IsRunning(*this, operation); }

/// Calls a member function by its name, such as "Open". Returns false if the behaviour has no such function, or if the
/// argument does not fit. If the function throws an exception, logs the exception and returns false.
bool Behaviour::TryCall(std::string_view operation, const Argument& argument) {
    bool wasCalled = false;
    RunAndLogErrors(*this, operation, [&] { wasCalled = ClassTable::Call(*this, operation, argument); });
    return wasCalled;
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
