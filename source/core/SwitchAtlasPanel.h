#pragma once

#include <memory>
#include <vector>

#include "engine/Engine.h"

class UIAtlas;
class UISprite;

/// A panel that two screens share. Only the atlas of one of them is in memory, so the panel's sprites switch to that
/// one.
class SwitchAtlasPanel : public Behaviour {
public:
    NESTED_ENUM(AtlasType, None, Tavern, UnitSelect)

    void SwitchAtlas(AtlasType atlasType);

private:
    std::shared_ptr<UIAtlas> atlasRef, altAtlasRef;  // the atlases of the tavern and of the unit selection
    std::vector<Ref<UISprite>> affectedSprites;
    DESCRIBE(SwitchAtlasPanel, (), atlasRef, altAtlasRef, affectedSprites, SwitchAtlas)
};
