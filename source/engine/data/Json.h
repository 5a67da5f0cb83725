#pragma once

#include <string>
#include <string_view>

#include "engine/data/Result.h"
#include "engine/data/TypeOf.h"

// Converts small described records to JSON and back. Members are written by name in their order, enumerations by name,
// and missing values are left out. Reading accepts members in any order, ignores unknown ones, and does not change
// values that the text lacks.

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
