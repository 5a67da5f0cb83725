#include "engine/scene/Ref.h"

#include <vector>

namespace {
// Created on first use and never freed, because static Refs may still be read while the program ends.
std::vector<std::uint32_t>& FreeSlots() {
    static auto* freeSlots = new std::vector<std::uint32_t>;
    return *freeSlots;
}
std::vector<std::uint32_t>& Generations() {
    static auto* generations = new std::vector<std::uint32_t>;
    return *generations;
}
}  // namespace

/// Gives this object a number, its slot, which becomes free when the object is deleted. The next object with the same
/// slot has a higher generation, so that slot and generation together identify one object.
Referable::Referable() {
    auto& freeSlots = FreeSlots();
    auto& generations = Generations();
    if (freeSlots.empty()) {
        slot_ = static_cast<std::uint32_t>(generations.size());
        generations.push_back(1);
        generations_ = generations.data();  // `push_back` may have moved the elements
    } else {
        slot_ = freeSlots.back();
        freeSlots.pop_back();
    }
    generation_ = generations[slot_];
}

void Referable::InvalidateRefs() {
    auto& generations = Generations();
    if (generations[slot_] != generation_) return;
    ++generations[slot_];
    FreeSlots().push_back(slot_);
}
