#pragma once

#include <cstdint>

#include "engine/scene/Ref.h"

/// A number that distinguishes one life of a character from the next. It belongs in the record of that life.
struct LifeNumber {
    std::uint32_t value = ++last;

private:
    inline static std::uint32_t last = 0;
};

/// A reference to a character in its present life. It becomes null when the character leaves the battle, even if the
/// same object is already used again. So nothing that was meant for this life reaches the next one.
template <class T>
class OneLife {
public:
    OneLife() = default;
    OneLife(std::nullptr_t) {}
    OneLife(T* who) : who_(who), life_(who ? who->life.number.value : 0) {}
    OneLife(const Ref<T>& who) : OneLife(who.Get()) {}

    T* Get() const { return who_ && who_->life.number.value == life_ ? who_.Get() : nullptr; }
    operator T*() const { return Get(); }
    T* operator->() const {
        if (T* who = Get()) return who;
        throw NullRefError();
    }

private:
    Ref<T> who_;
    std::uint32_t life_ = 0;
};
