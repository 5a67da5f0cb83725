#pragma once

#include <cstddef>
#include <vector>

#include "engine/scene/Ref.h"

/// A list of objects or behaviours in the order in which they joined. Members may join, leave or be deleted while a
/// loop runs over `All`: the loop skips members that have gone and does not reach new ones.
template <class T>
class Registry {
public:
    Registry() = default;
    Registry(const Registry& other) : members_(other.members_) {}
    /// A loop that is running over this list remains valid.
    Registry& operator=(const Registry& other) {
        const std::vector<Ref<T>> members = other.members_;
        Clear();
        members_.insert(members_.end(), members.begin(), members.end());
        return *this;
    }

    void Join(T* it) {
        if (!Has(it)) members_.push_back(it);
    }
    void Leave(const T* it) {
        for (auto& member : members_)
            if (member == it) member = nullptr;
        hasGone_ = true;
        Tidy();
    }
    void Clear() {
        for (auto& member : members_) member = nullptr;
        hasGone_ = true;
        Tidy();
    }

    bool Has(const T* it) const {
        if (!it) return false;
        for (const auto& member : members_)
            if (member == it) return true;
        return false;
    }
    /// How many live members there are.
    std::size_t Count() const {
        std::size_t count = 0;
        for (const auto& member : members_) count += member ? 1 : 0;
        return count;
    }
    bool Empty() const { return !First(); }
    /// Returns the first living member, or null.
    T* First() const {
        for (const auto& member : members_)
            if (T* it = member.Get()) return it;
        return nullptr;
    }

    class Walk {
    public:
        Walk(const Registry* registry, std::size_t at, std::size_t end) : registry_(registry), at_(at), end_(end) {
            Skip();
        }
        T* operator*() const { return registry_->members_[at_].Get(); }
        Walk& operator++() {
            ++at_;
            Skip();
            return *this;
        }
        bool operator!=(const Walk&) const { return at_ < end_; }

    private:
        void Skip() {
            for (; at_ < end_ && !registry_->members_[at_]; ++at_) registry_->hasGone_ = true;
        }
        const Registry* registry_;
        std::size_t at_, end_;
    };
    struct Walkers {
        const Registry* registry;
        std::size_t count;
        explicit Walkers(const Registry* of) : registry(of), count(of->members_.size()) { ++of->walks_; }
        ~Walkers() {
            --registry->walks_;
            registry->Tidy();
        }
        Walkers(const Walkers&) = delete;
        Walkers& operator=(const Walkers&) = delete;
        Walk begin() const { return {registry, 0, count}; }
        Walk end() const { return {registry, count, count}; }
    };
    /// `for (UnitController* unit : units.All())`
    Walkers All() const { return Walkers(this); }
    /// Returns the living members as a vector, to sort or to choose from. Use the pointers at once and do not store
    /// them.
    std::vector<T*> List() const {
        std::vector<T*> living;
        living.reserve(members_.size());
        for (T* it : All()) living.push_back(it);
        return living;
    }

private:
    void Tidy() const {
        if (walks_ > 0 || !hasGone_) return;
        std::erase_if(members_, [](const Ref<T>& member) { return !member; });
        hasGone_ = false;
    }

    mutable std::vector<Ref<T>> members_;
    mutable int walks_ = 0;
    mutable bool hasGone_ = false;  // whether `members_` contains nulls that can be removed
};
