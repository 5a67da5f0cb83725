#pragma once

#include <string_view>

#include "engine/scene/Object.h"

/// Keeps copies of templates for reuse.
///
/// `Take` runs `OnCreated` and `OnEnabled` of the object again. Members that these do not set keep their old values.
///
/// `Return` runs `OnDisabled` and `OnDestroyed`, ends all sequences, delayed calls and tweens of the object and
/// everything below it, and removes the object from its parent. All of this happens inside the call. Other pooled
/// objects that were attached below it return to their own pools. Returning an object twice does no harm.
///
/// What belongs in which step of a pooled behaviour:
///   constructor, members   values that are the same in every use
///   OnCreated              every use: find other behaviours, add event handlers, reset what the last use has changed
///   OnEnabled              every use: add the behaviour to registries
///   OnStarted              runs only in the first use
///   OnDisabled             remove it from the registries
///   OnDestroyed            every return: release what this use has acquired
/// Keep all members that belong to one use in one record, and replace that record in `OnCreated`.
class Pool {
public:
    /// Takes an object from the pool. It has no parent, and the position of its template unless another is given.
    /// Returns null if there is no such template.
    static Object* Take(std::string_view templatePath);
    static Object* Take(std::string_view templatePath, vec3 position);
    static Object* Take(const Object* templateObject, const vec3* position = nullptr);
    /// Takes an object and returns its behaviour of type T, which may be on the object or below it:
    /// `Pool::Take<Arrow>("Shots/Arrow", at)`. Logs an error and returns null if there is no such behaviour.
    template <class T>
    static T* Take(std::string_view templatePath) {
        return FindOrReturn(Take(templatePath),
                            [](const Object& object) { return object.GetBelow<T>(Inactive::Include); });
    }
    template <class T>
    static T* Take(std::string_view templatePath, vec3 position) {
        return FindOrReturn(Take(templatePath, position),
                            [](const Object& object) { return object.GetBelow<T>(Inactive::Include); });
    }
    /// Returns an object to its pool, or destroys it if it came from no pool.
    static void Return(Object* object);

    /// Destroys all pooled objects that have no parent, those in the pools as well as those in use.
    static void Empty();

    /// Returns the pooled object that `part` is or belongs to, or null if it came from no pool.
    static Object* PooledObjectOf(Object* part);
    /// For the pooled object that `part` belongs to: from now on `OnDestroyed` runs only when the object is really
    /// destroyed, and not when it is returned.
    static void SkipOnDestroyedWhenReturned(Object* part);
    /// Returns a number that changes whenever this pooled object is taken or returned. Returns 0 for other objects and
    /// for null.
    static std::uint32_t Generation(const Object* pooledObject);

    /// Whether `part`, or one of its parents, has been returned and waits in its pool.
    static bool IsInPool(const Object* part);

private:
    static Object* TakePooledCopy(const Object& templateObject);
    static void ReturnPooledChildren(const Object& parent);
    template <class Search>
    static auto FindOrReturn(Object* taken, Search search) -> decltype(search(*taken)) {
        if (!taken) return nullptr;
        if (auto* found = search(*taken)) return found;
        ReturnWithError(taken);
        return nullptr;
    }
    static void ReturnWithError(Object* taken);
};

/// Refers to a pooled object for one use only, so that late code can tell whether it has been returned or reused since.
template <class T>
class Lease {
public:
    Lease() = default;
    explicit Lease(T* target)
        : target_(target),
          pooledObject_(Pool::PooledObjectOf(ObjectOf(target))),
          generation_(Pool::Generation(pooledObject_)) {}
    /// Returns null once the object has been returned, reused or destroyed.
    T* Get() const { return Pool::Generation(pooledObject_) == generation_ ? target_.Get() : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get() ? target_.Get() : throw NullRefError(); }

private:
    static Object* ObjectOf(Object* behaviour) { return behaviour; }
    static Object* ObjectOf(Behaviour* behaviour) { return behaviour ? behaviour->object : nullptr; }

    Ref<T> target_;
    Ref<Object> pooledObject_;
    std::uint32_t generation_ = 0;
};
