#pragma once

#include <functional>

#include "core/AddMaths.h"
#include "engine/scene/Registry.h"

// Helpers that choose one item from a list.

namespace Helper {

/// Returns the first disabled behaviour of a pool whose member has this content, or null.
template <class T, class Member, class Content>
T* FirstFree(const Registry<T>& pool, Member member, const Content& content) {
    for (T* it : pool.All())
        if (!it->Enabled() && std::invoke(member, it) == content) return it;
    return nullptr;
}
/// Returns the first disabled behaviour of a pool, or null.
template <class T>
T* FirstFree(const Registry<T>& pool) {
    for (T* it : pool.All())
        if (!it->Enabled()) return it;
    return nullptr;
}

struct Anybody {
    bool operator()(const void*) const { return true; }
};

/// Returns the item for which `measure` returns the lowest value, or null. Items for which `fits` returns false are
/// left out. Of equal items, the first one is returned.
template <class T, class List, class Measure, class Condition = Anybody>
T* Least(const List& list, Measure measure, Condition fits = {}) {
    T* least = nullptr;
    float lowest = 0;
    for (T* it : list) {
        if (!fits(it)) continue;
        const float measured = measure(it);
        if (least && measured >= lowest) continue;
        least = it;
        lowest = measured;
    }
    return least;
}

/// Returns the nearest item for which `fits` returns true, or null. Heights are ignored.
template <class T, class List, class Condition = Anybody>
T* Nearest(const List& list, vec3 place, Condition fits = {}) {
    const auto distance = [place](const T* it) { return AddMaths::GroundDistance(it->object->Position(), place); };
    return Least<T>(list, distance, fits);
}

}  // namespace Helper
