#pragma once

#include <vector>

#include "battlefield/LifeRef.h"
#include "core/CachedTransformObject.h"
#include "engine/data/LayerMask.h"
#include "engine/scene/Registry.h"

class AnimatedSprite;
class EnemyController;

/// The summoner's Trap skill. Several traps wait out of sight. The one that the player aims follows the pointer. Once a
/// placed trap is armed, the first enemy that walks onto it sets it off.
class TrapController : public CachedTransformObject {
public:
    inline static Registry<TrapController> traps;

    float spawnDelay = 0;                  // seconds until a placed trap is armed
    float spawnDelayUpgradeDecrement = 1;  // seconds by which each bought upgrade level shortens spawnDelay
    LayerMask aim_ray_layerMask;

    /// Whether the player is aiming a trap. Also false if all traps have been placed.
    static bool IsAiming();
    static void StartAim();
    static void StopAim();
    /// Places the aimed trap and pays its mana.
    static void Spawn(vec3 position);
    float ActualSpawnDelay() const;
    /// Fires after an explosion, with the number of enemies that it has killed. Does not fire if no enemy was near.
    inline static Event<int> onTrapExploded;

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    enum class Step { Unused, Aiming, SettingUp, Armed, Triggered, Exploding };
    void FollowPointer();
    Sequence SetUp();
    void CheckForEnemy();
    void CountDownToExplosion();
    Sequence Explode(std::vector<LifeRef<EnemyController>> enemiesInRadius);
    static void Show(AnimatedSprite* sprite, const char* clip);
    void Hide();

    inline static Ref<TrapController> activeTrap;

    Ref<AnimatedSprite> bottom, top;
    Step step = Step::Unused;
    float timer = 0;  // seconds until the trap explodes
    DESCRIBE(TrapController, (CachedTransformObject), spawnDelay, spawnDelayUpgradeDecrement, aim_ray_layerMask)
};
