#pragma once

#include <memory>
#include <unordered_map>

#include "engine/scene/Ref.h"

/// Knows the copy of each original while a tree of objects is copied. References to the originals are then replaced by
/// references to their copies.
class Copies {
public:
    void Add(const Referable* original, Referable* copy) { referables_[original] = copy; }
    /// Returns the copy, or null if the original was not copied.
    Referable* Of(const Referable* original) const {
        auto found = referables_.find(original);
        return found == referables_.end() ? nullptr : found->second;
    }

    // The same for records that a `shared_ptr` points to.
    void Add(const void* original, std::shared_ptr<void> copy) { records_[original] = std::move(copy); }
    std::shared_ptr<void> Of(const void* original) const {
        auto found = records_.find(original);
        return found == records_.end() ? nullptr : found->second;
    }

private:
    std::unordered_map<const Referable*, Referable*> referables_;
    std::unordered_map<const void*, std::shared_ptr<void>> records_;
};
