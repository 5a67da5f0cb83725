#pragma once

#include <memory>

#include "core/SwitchAtlasPanel.h"
#include "engine/Engine.h"

class BoxCollider;
class UIAtlas;
class UISprite;

/// Blocks all touches while the game waits for something. Shows a dark overlay and, if wanted, a loading icon. The
/// screen cannot be activated again before the overlay has faded out.
class BlockInputScreen : public Behaviour {
public:
    /// All enabled screens. Callers use the first one.
    inline static Registry<BlockInputScreen> blockInputScreens;

    void Activate(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType);
    void DeActivate();
    /// Like `Activate` and `DeActivate`, but the overlay is opaque.
    void CustomActivate(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType);
    void CustomDeActivate();
    bool IsActivated() const { return isActivated; }
    /// Sets the opacity of the overlay.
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
    std::shared_ptr<UIAtlas> tavernAtlas, unitSelectAtlas;  // both contain the loading icon
    bool isActivated = false;
    DESCRIBE(BlockInputScreen, (), blockScreenGraphic, blockInputCollider, loadingSprite, tavernAtlas, unitSelectAtlas,
             isActivated, DeActivate, CustomDeActivate)
};
