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

/// A pointer or reference to nothing. Other values are always something.
template <class T>
bool IsNone(const T& item) {
    if constexpr (std::is_pointer_v<T> || requires { item.operator->(); })
        return !item;
    else
        return false;
}

/// -1 if it is not there.
template <class T>
int IndexOf(const std::vector<T>& value, const Item<T>& item) {
    const auto found = std::find(value.begin(), value.end(), item);
    return found == value.end() ? -1 : static_cast<int>(found - value.begin());
}

/// Nothing is never in a list.
template <class T>
bool Contains(const std::vector<T>& value, const Item<T>& item) {
    return !IsNone(item) && IndexOf(value, item) >= 0;
}

/// The first record whose member has that content; none if there is none.
template <class List, class Member, class Content>
auto* FirstWith(List& value, Member member, const Content& content) {
    const auto found = std::find_if(value.begin(), value.end(),
                                    [&](const auto& record) { return std::invoke(member, record) == content; });
    return found == value.end() ? nullptr : &*found;
}

/// Does one of the words stand in the text?
template <class Words>
bool ContainsAny(std::string_view text, const Words& words) {
    return std::any_of(words.begin(), words.end(),
                       [&](std::string_view word) { return text.find(word) != std::string_view::npos; });
}

// ---- these leave the list as it is and answer another one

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
/// Changes to the new records never reach the old ones.
template <class T>
[[nodiscard]] std::vector<T> CloneArray(const std::vector<T>& value) {
    return ObjectCopier::Clone(value);
}

// ---- these change the list

template <class T>
void AddOnce(std::vector<T>& value, const Item<T>& item) {
    if (!IsNone(item) && !Contains(value, item)) value.push_back(item);
}
template <class T>
void RemoveOnce(std::vector<T>& value, const Item<T>& item) {
    const auto found = std::find(value.begin(), value.end(), item);
    if (found != value.end()) value.erase(found);
}
/// Each of them once.
template <class T>
void AddRange(std::vector<T>& value, const std::vector<T>& items) {
    for (const T& item : items) AddOnce(value, item);
}
/// All of them, without looking whether they are there already.
template <class T>
void AddRangeQuick(std::vector<T>& value, const std::vector<T>& items) {
    value.reserve(value.size() + items.size());
    for (std::size_t i = 0, count = items.size(); i < count; ++i) value.push_back(items[i]);
}

}  // namespace Helper
