#pragma once

#include <memory>

#include "core/SwitchAtlasPanel.h"
#include "engine/Engine.h"

class BoxCollider;
class UIAtlas;
class UISprite;

/// Blocks all touches while the game waits for something. Shows a dark overlay and, if wanted, a loading icon. While
/// the overlay fades out, `Activate` has no effect.
class BlockInputScreen : public Behaviour {
public:
    /// Contains the game's only BlockInputScreen while it is enabled.
    inline static Registry<BlockInputScreen> blockInputScreens;

    void Activate(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType);
    void DeActivate();
    /// Blocks all touches and covers the screen with an opaque overlay, until `CustomDeActivate` is called. With
    /// `showLoadingSprite`, also shows the loading icon. `atlasType` says from which atlas this icon is taken.
    void CustomActivate(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType);
    void CustomDeActivate();
    bool IsActivated() const { return isActivated; }
    /// Sets the opacity of the overlay, from 0 (invisible) to 1.
    void UpdateAplha(float alpha);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void BlockInput(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType, float overlayAlpha);
    void FadeOut(float overlayAlpha);
    void AllowInput();

    Ref<UISprite> blockScreenGraphic;
    Ref<BoxCollider> blockInputCollider;
    Ref<UISprite> loadingSprite;
    /// The atlases of the tavern and of the unit selection. Only one of them is in memory at a time, so both contain
    /// the loading icon.
    std::shared_ptr<UIAtlas> tavernAtlas, unitSelectAtlas;
    bool isActivated = false;
    DESCRIBE(BlockInputScreen, (), blockScreenGraphic, blockInputCollider, loadingSprite, tavernAtlas, unitSelectAtlas,
             isActivated, DeActivate, CustomDeActivate)
};
