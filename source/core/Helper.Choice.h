#pragma once

#include <functional>

#include "core/AddMaths.h"
#include "engine/scene/Registry.h"

// One of many.

namespace Helper {

/// The first of a pool that is not in use, and whose member has that content; none if all of them are.
template <class T, class Member, class Content>
T* FirstFree(const Registry<T>& pool, Member member, const Content& content) {
    for (T* it : pool.All())
        if (!it->Enabled() && std::invoke(member, it) == content) return it;
    return nullptr;
}
/// Of a pool where all are alike.
template <class T>
T* FirstFree(const Registry<T>& pool) {
    for (T* it : pool.All())
        if (!it->Enabled()) return it;
    return nullptr;
}

struct Anybody {
    bool operator()(const void*) const { return true; }
};

/// The one that measures least, and of equals the first; none if nobody fits.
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

/// On the ground.
template <class T, class List, class Condition = Anybody>
T* Nearest(const List& list, vec3 place, Condition fits = {}) {
    const auto distance = [place](const T* it) { return AddMaths::GroundDistance(it->object->Position(), place); };
    return Least<T>(list, distance, fits);
}

}  // namespace Helper
