#pragma once

#include <memory>

#include "core/SwitchAtlasPanel.h"
#include "engine/Engine.h"

class BoxCollider;
class UIAtlas;
class UISprite;

/// Keeps fingers off the whole screen while the game waits for something, with a dark veil and, if wanted, a sign that
/// something is going on. Until the veil has gone again it cannot be put up anew.
class BlockInputScreen : public Behaviour {
public:
    /// All that are enabled; the first one is everybody's.
    inline static Registry<BlockInputScreen> blockInputScreens;

    void Activate(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType);
    void DeActivate();
    /// The same with a veil that nothing shines through.
    void CustomActivate(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType);
    void CustomDeActivate();
    bool IsActivated() const { return isActivated; }
    void UpdateAplha(float value);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void PutUp(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType, float alpha);
    void TakeAway(float alpha);
    void Release();

    Ref<UISprite> blockScreenGraphic;
    Ref<BoxCollider> blockInputCollider;
    Ref<UISprite> loadingSprite;
    std::shared_ptr<UIAtlas> tavernAtlas, unitSelectAtlas;  // the sign's picture lies in both
    bool isActivated = false;
    DESCRIBE(BlockInputScreen, (), blockScreenGraphic, blockInputCollider, loadingSprite, tavernAtlas, unitSelectAtlas,
             isActivated, DeActivate, CustomDeActivate)
};
