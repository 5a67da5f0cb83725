#pragma once

#include <string_view>

#include "engine/scene/Object.h"

/// Copies of templates that are used again and again. Taking one repeats its creation and enabling steps; what no step
/// sets keeps its old value. Returning one runs its disable and destruction steps, ends its sequences, late calls and
/// tweens with those of everything below it, and takes it from its parent, all inside the call. Pooled objects that
/// others have hung below it go back to their own pools. Returning twice is harmless.
///
/// What belongs in which step of a pooled behaviour:
///   constructor, members   what no life changes
///   OnCreated              each life: find what lies beside this, join events, put back what the last life has changed
///   OnEnabled              each life: join the lists of those who are there
///   OnStarted              only once, in the first life
///   OnDisabled             leave those lists
///   OnDestroyed            each return: give back what this life has taken
/// All that a behaviour remembers of one life is best one record, which `OnCreated` replaces.
class Pool {
public:
    /// At the template's own place, without a parent. None if there is no such template.
    static Object* Take(std::string_view templatePath);
    static Object* Take(std::string_view templatePath, vec3 position);
    static Object* Take(const Object* from, const vec3* position = nullptr);
    /// The same, and answers the behaviour that matters, on the object or below it: `Pool::Take<Arrow>("Shots/Arrow",
    /// at)`
    template <class T>
    static T* Take(std::string_view templatePath) {
        return Found(Take(templatePath), [](const Object& it) { return it.GetBelow<T>(Inactive::Include); });
    }
    template <class T>
    static T* Take(std::string_view templatePath, vec3 position) {
        return Found(Take(templatePath, position), [](const Object& it) { return it.GetBelow<T>(Inactive::Include); });
    }
    /// An object that came from no pool is destroyed instead.
    static void Return(Object* object);

    /// Destroys all that wait to be taken again, and all in use that hang below nothing else.
    static void Empty();

    /// The pooled object that this one is, or belongs to; none for what came from no pool.
    static Object* Whole(Object* part);
    /// From now on the destruction steps of that whole object run only when it really goes.
    static void ExceptOnDestroy(Object* part);
    /// Another number with every taking and every return; 0 for none.
    static std::uint32_t HandOuts(const Object* whole);

    /// Was it, or something that it belongs to, returned?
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

/// Remembers one hand-out of a pooled object, so that a late call can tell that it has been handed out again.
template <class T>
class Lease {
public:
    Lease() = default;
    explicit Lease(T* it) : it_(it), whole_(Pool::Whole(ObjectOf(it))), handOut_(Pool::HandOuts(whole_)) {}
    /// None once the object was returned, handed out again, or destroyed.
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
