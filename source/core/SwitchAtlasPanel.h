#pragma once

#include <memory>
#include <vector>

#include "engine/Engine.h"

class UIAtlas;
class UISprite;

/// A panel that can open over two screens: the tavern, and the selection of units for a battle. Each screen has its own
/// atlas, a collection of its images. `SwitchAtlas` lets the panel use the atlas of the screen that is open.
class SwitchAtlasPanel : public Behaviour {
public:
    NESTED_ENUM(AtlasType, None, Tavern, UnitSelect)

    void SwitchAtlas(AtlasType atlasType);

private:
    std::shared_ptr<UIAtlas> atlasRef;     // contains the panel's images for the tavern
    std::shared_ptr<UIAtlas> altAtlasRef;  // contains the panel's images for the unit selection
    std::vector<Ref<UISprite>> affectedSprites;
    DESCRIBE(SwitchAtlasPanel, (), atlasRef, altAtlasRef, affectedSprites, SwitchAtlas)
};
