#pragma once

#include <utility>

#include "engine/data/Space.h"
#include "engine/scene/Object.h"
#include "engine/scene/Ref.h"

/// A place where one character can stand in a fight. Keep a `Ref<BattlePoint>`: it reads as none once the battle, or
/// the character round whom the place lies, is gone.
struct BattlePoint final : Referable {
    vec3 localPos{0};   // from whoever it lies round
    vec3 globalPos{0};  // in the world, as it was when everybody took their places
    Ref<Object> occupier;

    BattlePoint() = default;
    explicit BattlePoint(vec3 local) : localPos(local), globalPos(local) {}
};

/// A place that somebody has: he stands there, or goes to. It is free again when he takes another one, and at the end
/// of the life that this belongs to.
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

    /// None gives it back.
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
    /// Unless somebody else has taken it since.
    void GiveBack() {
        if (place && place->occupier == holder) place->occupier = nullptr;
    }
    Ref<BattlePoint> place;
    Ref<Object> holder;
};
