#pragma once

#include <string_view>

#include "engine/scene/Object.h"

/// Keeps objects that are needed again and again, such as units and projectiles, for reuse. The objects are copies of
/// templates, which are read from XML files. Each template has a pool of its own.
///
/// `Take` takes an object out of its pool, and runs `OnCreated` and `OnEnabled` each time. Members that these two
/// functions do not set keep the values of the last use.
///
/// `Return` puts an object back, and ends everything that the object does, as if it were destroyed. `OnDisabled` and
/// `OnDestroyed` run inside this call. Other pooled objects below the object return to their own pools. Returning an
/// object twice does no harm.
///
/// What to do in the functions of a pooled behaviour:
///   constructor   set values that are the same in every use
///   OnCreated     runs in every use: find other behaviours, add event handlers, reset what the last use has changed
///   OnEnabled     runs in every use: add the behaviour to the lists of live objects (`Registry`)
///   OnStarted     runs only once, not in every use: do nothing here that each use needs
///   OnDisabled    runs at every return: remove the behaviour from the lists of live objects
///   OnDestroyed   runs at every return: release what this use has acquired
/// To reset the members that change during a use, put them into one struct, and assign a new struct in `OnCreated`.
class Pool {
public:
    /// Returns an unused copy of a template from its pool, or a new copy if the pool is empty. A template is an object
    /// that is read from an XML file. The copy has no parent, and has the same position as the template. Returns null
    /// if there is no such template.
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

    /// Destroys all pooled objects without a parent, both unused ones and those in use. Pooled objects with a parent
    /// stay until the parent is destroyed.
    static void Empty();

    /// Returns the pooled object that contains `part`: `part` itself, or one of its parents. Returns null if none of
    /// them came from a pool.
    static Object* PooledObjectOf(Object* part);
    /// Prevents `OnDestroyed` from running each time a pooled object returns to its pool. `OnDestroyed` then runs only
    /// before the object is deleted. `part` is the pooled object, or any object below it.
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

/// A pointer to a pooled object, or to an object or behaviour that belongs to one. The pointer becomes null when the
/// pooled object returns to its pool, and stays null when the object is used again. A `Lease` to anything else works
/// like a `Ref`: it becomes null when its target is deleted.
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
