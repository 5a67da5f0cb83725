/*
 * A click only subscribes to the render event, and the handler takes and shares the screenshot
 * once the frame is drawn, then unsubscribes.
 */
#include "services/spare/ShareButton.h"

#include "core/Helper.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "engine/input/Collider.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(ShareButton);

void ShareButton::OnEnabled() {
    // Hides the button and blocks touches each time it is enabled. Inactive sprites are included,
    // so that none appears if its object is activated later.
    if (BoxCollider* collider = CachedBoxCollider()) collider->Enabled(false);
    for (UISprite* sprite : object->AllBelow<UISprite>(Inactive::Include)) sprite->Enabled(false);
}

void ShareButton::OnClick() {
    MainController::GenericTapSFX(/*soundIndex=*/1);
    // Several clicks before the next frame is drawn share only one screenshot.
    Helper::AddOnce(onRenderListener->OnPostRenderEventHandler, this, &ShareButton::OnPostRenderEventHandler);
}

void ShareButton::OnPostRenderEventHandler(OnRenderListener* listener) {
    Device::Share({.picture = Screen::TakeScreenshot().ToJpeg(), .link = link, .text = "Share your achievements!"});
    if (auto* textures = TextureResourceManager::Instance()) textures->UnloadUnusedAssets();
    // One click shares one picture. Without this, each later frame would be shared too.
    listener->OnPostRenderEventHandler.Remove(this, &ShareButton::OnPostRenderEventHandler);
}
