#pragma once

#include <utility>

#include "engine/data/Space.h"
#include "engine/scene/Object.h"
#include "engine/scene/Ref.h"

/// A place where one character can stand in a fight. Store a `Ref<BattlePoint>` instead of a pointer: the `Ref` becomes
/// null when the battle ends, or when the character that the place surrounds is destroyed.
struct BattlePoint final : Referable {
    vec3 localPos{0};   // relative to the character that the place surrounds
    vec3 globalPos{0};  // world position; only updated when a fight begins
    Ref<Object> occupier;

    BattlePoint() = default;
    explicit BattlePoint(vec3 local) : localPos(local), globalPos(local) {}
};

/// Keeps a place occupied for the object that stands there or goes there. The place is released when the object takes
/// another one, and when this PlaceHold is destroyed.
class PlaceHold {
public:
    PlaceHold() = default;
    PlaceHold(PlaceHold&& other) noexcept { *this = std::move(other); }
    PlaceHold& operator=(PlaceHold&& other) noexcept {
        std::swap(place, other.place);
        std::swap(holder, other.holder);
        return *this;
    }
    ~PlaceHold() { GiveBack(); }

    /// Releases the previous place and occupies this one. If `point` is null, only releases.
    void Take(BattlePoint* point, Object* who) {
        if (place == point) return;
        GiveBack();
        place = point;
        holder = who;
        if (point) point->occupier = who;
    }
    operator BattlePoint*() const { return place; }
    BattlePoint* operator->() const { return &*place; }

private:
    /// Releases the place, unless another character has taken it since.
    void GiveBack() {
        if (place && place->occupier == holder) place->occupier = nullptr;
    }
    Ref<BattlePoint> place;
    Ref<Object> holder;
};
