#pragma once

#include <memory>
#include <vector>

#include "engine/Engine.h"

class UIAtlas;
class UISprite;

/// A panel that the tavern and the unit selection share. Only the atlas of one of these screens is in memory, so the
/// panel's sprites switch to that atlas.
class SwitchAtlasPanel : public Behaviour {
public:
    NESTED_ENUM(AtlasType, None, Tavern, UnitSelect)

    void SwitchAtlas(AtlasType atlasType);

private:
    std::shared_ptr<UIAtlas> atlasRef;     // the atlas of the tavern
    std::shared_ptr<UIAtlas> altAtlasRef;  // the atlas of the unit selection
    std::vector<Ref<UISprite>> affectedSprites;
    DESCRIBE(SwitchAtlasPanel, (), atlasRef, altAtlasRef, affectedSprites, SwitchAtlas)
};
