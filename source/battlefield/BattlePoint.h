#pragma once

#include <utility>

#include "engine/data/Space.h"
#include "engine/scene/Object.h"
#include "engine/scene/Ref.h"

/// A position where one character can stand in a fight. It is one of several points around another character, such as
/// the summoner. Store a `Ref<BattlePoint>` instead of a pointer: the `Ref` becomes null when the point is destroyed.
struct BattlePoint final : Referable {
    vec3 localPos{0};      // position relative to the middle of the points, where the summoner usually stands
    vec3 globalPos{0};     // position in the world; stays the same while characters move
    Ref<Object> occupier;  // the character or obstacle that takes up the point; null if the point is free

    BattlePoint() = default;
    explicit BattlePoint(vec3 local) : localPos(local), globalPos(local) {}
};

/// Occupies a battle point for a character or an obstacle. The point is released when another one is occupied, and when
/// this BattlePointHold is destroyed.
class BattlePointHold {
public:
    BattlePointHold() = default;
    BattlePointHold(BattlePointHold&& other) noexcept { *this = std::move(other); }
    BattlePointHold& operator=(BattlePointHold&& other) noexcept {
        std::swap(heldPoint, other.heldPoint);
        std::swap(holder, other.holder);
        return *this;
    }
    ~BattlePointHold() { Release(); }

    /// Releases the previous point and occupies `newPoint` for `newHolder`. A null `newPoint` only releases.
    void Occupy(BattlePoint* newPoint, Object* newHolder) {
        if (heldPoint == newPoint) return;
        Release();
        heldPoint = newPoint;
        holder = newHolder;
        if (newPoint) newPoint->occupier = newHolder;
    }
    operator BattlePoint*() const { return heldPoint; }
    BattlePoint* operator->() const { return &*heldPoint; }

private:
    /// Releases the point, unless another character or obstacle has taken it in the meantime.
    void Release() {
        if (heldPoint && heldPoint->occupier == holder) heldPoint->occupier = nullptr;
    }
    Ref<BattlePoint> heldPoint;
    Ref<Object> holder;
};
