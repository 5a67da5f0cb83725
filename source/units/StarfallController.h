#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "engine/data/LayerMask.h"

class AnimatedSprite;

/// The summoner's Starfall: a star that drops on all enemies in an ellipse.
class StarfallController : public CachedTransformObject {
public:
    inline static Ref<StarfallController> starfall;

    int starfallEffectUpgradeAddition = 5;  // for each level that was bought
    LayerMask aim_ray_layerMask;
    Ref<Object> aim_container;

    static void StartAim();
    static void StopAim();
    static void Attack(vec3 hitPosition);
    static bool IsStarfalling();
    /// What an enemy loses.
    int StarfallEffect() const;
    /// How many it has hit. Silent if nobody was on the field.
    inline static Event<int> onStarfall;

    void OnCreated() override;
    void OnFrame() override;

private:
    Sequence Fall(vec3 target);
    void SpawnTrails(vec3 position, float spread);
    void HideTrails();
    void HideMarks();
    void LieDown(bool lies);
    void Squeeze();
    void Damage(vec3 target);

    Ref<AnimatedSprite> star, circle, runes;
    std::vector<Ref<AnimatedSprite>> starTrails;
    bool isAiming = false;
    Flag isStarfalling;
    DESCRIBE(StarfallController, (CachedTransformObject), starfallEffectUpgradeAddition, aim_ray_layerMask,
             aim_container)
};
