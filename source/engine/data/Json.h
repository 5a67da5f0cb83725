#pragma once

#include <string>
#include <string_view>

#include "engine/data/Result.h"
#include "engine/data/TypeOf.h"

// Small described records as JSON: members by name, in their order; enumerations by name. A missing value is left out.
// Reading takes members in any order, passes over unknown ones and leaves what is not there as it was.

enum class JsonForm { Compact, Indented };

std::string ToJson(const Type& type, const void* record, JsonForm form);
Result<bool> FromJson(std::string_view text, const Type& type, void* record);

template <class T>
std::string ToJson(const T& record, JsonForm form = JsonForm::Compact) {
    return ToJson(TypeOf<T>(), &record, form);
}

template <class T>
Result<T> FromJson(std::string_view text) {
    Result<T> result;
    const Result<bool> read = FromJson(text, TypeOf<T>(), &result.value);
    result.ok = read.ok;
    result.line = read.line;
    result.reason = read.reason;
    return result;
}
