#pragma once

#include <cstdint>

#include "engine/scene/Ref.h"

/// A number that distinguishes the characters that use the same object one after the other. When an enemy leaves the
/// battle, its object can be reused for another enemy, which then gets a new number.
struct LifeNumber {
    std::uint32_t value = ++lastValue;

private:
    inline static std::uint32_t lastValue = 0;
};

/// A reference to a character. It becomes null when the character leaves the battle, and stays null when the same
/// object is reused for another character.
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
