#pragma once

#include <memory>
#include <unordered_map>

#include "engine/scene/Ref.h"

/// What was copied together: everything that pointed to an original can find its counterpart here.
class Copies {
public:
    void Add(const Referable* original, Referable* copy) { living_[original] = copy; }
    /// None if it was not copied along.
    Referable* Of(const Referable* original) const {
        auto found = living_.find(original);
        return found == living_.end() ? nullptr : found->second;
    }

    /// The same for records that several hold.
    void Add(const void* original, std::shared_ptr<void> copy) { shared_[original] = std::move(copy); }
    std::shared_ptr<void> Of(const void* original) const {
        auto found = shared_.find(original);
        return found == shared_.end() ? nullptr : found->second;
    }

private:
    std::unordered_map<const Referable*, Referable*> living_;
    std::unordered_map<const void*, std::shared_ptr<void>> shared_;
};
