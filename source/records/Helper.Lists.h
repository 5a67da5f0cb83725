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

/// Whether `item` is a null pointer or an empty reference. Always false for other types.
template <class T>
bool IsNull(const T& item) {
    if constexpr (std::is_pointer_v<T> || requires { item.operator->(); })
        return !item;
    else
        return false;
}

/// Returns the index of the item, or -1 if the list does not contain it.
template <class T>
int IndexOf(const std::vector<T>& list, const Item<T>& item) {
    const auto found = std::find(list.begin(), list.end(), item);
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

/// Whether the list contains the item. Always false for a null item.
template <class T>
bool Contains(const std::vector<T>& list, const Item<T>& item) {
    return !IsNull(item) && IndexOf(list, item) >= 0;
}

/// Returns the first record whose member has this value, or null.
template <class List, class Member, class MemberValue>
auto* FindByMember(List& list, Member member, const MemberValue& memberValue) {
    const auto found = std::find_if(list.begin(), list.end(),
                                    [&](const auto& record) { return std::invoke(member, record) == memberValue; });
    return found == list.end() ? nullptr : &*found;
}

/// Whether the text contains one of the words.
template <class Words>
bool ContainsAny(std::string_view text, const Words& words) {
    return std::any_of(words.begin(), words.end(),
                       [&](std::string_view word) { return text.find(word) != std::string_view::npos; });
}

// ---- functions that return a changed copy

template <class T>
[[nodiscard]] std::vector<T> Add(std::vector<T> list, const Item<T>& item) {
    list.push_back(item);
    return list;
}
template <class T>
[[nodiscard]] std::vector<T> Insert(std::vector<T> list, const Item<T>& item, int index) {
    list.insert(list.begin() + index, item);
    return list;
}
template <class T>
[[nodiscard]] std::vector<T> RemoveAt(std::vector<T> list, int index) {
    list.erase(list.begin() + index);
    return list;
}
template <class T>
[[nodiscard]] std::vector<T> Remove(const std::vector<T>& list, const Item<T>& item) {
    return RemoveAt(list, IndexOf(list, item));
}
/// Returns a deep copy: changes to the new records do not affect the old ones.
template <class T>
[[nodiscard]] std::vector<T> CloneArray(const std::vector<T>& list) {
    return ObjectCopier::Clone(list);
}

// ---- functions that change the list

template <class T>
void AddOnce(std::vector<T>& list, const Item<T>& item) {
    if (!IsNull(item) && !Contains(list, item)) list.push_back(item);
}
template <class T>
void RemoveOnce(std::vector<T>& list, const Item<T>& item) {
    const auto found = std::find(list.begin(), list.end(), item);
    if (found != list.end()) list.erase(found);
}
/// Adds the items that the list does not contain yet.
template <class T>
void AddRange(std::vector<T>& list, const std::vector<T>& items) {
    for (const T& item : items) AddOnce(list, item);
}
/// Adds all items without checking for duplicates.
template <class T>
void AddRangeQuick(std::vector<T>& list, const std::vector<T>& items) {
    list.reserve(list.size() + items.size());
    for (std::size_t i = 0, count = items.size(); i < count; ++i) list.push_back(items[i]);
}

}  // namespace Helper
