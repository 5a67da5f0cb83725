#pragma once

#include <cstddef>
#include <vector>

#include "engine/scene/Ref.h"

/// A list of objects or behaviours in the order in which they were added. Members may be added, removed or deleted
/// while a loop runs over `All()`. The loop skips removed and deleted members, and does not reach new ones.
template <class T>
class Registry {
public:
    Registry() = default;
    Registry(const Registry& other) : members_(other.members_) {}
    /// Replaces all members of the list. If a loop is running over the list, the loop ends after its current member.
    Registry& operator=(const Registry& other) {
        const std::vector<Ref<T>> members = other.members_;
        Clear();
        members_.insert(members_.end(), members.begin(), members.end());
        return *this;
    }

    void Add(T* member) {
        if (!Has(member)) members_.push_back(member);
    }
    void Remove(const T* removed) {
        for (auto& member : members_)
            if (member == removed) member = nullptr;
        hasNulls_ = true;
        EraseNulls();
    }
    void Clear() {
        for (auto& member : members_) member = nullptr;
        hasNulls_ = true;
        EraseNulls();
    }

    bool Has(const T* wanted) const {
        if (!wanted) return false;
        for (const auto& member : members_)
            if (member == wanted) return true;
        return false;
    }
    /// Returns the number of members that have not been deleted.
    std::size_t Count() const {
        std::size_t count = 0;
        for (const auto& member : members_) count += member ? 1 : 0;
        return count;
    }
    bool Empty() const { return !First(); }
    /// Returns the first member that has not been deleted, or null.
    T* First() const {
        for (const auto& member : members_)
            if (T* target = member.Get()) return target;
        return nullptr;
    }

    class Iterator {
    public:
        Iterator(const Registry* registry, std::size_t index, std::size_t end)
            : registry_(registry), index_(index), end_(end) {
            SkipNulls();
        }
        T* operator*() const { return registry_->members_[index_].Get(); }
        Iterator& operator++() {
            ++index_;
            SkipNulls();
            return *this;
        }
        bool operator!=(const Iterator&) const { return index_ < end_; }

    private:
        void SkipNulls() {
            for (; index_ < end_ && !registry_->members_[index_]; ++index_) registry_->hasNulls_ = true;
        }
        const Registry* registry_;
        std::size_t index_, end_;
    };
    struct Range {
        const Registry* registry;
        std::size_t count;
        explicit Range(const Registry* list) : registry(list), count(list->members_.size()) { ++list->runningLoops_; }
        ~Range() {
            --registry->runningLoops_;
            registry->EraseNulls();
        }
        Range(const Range&) = delete;
        Range& operator=(const Range&) = delete;
        Iterator begin() const { return {registry, 0, count}; }
        Iterator end() const { return {registry, count, count}; }
    };
    /// Returns the members for a loop: `for (UnitController* unit : units.All())`.
    Range All() const { return Range(this); }
    /// Returns the members as a vector, for example to sort them. Use the pointers at once, and do not store them,
    /// because they do not become null when a member is deleted.
    std::vector<T*> List() const {
        std::vector<T*> living;
        living.reserve(members_.size());
        for (T* member : All()) living.push_back(member);
        return living;
    }

private:
    void EraseNulls() const {
        if (runningLoops_ > 0 || !hasNulls_) return;
        std::erase_if(members_, [](const Ref<T>& member) { return !member; });
        hasNulls_ = false;
    }

    mutable std::vector<Ref<T>> members_;
    mutable int runningLoops_ = 0;
    mutable bool hasNulls_ = false;  // whether `EraseNulls` has to remove null pointers from `members_`
};
