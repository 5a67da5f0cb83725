#pragma once

#include <cstdint>

#include "engine/scene/Ref.h"

/// A number that distinguishes one life of a character from the next. Each character stores one in the struct that is
/// replaced when its object is reused.
struct LifeNumber {
    std::uint32_t value = ++lastValue;

private:
    inline static std::uint32_t lastValue = 0;
};

/// A reference to a character in its present life. It becomes null when the character leaves the battle, even if the
/// same object is already used again. So nothing that was meant for this life reaches the next one.
template <class T>
class LifeRef {
public:
    LifeRef() = default;
    LifeRef(std::nullptr_t) {}
    LifeRef(T* character) : character_(character), lifeNumber_(character ? character->life.number.value : 0) {}
    LifeRef(const Ref<T>& character) : LifeRef(character.Get()) {}

    T* Get() const { return character_ && character_->life.number.value == lifeNumber_ ? character_.Get() : nullptr; }
    operator T*() const { return Get(); }
    T* operator->() const {
        if (T* character = Get()) return character;
        throw NullRefError();
    }

private:
    Ref<T> character_;
    std::uint32_t lifeNumber_ = 0;
};
