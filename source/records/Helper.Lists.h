#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "records/ObjectCopier.h"

namespace Helper {

template <class T>
using Item = std::type_identity_t<T>;

/// Whether this is a null pointer or an empty reference. Always false for other types.
template <class T>
bool IsNone(const T& item) {
    if constexpr (std::is_pointer_v<T> || requires { item.operator->(); })
        return !item;
    else
        return false;
}

/// Returns -1 if the list does not contain the item.
template <class T>
int IndexOf(const std::vector<T>& value, const Item<T>& item) {
    const auto found = std::find(value.begin(), value.end(), item);
    return found == value.end() ? -1 : static_cast<int>(found - value.begin());
}

/// Always false if the item is null.
template <class T>
bool Contains(const std::vector<T>& value, const Item<T>& item) {
    return !IsNone(item) && IndexOf(value, item) >= 0;
}

/// Returns the first record whose member has this value, or null.
template <class List, class Member, class Content>
auto* FirstWith(List& value, Member member, const Content& content) {
    const auto found = std::find_if(value.begin(), value.end(),
                                    [&](const auto& record) { return std::invoke(member, record) == content; });
    return found == value.end() ? nullptr : &*found;
}

/// Whether the text contains one of the words.
template <class Words>
bool ContainsAny(std::string_view text, const Words& words) {
    return std::any_of(words.begin(), words.end(),
                       [&](std::string_view word) { return text.find(word) != std::string_view::npos; });
}

// ---- functions that return a changed copy

template <class T>
[[nodiscard]] std::vector<T> Add(std::vector<T> value, const Item<T>& item) {
    value.push_back(item);
    return value;
}
template <class T>
[[nodiscard]] std::vector<T> Insert(std::vector<T> value, const Item<T>& item, int index) {
    value.insert(value.begin() + index, item);
    return value;
}
template <class T>
[[nodiscard]] std::vector<T> RemoveAt(std::vector<T> value, int index) {
    value.erase(value.begin() + index);
    return value;
}
template <class T>
[[nodiscard]] std::vector<T> Remove(const std::vector<T>& value, const Item<T>& item) {
    return RemoveAt(value, IndexOf(value, item));
}
/// Returns a deep copy: changes to the new records do not affect the old ones.
template <class T>
[[nodiscard]] std::vector<T> CloneArray(const std::vector<T>& value) {
    return ObjectCopier::Clone(value);
}

// ---- functions that change the list

template <class T>
void AddOnce(std::vector<T>& value, const Item<T>& item) {
    if (!IsNone(item) && !Contains(value, item)) value.push_back(item);
}
template <class T>
void RemoveOnce(std::vector<T>& value, const Item<T>& item) {
    const auto found = std::find(value.begin(), value.end(), item);
    if (found != value.end()) value.erase(found);
}
/// Adds the items that the list does not contain yet.
template <class T>
void AddRange(std::vector<T>& value, const std::vector<T>& items) {
    for (const T& item : items) AddOnce(value, item);
}
/// Adds all items without checking for duplicates.
template <class T>
void AddRangeQuick(std::vector<T>& value, const std::vector<T>& items) {
    value.reserve(value.size() + items.size());
    for (std::size_t i = 0, count = items.size(); i < count; ++i) value.push_back(items[i]);
}

}  // namespace Helper
