/*
 * Points the affected sprites at one of two atlases. `None` changes nothing, and `Tavern` selects
 * `atlasRef`.
 */
#include "core/SwitchAtlasPanel.h"

#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(SwitchAtlasPanel);

void SwitchAtlasPanel::SwitchAtlas(AtlasType atlasType) {
    if (atlasType == AtlasType::None) return;
    for (const Ref<UISprite>& sprite : affectedSprites)
        sprite->atlas = atlasType == AtlasType::UnitSelect ? altAtlasRef : atlasRef;
}
