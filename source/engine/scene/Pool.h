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
///   OnEnabled              every use: join registries
///   OnStarted              runs only in the first use
///   OnDisabled             leave the registries
///   OnDestroyed            every return: release what this use has acquired
/// Keep all members that belong to one use in one record, and replace that record in `OnCreated`.
class Pool {
public:
    /// Takes an object from the pool. It has no parent, and the position of its template unless another is given.
    /// Returns null if there is no such template.
    static Object* Take(std::string_view templatePath);
    static Object* Take(std::string_view templatePath, vec3 position);
    static Object* Take(const Object* from, const vec3* position = nullptr);
    /// Takes an object and returns its behaviour of type T, which may be on the object or below it:
    /// `Pool::Take<Arrow>("Shots/Arrow", at)`. Logs an error and returns null if there is no such behaviour.
    template <class T>
    static T* Take(std::string_view templatePath) {
        return Found(Take(templatePath), [](const Object& it) { return it.GetBelow<T>(Inactive::Include); });
    }
    template <class T>
    static T* Take(std::string_view templatePath, vec3 position) {
        return Found(Take(templatePath, position), [](const Object& it) { return it.GetBelow<T>(Inactive::Include); });
    }
    /// Returns an object to its pool, or destroys it if it came from no pool.
    static void Return(Object* object);

    /// Destroys all pooled objects that have no parent, those in the pools as well as those in use.
    static void Empty();

    /// Returns the pooled object that `part` is or belongs to, or null if it came from no pool.
    static Object* Whole(Object* part);
    /// For the pooled object that `part` belongs to: from now on `OnDestroyed` runs only when the object is really
    /// destroyed, and not when it is returned.
    static void ExceptOnDestroy(Object* part);
    /// Returns a number that changes whenever this pooled object is taken or returned. Returns 0 for other objects and
    /// for null.
    static std::uint32_t HandOuts(const Object* whole);

    /// Whether `part`, or one of its parents, has been returned and waits in its pool.
    static bool Rests(const Object* part);

private:
    static Object* TakeReturned(const Object& from);
    static void SendGuestsHome(const Object& from);
    template <class Find>
    static auto Found(Object* taken, Find find) -> decltype(find(*taken)) {
        if (!taken) return nullptr;
        if (auto* it = find(*taken)) return it;
        ReturnUseless(taken);
        return nullptr;
    }
    static void ReturnUseless(Object* taken);
};

/// Refers to a pooled object for one use only, so that late code can tell whether it has been returned or reused since.
template <class T>
class Lease {
public:
    Lease() = default;
    explicit Lease(T* it) : it_(it), whole_(Pool::Whole(ObjectOf(it))), handOut_(Pool::HandOuts(whole_)) {}
    /// Returns null once the object has been returned, reused or destroyed.
    T* Get() const { return Pool::HandOuts(whole_) == handOut_ ? it_.Get() : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get() ? it_.Get() : throw NoneError(); }

private:
    static Object* ObjectOf(Object* it) { return it; }
    static Object* ObjectOf(Behaviour* it) { return it ? it->object : nullptr; }

    Ref<T> it_;
    Ref<Object> whole_;
    std::uint32_t handOut_ = 0;
};
