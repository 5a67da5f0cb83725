#pragma once

#include <string>
#include <string_view>

#include "engine/data/Result.h"
#include "engine/data/TypeOf.h"

// Small described records as JSON: members by name, in their order; enumerations by name. A missing value is left out.
// Reading takes members in any order, passes over unknown ones and leaves what is not there as it was.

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
