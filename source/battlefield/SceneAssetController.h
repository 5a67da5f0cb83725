#pragma once

#include "engine/Engine.h"

class AnimatedSprite;
class Sprite;
struct SceneAssetSpawn;

/// A prop of the stage. It stays hidden until the stage's data gives it a position.
class SceneAssetController : public Behaviour {
public:
    /// Shows the prop that `sceneAssetSpawn` names, and places it at the position given there. Does nothing if all
    /// props with this name are already in use.
    static void SpawnSceneAsset(const SceneAssetSpawn& sceneAssetSpawn);
    /// Plays the clip "Burst" of the prop at the position in `sceneAssetSpawn`. Called when an enemy comes out of this
    /// prop.
    static void BurstPropAt(const SceneAssetSpawn& sceneAssetSpawn);
    Object* ThisTransform() const { return object; }

    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override { sceneAssets.Remove(this); }

private:
    void PlaceProp(const SceneAssetSpawn& spawn);
    void Show(bool isVisible);
    Sequence PlayBurstClip();

    inline static Registry<SceneAssetController> sceneAssets;
    bool requireAutoRotate = false;  // turns upright art so that it lies on the ground
    Ref<Sprite> sprite;
    Ref<AnimatedSprite> animatedSprite;
    DESCRIBE(SceneAssetController, (), requireAutoRotate)
};
