#pragma once

#include <vector>

#include "battlefield/LifeRef.h"
#include "core/CachedTransformObject.h"
#include "engine/data/LayerMask.h"
#include "engine/scene/Registry.h"

class AnimatedSprite;
class EnemyController;

/// A trap of the summoner's Trap skill. While the player aims, the trap follows the pointer. Some seconds after the
/// player has placed it, the trap is armed. The first enemy that walks onto an armed trap sets it off, and a moment
/// later it explodes. Traps that are not in use are disabled and wait out of sight.
class TrapController : public CachedTransformObject {
public:
    inline static Registry<TrapController> traps;

    float spawnDelay = 0;                  // seconds until a placed trap is armed
    float spawnDelayUpgradeDecrement = 1;  // seconds by which each upgrade level of the skill shortens spawnDelay
    LayerMask aim_ray_layerMask;

    /// Whether the player is aiming a trap. Returns false if all traps already lie on the battlefield, even if the Trap
    /// skill is selected.
    static bool IsAiming();
    static void StartAim();
    static void StopAim();
    /// Places the aimed trap and pays its mana.
    static void Spawn(vec3 position);
    /// Returns the seconds until a placed trap is armed, with the bought upgrades.
    float ActualSpawnDelay() const;
    /// Fires when a trap has exploded. The value is the number of enemies near the trap that have died. Does not fire
    /// if no enemy was near.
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

    inline static Ref<TrapController> aimedTrap;

    Ref<AnimatedSprite> bottom, top;
    Step step = Step::Unused;
    float timer = 0;  // seconds from the moment when an enemy sets the trap off until it explodes
    DESCRIBE(TrapController, (CachedTransformObject), spawnDelay, spawnDelayUpgradeDecrement, aim_ray_layerMask)
};
