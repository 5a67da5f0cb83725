#pragma once

#include <algorithm>
#include <utility>
#include <vector>

/// A map that keeps its pairs in the order in which they were added. Files contain them in this order, too.
template <class K, class V>
class SerializableDictionary {
public:
    /// Adds a value. Returns false and changes nothing if the key exists already.
    bool Add(K key, V value) {
        if (Find(key)) return false;
        pairs_.emplace_back(std::move(key), std::move(value));
        return true;
    }
    /// Returns the value of the key. Adds a default value if there is none.
    V& operator[](const K& key) {
        if (V* value = Find(key)) return *value;
        return pairs_.emplace_back(key, V{}).second;
    }
    /// Returns the value of the key, or null if there is no such key.
    V* Find(const K& key) {
        auto found = FindPair(pairs_, key);
        return found == pairs_.end() ? nullptr : &found->second;
    }
    const V* Find(const K& key) const {
        auto found = FindPair(pairs_, key);
        return found == pairs_.end() ? nullptr : &found->second;
    }
    bool Has(const K& key) const { return Find(key) != nullptr; }
    /// Removes the key and its value. Returns false if there is no such key.
    bool Remove(const K& key) {
        auto found = FindPair(pairs_, key);
        if (found == pairs_.end()) return false;
        pairs_.erase(found);
        return true;
    }
    void Clear() { pairs_.clear(); }
    std::size_t Count() const { return pairs_.size(); }

    /// Allows loops over all pairs: `for (auto& [key, value] : achievements)`.
    auto begin() { return pairs_.begin(); }
    auto end() { return pairs_.end(); }
    auto begin() const { return pairs_.begin(); }
    auto end() const { return pairs_.end(); }

private:
    static auto FindPair(auto& pairs, const K& key) {
        return std::find_if(pairs.begin(), pairs.end(), [&](const auto& pair) { return pair.first == key; });
    }
    std::vector<std::pair<K, V>> pairs_;
};
