#pragma once

#include <string>
#include <string_view>

#include "engine/data/Result.h"
#include "engine/data/TypeOf.h"

// Converts described records to XML documents and back. The root is named after the class, each member is an element
// with its name, and items of lists are named after their type. Missing values are left out, empty ones are empty
// elements. Reading accepts the elements in any order and ignores unknown ones. If a value does not fit, reading fails.

std::string ToXml(const Type& type, const void* record);

/// What `FromXml` does if a list item contains an unknown enumeration value, for example from a newer version of the
/// game. With `Fail`, reading fails. With `SkipItem`, only this item is left out.
enum class UnknownNames { Fail, SkipItem };
Reading FromXml(std::string_view text, const Type& type, void* record, UnknownNames unknownNames = UnknownNames::Fail);

/// Returns the record as an XML document with a byte-order mark.
template <class T>
std::string ToXml(const T& record) {
    return ToXml(TypeOf<T>(), &record);
}

/// Reads a record from an XML document:
/// `if (Result<SaveSlot> slot = FromXml<SaveSlot>(text)) Use(*slot); else Log::Error("{}", slot.reason);`
template <class T>
Result<T> FromXml(std::string_view text) {
    T record{};
    Reading reading = FromXml(text, TypeOf<T>(), &record);
    return {std::move(reading), std::move(record)};
}
