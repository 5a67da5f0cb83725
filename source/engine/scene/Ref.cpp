#include "engine/scene/Ref.h"

#include <vector>

namespace {
// Created on first use and never freed, because static Refs may still be read while the program ends.
std::vector<std::uint32_t>& FreeSlots() {
    static auto* free = new std::vector<std::uint32_t>;
    return *free;
}
std::vector<std::uint32_t>& Generations() {
    static auto* generations = new std::vector<std::uint32_t>;
    return *generations;
}
}  // namespace

Referable::Referable() {
    auto& free = FreeSlots();
    auto& generations = Generations();
    if (free.empty()) {
        slot_ = static_cast<std::uint32_t>(generations.size());
        generations.push_back(1);
        generations_ = generations.data();
    } else {
        slot_ = free.back();
        free.pop_back();
    }
    generation_ = generations[slot_];
}

void Referable::Forget() {
    auto& generations = Generations();
    if (generations[slot_] != generation_) return;
    ++generations[slot_];
    FreeSlots().push_back(slot_);
}
