#pragma once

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
