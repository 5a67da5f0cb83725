#pragma once

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/scene/Object.h"

/// A graphic that an effect shows at its target.
struct SpellGraphicInfo {
    Ref<Object> spellGraphic;  // the template
    vec3 offset{0};            // from the target's position
    DESCRIBE(SpellGraphicInfo, (), spellGraphic, offset)
};
