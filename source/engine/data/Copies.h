#pragma once

#include <memory>
#include <unordered_map>

#include "engine/scene/Ref.h"

/// Used while a tree of objects is copied. Remembers the copy of each object, behaviour and record. With this,
/// references inside the new tree can be changed from the originals to the copies.
class Copies {
public:
    void Add(const Referable* original, Referable* copy) { referables_[original] = copy; }
    /// Returns the copy of an object or behaviour, or null if it has not been copied.
    Referable* Of(const Referable* original) const {
        auto found = referables_.find(original);
        return found == referables_.end() ? nullptr : found->second;
    }

    void Add(const void* original, std::shared_ptr<void> copy) { records_[original] = std::move(copy); }
    /// Returns the copy of a record, or null if the record has not been copied. `original` is the address of the
    /// record.
    std::shared_ptr<void> Of(const void* original) const {
        auto found = records_.find(original);
        return found == records_.end() ? nullptr : found->second;
    }

private:
    std::unordered_map<const Referable*, Referable*> referables_;
    std::unordered_map<const void*, std::shared_ptr<void>> records_;
};
