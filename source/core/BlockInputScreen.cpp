/*
 * Switches on a collider that catches touches and fades an overlay in, then undoes both. The two
 * ways to open share `BlockInput` and differ only in opacity, 0.5 or 1. `FadeOut` starts from the
 * opacity it is given, not from the present one, so each way to open needs its own way to close,
 * or the overlay jumps.
 */
#include "core/BlockInputScreen.h"

#include "engine/input/Collider.h"
#include "engine/interface/UISprite.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(BlockInputScreen);

namespace {
constexpr float DARK_OVERLAY_ALPHA = 0.5f, OPAQUE_OVERLAY_ALPHA = 1;
constexpr float OVERLAY_FADE_SECONDS = 0.3f;
}  // namespace

void BlockInputScreen::OnEnabled() { blockInputScreens.Add(this); }
void BlockInputScreen::OnDisabled() { blockInputScreens.Remove(this); }

void BlockInputScreen::Activate(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType) {
    BlockInput(showLoadingSprite, atlasType, DARK_OVERLAY_ALPHA);
}
void BlockInputScreen::CustomActivate(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType) {
    BlockInput(showLoadingSprite, atlasType, OPAQUE_OVERLAY_ALPHA);
}
void BlockInputScreen::DeActivate() { FadeOut(DARK_OVERLAY_ALPHA); }
void BlockInputScreen::CustomDeActivate() {
    // A fade-in that is still running would set the alpha against the fade-out.
    Tween::CancelAll(object);
    CancelCalls();
    FadeOut(OPAQUE_OVERLAY_ALPHA);
}

/// Blocks all touches, and covers the screen with a dark overlay. With `showLoadingSprite`, also shows the loading
/// icon, which is drawn from the atlas `atlasType`.
void BlockInputScreen::BlockInput(bool showLoadingSprite, SwitchAtlasPanel::AtlasType atlasType, float overlayAlpha) {
    using enum SwitchAtlasPanel::AtlasType;
    // A call while the screen is active changes nothing, not even the icon or the opacity.
    if (isActivated) return;
    isActivated = true;
    blockInputCollider->Enabled(true);
    const TweenOptions inRealTime{.isRealTime = true};  // because the game may be paused
    Tween::Value(
        object, 0, overlayAlpha, OVERLAY_FADE_SECONDS, [this](float alpha) { UpdateAplha(alpha); }, inRealTime);

    if (!showLoadingSprite || !loadingSprite) return;
    // With `None`, the icon keeps its present atlas.
    if (atlasType != None) loadingSprite->atlas = atlasType == UnitSelect ? unitSelectAtlas : tavernAtlas;
    loadingSprite->object->Active(true);
}

void BlockInputScreen::FadeOut(float overlayAlpha) {
    if (loadingSprite) loadingSprite->object->Active(false);
    const TweenOptions inRealTime{.isRealTime = true};
    Tween::Value(
        object, overlayAlpha, 0, OVERLAY_FADE_SECONDS, [this](float alpha) { UpdateAplha(alpha); }, inRealTime);
    // Touches stay blocked until the overlay is gone. The delay runs in real time like the fade,
    // so a paused game cannot hold it up.
    CallLater(&BlockInputScreen::AllowInput, RealSeconds(OVERLAY_FADE_SECONDS));
}

void BlockInputScreen::AllowInput() {
    blockInputCollider->Enabled(false);
    isActivated = false;
}

void BlockInputScreen::UpdateAplha(float alpha) { blockScreenGraphic->Alpha(alpha); }
