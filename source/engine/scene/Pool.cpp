#include "engine/scene/Pool.h"

#include <vector>

#include "engine/data/Log.h"
#include "engine/scene/Event.h"
#include "engine/scene/Population.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/time/Tween.h"

Object* Pool::Take(std::string_view templatePath) {
    const Object* from = Templates::Load(templatePath);
    return from ? Take(from) : nullptr;
}

Object* Pool::Take(std::string_view templatePath, vec3 position) {
    const Object* from = Templates::Load(templatePath);
    return from ? Take(from, &position) : nullptr;
}

Object* Pool::Take(const Object* from, const vec3* position) {
    Object* object = TakeReturned(*from);
    if (!object) return Templates::Copy(*from, nullptr, position, true);

    Tween::CancelAllBelow(object);  // a tween may have been started while it was in the pool
    object->restsInPool_ = false;
    ++object->handOuts_;
    object->Parent(nullptr);  // its last user may have given it a parent after returning it
    object->LocalPosition(position ? *position : from->LocalPosition());
    object->LocalRotation(from->LocalRotation());
    object->LocalScale(from->LocalScale());
    // No behaviour may be enabled before its `OnCreated` has run again.
    const std::vector<Behaviour*> behaviours = object->AllBelow<Behaviour>(Inactive::Include);
    for (Behaviour* behaviour : behaviours) behaviour->created_ = false;
    const LivesAgain again;
    object->Active(from->Active());
    for (Behaviour* behaviour : behaviours)
        if (!behaviour->IsDestroyed()) behaviour->Wake();
    return object;
}

Object* Pool::TakeReturned(const Object& from) {
    while (!from.returned_.empty()) {
        Object* object = from.returned_.back();
        from.returned_.pop_back();
        if (object && !object->IsDestroyed()) return object;
    }
    return nullptr;
}

void Pool::Return(Object* object) {
    if (!object || object->restsInPool_ || object->IsDestroyed()) return;
    if (!object->pooledFrom_) return object->Destroy();
    ++object->handOuts_;
    object->active_ = false;
    object->restsInPool_ = true;  // from here on it cannot be activated
    object->RefreshActive();
    SendGuestsHome(*object);
    const std::vector<Behaviour*> behaviours = object->AllBelow<Behaviour>(Inactive::Include);
    for (Behaviour* behaviour : behaviours) {
        // If a disable step has called `Return`, the other behaviours of the object have not been switched off yet.
        behaviour->StopAll();
        behaviour->RefreshOn();
    }
    for (Behaviour* behaviour : behaviours)
        if (Rests(behaviour->object) && !Whole(behaviour->object)->exceptOnDestroy_ &&
            std::exchange(behaviour->created_, false))
            RunStep(*behaviour, "OnDestroyed", [behaviour] { behaviour->OnDestroyed(); });
    SendGuestsHome(*object);
    Tween::CancelAllBelow(object);
    ++object->handOuts_;  // drops the delayed calls that the last steps have added
    object->Parent(nullptr);
    object->pooledFrom_->returned_.push_back(object);
}

void Pool::Empty() {
    for (Object* root : Scene::Roots())
        if (root->pooledFrom_) root->Destroy();
}

void Pool::SendGuestsHome(const Object& from) {
    for (Object* child : from.Children()) {
        if (child->handOuts_ > 0)
            Return(child);
        else
            SendGuestsHome(*child);
    }
}

void Pool::ReturnUseless(Object* taken) {
    Log::Error("\"{}\" has no such behaviour as was asked of its pool", taken->name);
    Return(taken);
}

bool Pool::Rests(const Object* part) {
    while (part && !part->restsInPool_) part = part->parent_;
    return part;
}

Object* Pool::Whole(Object* part) {
    while (part && part->handOuts_ == 0) part = part->Parent();
    return part;
}

void Pool::ExceptOnDestroy(Object* part) {
    if (Object* whole = Whole(part)) whole->exceptOnDestroy_ = true;
}

std::uint32_t Pool::HandOuts(const Object* whole) { return whole ? whole->handOuts_ : 0; }
