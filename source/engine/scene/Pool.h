#pragma once

#include <string_view>

#include "engine/scene/Object.h"

/// Copies of templates that are used again and again. Taking one repeats its creation and enabling steps; what no step
/// sets keeps its old value. Returning one runs its disable and destruction steps and takes it from its parent, all
/// inside the call; returning twice is harmless.
class Pool {
public:
    /// At the template's own place, without a parent. None if there is no such template.
    static Object* Take(std::string_view templatePath);
    static Object* Take(std::string_view templatePath, vec3 position);
    static Object* Take(const Object* from, const vec3* position = nullptr);
    /// An object that came from no pool is destroyed instead.
    static void Return(Object* object);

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
