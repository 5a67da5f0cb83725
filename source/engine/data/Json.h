#pragma once

#include <string>
#include <string_view>

#include "engine/data/Result.h"
#include "engine/data/TypeOf.h"

// Converts records with a `DESCRIBE` list to JSON and back. Members are written in the order of this list, enumerations
// by name, and missing values are left out. Reading accepts members in any order, ignores unknown ones, and does not
// change members that the text lacks.

enum class JsonForm { Compact, Indented };

std::string ToJson(const Type& type, const void* record, JsonForm form);
Reading FromJson(std::string_view text, const Type& type, void* record);

template <class T>
std::string ToJson(const T& record, JsonForm form = JsonForm::Compact) {
    return ToJson(TypeOf<T>(), &record, form);
}

template <class T>
Result<T> FromJson(std::string_view text) {
    T record{};
    Reading reading = FromJson(text, TypeOf<T>(), &record);
    return {std::move(reading), std::move(record)};
}
