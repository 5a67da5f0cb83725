/*
 * Keeps a registry of the props in the scene and lets the stage's data switch them on. In
 * OnCreated, a prop registers itself, then hides and disables itself. SpawnSceneAsset later looks
 * for a free prop by name, and PlaceProp enables, positions and shows it. BurstPropAt finds a
 * placed prop again by its position. Disabling a prop hides it and takes it out of the characters.
 */
#include "battlefield/SceneAssetController.h"

#include "battlefield/GameController.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "records/StageSpawns.h"

DESCRIBED_BEHAVIOUR(SceneAssetController);

void SceneAssetController::OnCreated() {
    sceneAssets.Add(this);
    sprite = object->GetBelow<Sprite>(Inactive::Include);
    animatedSprite = object->GetBelow<AnimatedSprite>(Inactive::Include);
    Show(false);
    Enabled(false);
}

void SceneAssetController::SpawnSceneAsset(const SceneAssetSpawn& sceneAssetSpawn) {
    const auto nameOf = [](const SceneAssetController* asset) { return asset->object->name; };
    if (SceneAssetController* asset = Helper::FirstFree(sceneAssets, nameOf, sceneAssetSpawn.assetName))
        asset->PlaceProp(sceneAssetSpawn);
}

void SceneAssetController::BurstPropAt(const SceneAssetSpawn& sceneAssetSpawn) {
    for (SceneAssetController* asset : sceneAssets.All())
        if (asset->Enabled() && asset->object->Position() == sceneAssetSpawn.position)
            asset->Start(asset->PlayBurstClip());
}

Sequence SceneAssetController::PlayBurstClip() {
    if (!animatedSprite || !animatedSprite->HasClip("Burst")) co_return;
    const ClipMoment end = co_await animatedSprite->PlayToEnd("Burst");
    // Any result other than `End` leaves the sprite alone, so the default clip does not replace
    // what is playing by then.
    if (end == ClipMoment::End) animatedSprite->PlayDefault();
}

/// Shows the prop as `spawn` describes it.
void SceneAssetController::PlaceProp(const SceneAssetSpawn& spawn) {
    Enabled(true);
    object->Position(spawn.position);
    if (requireAutoRotate) object->EulerAngles({90, 0, 0});  // lays upright art on the ground
    Show(true);
    if (animatedSprite) animatedSprite->PlayDefault();
    const bool isSortedByDepth = spawn.setAsCharacter;  // characters can stand in front of the prop or behind it
    for (Sprite* propSprite : {sprite.Get(), static_cast<Sprite*>(animatedSprite.Get())}) {
        if (!propSprite) continue;
        // If `followsParentOrder` is true, the depth sorting later replaces the sorting order.
        propSprite->followsParentOrder = isSortedByDepth;
        propSprite->SortingOrder(spawn.sortingOrder);
    }
    if (isSortedByDepth) GameController::AddCharacter(object);
}

void SceneAssetController::OnDisabled() {
    Show(false);
    // Runs for props that were not added as characters, too.
    GameController::RemoveCharacter(object);
}

void SceneAssetController::Show(bool isVisible) {
    Helper::SetActive(sprite.Get(), isVisible);
    Helper::SetActive(animatedSprite.Get(), isVisible);
}
