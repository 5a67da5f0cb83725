#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <stdexcept>

/// The base class of objects, behaviours and everything else that a `Ref` can point to. A `Ref` is a pointer that
/// becomes null when its target is deleted.
class Referable {
public:
    Referable();
    virtual ~Referable() { InvalidateRefs(); }
    Referable(const Referable&) = delete;
    Referable& operator=(const Referable&) = delete;

protected:
    /// Makes every Ref to this object or behaviour null.
    void InvalidateRefs();

private:
    template <class>
    friend class Ref;

    // The current generation of each slot. Each Referable has a slot. When the Referable is deleted, the generation of
    // the slot increases, so that old Refs become null, and a new Referable can take over the slot. This is a plain
    // array, because every use of a Ref reads it.
    static inline const std::uint32_t* generations_ = nullptr;
    static bool IsAlive(std::uint32_t slot, std::uint32_t generation) {
        return generation != 0 && generations_[slot] == generation;
    }

    std::uint32_t slot_ = 0;
    std::uint32_t generation_ = 0;
};

/// Thrown when a null Ref is dereferenced.
struct NullRefError : std::runtime_error {
    NullRefError() : std::runtime_error("a null Ref was dereferenced") {}
};

/// A pointer that becomes null when its target is deleted. It can be copied freely and kept for any time.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : target_(target) {
        if (!target) return;
        const Referable* referable;
        if constexpr (std::is_convertible_v<T*, const Referable*>)
            referable = target;
        else
            referable = dynamic_cast<const Referable*>(target);
        slot_ = referable->slot_;
        generation_ = referable->generation_;
    }
    template <class U>
    requires(std::convertible_to<U*, T*> && !std::same_as<U, T>) Ref(const Ref<U>& other)
        : slot_(other.slot_), generation_(other.generation_), target_(other.Get()) {
        if (!target_) generation_ = 0;
    }

    T* Get() const { return Referable::IsAlive(slot_, generation_) ? target_ : nullptr; }
    T* operator->() const { return GetOrThrow(); }
    T& operator*() const { return *GetOrThrow(); }
    operator T*() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    template <class U>
    requires std::convertible_to<U*, const T*>
    friend bool operator==(const Ref& a, U* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }

private:
    template <class>
    friend class Ref;

    T* GetOrThrow() const {
        if (T* target = Get()) return target;
        throw NullRefError();
    }

    std::uint32_t slot_ = 0;
    std::uint32_t generation_ = 0;
    T* target_ = nullptr;
};

/// Returns a callback that calls a member function of `target`: `WhileAlive(this, &Panel::OnAnswer, true)`. The
/// function receives `args` first, and then the arguments of the callback. Once `target` has been deleted, the callback
/// does nothing.
template <class T, class Operation, class... Args>
auto WhileAlive(T* target, Operation operation, Args... args) {
    return [target = Ref<T>(target), operation, args...](const auto&... callbackArgs) {
        if (target) std::invoke(operation, target.Get(), args..., callbackArgs...);
    };
}
