#pragma once

#include <vector>

#include "battlefield/OneLife.h"
#include "core/CachedTransformObject.h"
#include "engine/data/LayerMask.h"
#include "engine/scene/Registry.h"

class AnimatedSprite;
class EnemyController;

/// The summoner's Trap. Some of them wait out of sight; the one that is aimed follows the finger. Once planted and
/// armed, the first enemy that walks onto it sets it off.
class TrapController : public CachedTransformObject {
public:
    inline static Registry<TrapController> traps;

    float spawnDelay = 0;                  // until it is armed
    float spawnDelayUpgradeDecrement = 1;  // for each level that was bought
    LayerMask aim_ray_layerMask;

    /// False, too, if all of them lie planted.
    static bool IsAiming();
    static void StartAim();
    static void StopAim();
    /// Plants the one that is aimed, and pays for it.
    static void Spawn(vec3 position);
    float ActualSpawnDelay() const;
    /// How many of those whom it has caught are dead. Silent if it has caught nobody.
    inline static Event<int> onTrap;

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    enum class Step { Free, Aiming, SettingUp, Armed, SetOff, Exploding };
    void Aim();
    Sequence SetUp();
    void WaitForEnemy();
    void Burn();
    Sequence Explode(std::vector<OneLife<EnemyController>> caught);
    static void Show(AnimatedSprite* sprite, const char* clip);
    void Hide();

    inline static Ref<TrapController> activeTrap;

    Ref<AnimatedSprite> bottom, top;
    Step step = Step::Free;
    float timer = 0;  // of the fuse
    DESCRIBE(TrapController, (CachedTransformObject), spawnDelay, spawnDelayUpgradeDecrement, aim_ray_layerMask)
};
