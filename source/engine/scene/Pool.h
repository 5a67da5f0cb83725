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

    // ---- of the pooled object that this one is, or belongs to
    /// From now on its destruction steps run only when it really goes.
    static void ExceptOnDestroy(Object* object);
    /// Another number with every taking and every return.
    static std::uint32_t HandOuts(Object* object);

private:
    static Object* TakeReturned(const Object& from);
    static Object* Whole(Object* part);
};

/// Remembers one hand-out of a pooled object, so that a late call can tell that it has been handed out again.
template <class T>
class Lease {
public:
    Lease() = default;
    explicit Lease(T* it) : it_(it), handOut_(Pool::HandOuts(it->object)) {}
    /// None once the object was returned, handed out again, or destroyed.
    T* Get() const { return it_ && Pool::HandOuts(it_->object) == handOut_ ? it_.Get() : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get() ? it_.Get() : throw NoneError(); }

private:
    Ref<T> it_;
    std::uint32_t handOut_ = 0;
};
