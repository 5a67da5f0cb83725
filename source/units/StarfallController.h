#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "engine/data/LayerMask.h"

class AnimatedSprite;

/// The summoner's Starfall skill: a star falls from the sky and damages all enemies around the place where it lands.
class StarfallController : public CachedTransformObject {
public:
    inline static Ref<StarfallController> starfall;

    int starfallEffectUpgradeAddition = 5;  // damage that each upgrade level of the skill adds
    LayerMask aim_ray_layerMask;
    Ref<Object> aim_container;

    static void StartAim();
    static void StopAim();
    /// Lets the star fall on this position. Does nothing while another star is falling.
    static void Attack(vec3 hitPosition);
    /// Whether a star is about to fall, is falling, or has left effects that are still visible.
    static bool IsStarfalling();
    /// Returns the damage that the star deals to each enemy.
    int StarfallEffect() const;
    /// Fires when the star has landed. The value is the number of enemies that it has hit. Does not fire if there is no
    /// enemy on the battlefield.
    inline static Event<int> onStarfallLanded;

    void OnCreated() override;
    void OnFrame() override;

private:
    Sequence PlayStarfall(vec3 target);
    void SpawnTrails(vec3 position, float maxHeight);
    void HideTrails();
    void HideSprites();
    void SetMarksFlat(bool isFlat);
    void FlattenStar();
    void DamageEnemiesInCircle(vec3 target);

    Ref<AnimatedSprite> star, circle, runes;
    std::vector<Ref<AnimatedSprite>> starTrails;
    bool isAiming = false;
    Flag isStarfalling;
    DESCRIBE(StarfallController, (CachedTransformObject), starfallEffectUpgradeAddition, aim_ray_layerMask,
             aim_container)
};
