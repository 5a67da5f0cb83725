#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/scene/Object.h"

/// A graphic that a spell effect shows at its target.
struct SpellGraphicInfo {
    Ref<Object> spellGraphic;  // template of the graphic; null for none
    vec3 offset{0};            // position of the graphic relative to the target
    DESCRIBE(SpellGraphicInfo, (), spellGraphic, offset)
};
