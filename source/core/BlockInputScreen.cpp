#include "core/BlockInputScreen.h"

#include "core/Instant.h"
#include "engine/input/Collider.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(BlockInputScreen);

namespace {
constexpr float BLOCKED_ALPHA = 0.5f, OPAQUE = 1;
constexpr float BLOCK_FADE_TIME = 0.3f;
}  // namespace

void BlockInputScreen::OnEnabled() { blockInputScreens.Add(this); }
void BlockInputScreen::OnDisabled() { blockInputScreens.Remove(this); }

void BlockInputScreen::Activate(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType) {
    PutUp(showLoadingSprite, atlasType, BLOCKED_ALPHA);
}
void BlockInputScreen::CustomActivate(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType) {
    PutUp(showLoadingSprite, atlasType, OPAQUE);
}
void BlockInputScreen::DeActivate() { TakeAway(BLOCKED_ALPHA); }
void BlockInputScreen::CustomDeActivate() {
    Tween::CancelAll(object);
    CancelCalls();
    TakeAway(OPAQUE);
}

void BlockInputScreen::PutUp(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType, float alpha) {
    using enum SwitchAtlasPanel::AtlasType;
    if (isActivated) return;
    isActivated = true;
    blockInputCollider->Enabled(true);
    Tween::Value(
        object, 0, alpha, BLOCK_FADE_TIME, [this](float value) { UpdateAplha(value); }, Instant::HashEST());

    if (!showLoadingSprite || !loadingSprite) return;
    if (atlasType != None) loadingSprite->atlas = atlasType == UnitSelect ? unitSelectAtlas : tavernAtlas;
    loadingSprite->object->Active(true);
}

void BlockInputScreen::TakeAway(float alpha) {
    if (loadingSprite) loadingSprite->object->Active(false);
    Tween::Value(
        object, alpha, 0, BLOCK_FADE_TIME, [this](float value) { UpdateAplha(value); }, Instant::HashEST());
    CallLater(&BlockInputScreen::Release, RealSeconds(BLOCK_FADE_TIME));
}

void BlockInputScreen::Release() {
    blockInputCollider->Enabled(false);
    isActivated = false;
}

void BlockInputScreen::UpdateAplha(float value) { blockScreenGraphic->Alpha(value); }
