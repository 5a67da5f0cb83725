#pragma once

#include <string>
#include <variant>

#include "engine/data/Space.h"
#include "engine/scene/Ref.h"

class Object;
class Behaviour;

/// The argument of a function that is called by its name, for example by a button that an XML file describes. Holds one
/// value or none.
class Argument {
public:
    Argument() = default;
    Argument(bool value) : value_(value) {}
    Argument(int value) : value_(value) {}
    Argument(float value) : value_(value) {}
    Argument(double value) : value_(static_cast<float>(value)) {}
    Argument(vec3 value) : value_(value) {}
    Argument(const char* value) : value_(std::string(value)) {}
    Argument(std::string value) : value_(std::move(value)) {}
    Argument(Ref<Object> value) : value_(value) {}
    Argument(Object* value);
    Argument(Ref<Behaviour> value) : value_(value) {}
    Argument(Behaviour* value);
    template <class E>
    requires(std::is_enum_v<E>) Argument(E value) : value_(static_cast<int>(value)) {}

    bool IsNone() const { return std::holds_alternative<std::monostate>(value_); }
    /// Returns the value, or null if it is not a T.
    template <class T>
    const T* As() const {
        return std::get_if<T>(&value_);
    }

private:
    std::variant<std::monostate, bool, int, float, vec3, std::string, Ref<Object>, Ref<Behaviour>> value_;
};
