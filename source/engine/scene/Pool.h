#pragma once

#include <string_view>

#include "engine/scene/Object.h"

/// Keeps objects that are needed again and again, such as units and projectiles, for reuse. Each template has a pool of
/// its own, with copies of that template.
///
/// `Take` runs `OnCreated` and `OnEnabled` of the object again. Members that these two functions do not set keep the
/// values of the last use.
///
/// `Return` runs `OnDisabled` and `OnDestroyed`, ends all sequences, delayed calls and tweens of the object and
/// everything below it, and removes the object from its parent. All of this happens inside the call. Other pooled
/// objects that were attached below it return to their own pools. Returning an object twice does no harm.
///
/// What belongs in which step of a pooled behaviour:
///   constructor, members   values that are the same in every use
///   OnCreated              every use: find other behaviours, add event handlers, reset what the last use has changed
///   OnEnabled              every use: add the behaviour to the lists of live objects (`Registry`)
///   OnStarted              runs only once, usually in the first use
///   OnDisabled             every return: remove the behaviour from these lists
///   OnDestroyed            every return: release what this use has acquired
/// To reset the members that change during a use, put them into one struct, and assign a new struct in `OnCreated`.
class Pool {
public:
    /// Takes an unused copy of a template from its pool, or creates a copy if the pool is empty. The copy has no
    /// parent, and the position of the template. The overloads below can set another position. Returns null if there is
    /// no such template.
    static Object* Take(std::string_view templatePath);
    static Object* Take(std::string_view templatePath, vec3 position);
    static Object* Take(const Object* templateObject, const vec3* position = nullptr);
    /// Takes a copy of the template from its pool, and returns the first behaviour of type T on the copy or below it:
    /// `Pool::Take<Arrow>("Shots/Arrow", position)`. Returns null if there is no such template. If the copy has no such
    /// behaviour, logs an error and returns null.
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

    /// Destroys all objects that wait in pools, and all pooled objects in use that have no parent. Those that have a
    /// parent stay until the parent is destroyed.
    static void Empty();

    /// Returns the pooled object that contains `part`: `part` itself, or one of its parents. Returns null if none of
    /// them came from a pool.
    static Object* PooledObjectOf(Object* part);
    /// Lets the pooled object that contains `part` keep its resources for the next use: `OnDestroyed` no longer runs
    /// when the object returns to its pool, but only before it is deleted.
    static void SkipOnDestroyedWhenReturned(Object* part);
    /// Returns a number that changes whenever this pooled object is taken or returned. Returns 0 for null, and for
    /// objects that came from no pool.
    static std::uint32_t Generation(const Object* pooledObject);

    /// Returns whether `part`, or one of its parents, has been returned and waits in its pool.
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

/// A pointer to a pooled object, or to any object or behaviour that belongs to it. Becomes null when the pooled object
/// returns to its pool, and stays null when the object is used again. If the target belongs to no pooled object, the
/// pointer becomes null only when the target is deleted.
template <class T>
class Lease {
public:
    Lease() = default;
    explicit Lease(T* target)
        : target_(target),
          pooledObject_(Pool::PooledObjectOf(ObjectOf(target))),
          generation_(Pool::Generation(pooledObject_)) {}
    /// Returns the target, or null if its object has been returned to the pool or destroyed.
    T* Get() const { return Pool::Generation(pooledObject_) == generation_ ? target_.Get() : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get() ? target_.Get() : throw NullRefError(); }

private:
    static Object* ObjectOf(Object* object) { return object; }
    static Object* ObjectOf(Behaviour* behaviour) { return behaviour ? behaviour->object : nullptr; }

    Ref<T> target_;
    Ref<Object> pooledObject_;
    std::uint32_t generation_ = 0;
};
