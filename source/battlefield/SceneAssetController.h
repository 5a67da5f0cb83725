#pragma once

#include "engine/Engine.h"

class AnimatedSprite;
class Sprite;
struct SceneAssetSpawn;

/// A prop that waits out of sight until the stage wants one of its name.
class SceneAssetController : public Behaviour {
public:
    static void SpawnSceneAsset(const SceneAssetSpawn& sceneAssetSpawn);
    /// Somebody comes out of the one that stands there.
    static void BurstOpen(const SceneAssetSpawn& sceneAssetSpawn);
    Object* ThisTransform() const { return object; }

    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override { sceneAssets.Leave(this); }

private:
    void Place(const SceneAssetSpawn& spawn);
    void Show(bool shows);
    Sequence Burst();

    inline static Registry<SceneAssetController> sceneAssets;
    bool requireAutoRotate = false;  // its art stands upright: lay it on the ground
    Ref<Sprite> sprite;
    Ref<AnimatedSprite> animatedSprite;
    DESCRIBE(SceneAssetController, (), requireAutoRotate)
};
