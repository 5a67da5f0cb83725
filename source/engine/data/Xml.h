#pragma once

#include <string>
#include <string_view>

#include "engine/data/Result.h"
#include "engine/data/TypeOf.h"

// Described records as XML documents: the root is named after the class, every member is an element of its name, items
// of lists are named after their type. A missing value is left out, an empty one is an empty element. Reading takes the
// elements in any order and passes over unknown ones; a value that does not fit fails the whole document.

std::string ToXml(const Type& type, const void* record);

/// What becomes of an item in a list if an enumeration name stands in it that this version of the game does not have.
enum class Strangers { Fail, StayOut };
Reading FromXml(std::string_view text, const Type& type, void* record, Strangers strangers = Strangers::Fail);

/// The whole document in one line, with a byte-order mark.
template <class T>
std::string ToXml(const T& record) {
    return ToXml(TypeOf<T>(), &record);
}

/// `if (Result<SaveSlot> slot = FromXml<SaveSlot>(text)) Use(*slot); else Log::Error("{}", slot.reason);`
template <class T>
Result<T> FromXml(std::string_view text) {
    T record{};
    Reading reading = FromXml(text, TypeOf<T>(), &record);
    return {std::move(reading), std::move(record)};
}
