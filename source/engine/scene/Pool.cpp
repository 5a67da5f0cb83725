#include "engine/scene/Pool.h"

#include <vector>

#include "engine/data/Log.h"
#include "engine/scene/Event.h"
#include "engine/scene/Population.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/time/Tween.h"

Object* Pool::Take(std::string_view templatePath) {
    const Object* templateObject = Templates::Load(templatePath);
    return templateObject ? Take(templateObject) : nullptr;
}

Object* Pool::Take(std::string_view templatePath, vec3 position) {
    const Object* templateObject = Templates::Load(templatePath);
    return templateObject ? Take(templateObject, &position) : nullptr;
}

/// Takes an unused copy of the template from its pool, resets its position, rotation and scale, and runs `OnCreated`
/// again. Creates a copy if the pool is empty.
Object* Pool::Take(const Object* templateObject, const vec3* position) {
    Object* object = TakePooledCopy(*templateObject);
    if (!object) return Templates::Copy(*templateObject, /*parent=*/nullptr, position, /*forPool=*/true);

    // While the object was in the pool, other code may have started tweens on the object, created a `Lease` to the
    // object, or given the object a parent. Undo all of that.
    Tween::CancelAllBelow(object);
    object->isInPool_ = false;
    ++object->poolGeneration_;  // makes every older `Lease` null
    object->Parent(/*parent=*/nullptr);

    object->LocalPosition(position ? *position : templateObject->LocalPosition());
    object->LocalRotation(templateObject->LocalRotation());
    object->LocalScale(templateObject->LocalScale());

    // Run `OnCreated` again. Event handlers that are still there from the last use are not added twice.
    const std::vector<Behaviour*> behaviours = object->AllBelow<Behaviour>(Inactive::Include);
    for (Behaviour* behaviour : behaviours) behaviour->isInitialized_ = false;
    const SkipDuplicateHandlers skipDuplicateHandlers;
    object->Active(templateObject->Active());
    for (Behaviour* behaviour : behaviours)
        if (!behaviour->IsDestroyed()) behaviour->Initialize();
    return object;
}

/// Removes an object from the pool of a template. Skips those that have been destroyed. Returns null if none is left.
Object* Pool::TakePooledCopy(const Object& templateObject) {
    while (!templateObject.pooledCopies_.empty()) {
        Object* object = templateObject.pooledCopies_.back();  // null if the object has been deleted
        templateObject.pooledCopies_.pop_back();
        if (object && !object->IsDestroyed()) return object;
    }
    return nullptr;
}

/// Switches an object off, ends everything that it does, and puts it into its pool.
void Pool::Return(Object* object) {
    if (!object || object->isInPool_ || object->IsDestroyed()) return;
    if (!object->pooledTemplate_) return object->Destroy();  // the object has no pool

    // Switch the object off, which runs `OnDisabled`.
    ++object->poolGeneration_;  // makes every `Lease` to the object null
    object->active_ = false;
    object->isInPool_ = true;
    object->UpdateActive();
    ReturnPooledChildren(*object);

    // If an `OnDisabled` has called `Return`, the object's other behaviours may still be on. Switch them off.
    const std::vector<Behaviour*> behaviours = object->AllBelow<Behaviour>(Inactive::Include);
    for (Behaviour* behaviour : behaviours) {
        behaviour->StopAll();
        behaviour->UpdateIsOn();
    }

    // Run `OnDestroyed`.
    for (Behaviour* behaviour : behaviours) {
        const bool wasMovedAway = !IsInPool(behaviour->object);  // by an `OnDisabled` or `OnDestroyed`
        if (wasMovedAway) continue;
        const bool skipsOnDestroyed = PooledObjectOf(behaviour->object)->skipsOnDestroyedWhenReturned_;
        if (skipsOnDestroyed) continue;
        if (std::exchange(behaviour->isInitialized_, false))
            RunAndLogErrors(*behaviour, "OnDestroyed", [behaviour] { behaviour->OnDestroyed(); });
    }

    // End all tweens, and what `OnDisabled` and `OnDestroyed` have added: pooled objects below this one, and delayed
    // calls.
    ReturnPooledChildren(*object);
    Tween::CancelAllBelow(object);
    ++object->poolGeneration_;  // ends the delayed calls

    object->Parent(/*parent=*/nullptr);
    object->pooledTemplate_->pooledCopies_.push_back(object);
}

void Pool::Empty() {
    for (Object* root : Scene::Roots())
        if (root->pooledTemplate_) root->Destroy();
}

/// Puts the pooled objects below the parent back into their own pools.
void Pool::ReturnPooledChildren(const Object& parent) {
    for (Object* child : parent.Children()) {  // a copy of the list, because `Return` removes the child from it
        const bool hasOwnPool = child->poolGeneration_ > 0;  // this number is 0 for all objects without a pool
        if (hasOwnPool)
            Return(child);
        else
            ReturnPooledChildren(*child);
    }
}

void Pool::ReturnWithError(Object* taken) {
    Log::Error("\"{}\" was taken from its pool for a behaviour that it does not have", taken->name);
    Return(taken);
}

bool Pool::IsInPool(const Object* part) {
    while (part && !part->isInPool_) part = part->parent_;
    return part;
}

Object* Pool::PooledObjectOf(Object* part) {
    while (part && part->poolGeneration_ == 0) part = part->Parent();
    return part;
}

void Pool::SkipOnDestroyedWhenReturned(Object* part) {
    if (Object* pooledObject = PooledObjectOf(part)) pooledObject->skipsOnDestroyedWhenReturned_ = true;
}

std::uint32_t Pool::Generation(const Object* pooledObject) { return pooledObject ? pooledObject->poolGeneration_ : 0; }
