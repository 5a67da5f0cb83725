#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "engine/data/LayerMask.h"

class AnimatedSprite;

/// The summoner's Starfall skill: a star that falls on all enemies in an ellipse.
class StarfallController : public CachedTransformObject {
public:
    inline static Ref<StarfallController> starfall;

    int starfallEffectUpgradeAddition = 5;  // damage added for each upgrade level that was bought
    LayerMask aim_ray_layerMask;
    Ref<Object> aim_container;

    static void StartAim();
    static void StopAim();
    static void Attack(vec3 hitPosition);
    static bool IsStarfalling();
    /// Returns the damage that the star deals to each enemy.
    int StarfallEffect() const;
    /// Fires when the star has landed, with the number of enemies that it has hit. Does not fire if there is no enemy
    /// on the battlefield.
    inline static Event<int> onStarfallLanded;

    void OnCreated() override;
    void OnFrame() override;

private:
    Sequence PlayStarfall(vec3 target);
    void SpawnTrails(vec3 position, float spread);
    void HideTrails();
    void HideSprites();
    void FlattenMarks(bool isFlat);
    void FlattenStar();
    void DamageEnemiesInCircle(vec3 target);

    Ref<AnimatedSprite> star, circle, runes;
    std::vector<Ref<AnimatedSprite>> starTrails;
    bool isAiming = false;
    Flag isStarfalling;
    DESCRIBE(StarfallController, (CachedTransformObject), starfallEffectUpgradeAddition, aim_ray_layerMask,
             aim_container)
};
