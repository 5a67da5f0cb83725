#pragma once

#include <memory>
#include <vector>

#include "engine/Engine.h"

class UIAtlas;
class UISprite;

/// A panel that two screens open. Only one of their atlases is in memory, so its sprites draw from that one.
class SwitchAtlasPanel : public Behaviour {
public:
    NESTED_ENUM(AtlasType, None, Tavern, UnitSelect)

    void SwitchAtlas(AtlasType atlasType);

private:
    std::shared_ptr<UIAtlas> atlasRef, altAtlasRef;  // of the tavern, of the unit selection
    std::vector<Ref<UISprite>> affectedSprites;
    DESCRIBE(SwitchAtlasPanel, (), atlasRef, altAtlasRef, affectedSprites, SwitchAtlas)
};
