#pragma once

#include <functional>

#include "core/AddMaths.h"
#include "engine/scene/Registry.h"

// Helpers that choose one item from a list.

namespace Helper {

/// Returns the first disabled behaviour in `pool` whose member `member` has the value `content`, or null. A disabled
/// behaviour is free to be used again.
template <class T, class Member, class Content>
T* FirstFree(const Registry<T>& pool, Member member, const Content& content) {
    for (T* behaviour : pool.All())
        if (!behaviour->Enabled() && std::invoke(member, behaviour) == content) return behaviour;
    return nullptr;
}
/// Returns the first disabled behaviour in `pool`, or null. A disabled behaviour is free to be used again.
template <class T>
T* FirstFree(const Registry<T>& pool) {
    for (T* behaviour : pool.All())
        if (!behaviour->Enabled()) return behaviour;
    return nullptr;
}

struct AnyItem {
    bool operator()(const void*) const { return true; }
};

/// Returns the item for which `measure` returns the lowest value, or null. Items for which `fits` returns false are
/// left out. Of equal items, the first one is returned.
template <class T, class List, class Measure, class Condition = AnyItem>
T* WithLowest(const List& list, Measure measure, Condition fits = {}) {
    T* lowestItem = nullptr;
    float lowestMeasure = 0;
    for (T* item : list) {
        if (!fits(item)) continue;
        const float itemMeasure = measure(item);
        if (lowestItem && itemMeasure >= lowestMeasure) continue;
        lowestItem = item;
        lowestMeasure = itemMeasure;
    }
    return lowestItem;
}

/// Returns the nearest item for which `fits` returns true, or null. Heights are ignored.
template <class T, class List, class Condition = AnyItem>
T* Nearest(const List& list, vec3 position, Condition fits = {}) {
    const auto distance = [position](const T* item) {
        return AddMaths::GroundDistance(item->object->Position(), position);
    };
    return WithLowest<T>(list, distance, fits);
}

}  // namespace Helper
