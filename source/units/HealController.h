#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "records/Skill.h"

class AnimatedSprite;
class PlayerController;

/// The summoner's Regen skill: a circle on the ground that heals all characters on the player's side who stand in it,
/// including ghosts.
class HealController : public CachedTransformObject {
public:
    inline static Ref<HealController> healController;

    int healEffectUpgradeAddition = 4;  // health added for each upgrade level that was bought
    int frameToHeal = 5;                // the frame of the loop clip at which the circle heals
    Ref<AnimatedSprite> _healEffectAnim;
    Ref<Object> healAffectedParent, healAffectedLoopParent;  // parents of the unused effects for healed characters

    /// Registers the circle's template, so that it is loaded with the stage.
    static void AddAsset();
    /// Shows where the circle would appear, while the player aims.
    static void StartAim(vec3 position);
    static void StopAim();
    /// Starts the circle at this position.
    static void Heal(vec3 position);
    /// Returns the health that a character gains each time the circle heals.
    int HealEffect() const;
    /// Fires when the circle ends, once for each ghost that it has healed. The argument is always 1: one ghost.
    inline static Event<int> onGhostHealed;

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    struct HealTarget {
        Ref<PlayerController> target;
        Ref<AnimatedSprite> healAffected, healAffectedLoop;  // null if all effects are in use
        bool isGhostOnHeal = false;
    };

    void ShowAt(vec3 position);
    Sequence RunHealCircle();
    void HealUnitsInCircle();
    void FadeOut();
    void UpdateHealTarget(PlayerController* unit);
    HealTarget CreateHealTarget(PlayerController* unit) const;
    void RemoveHealTarget(const HealTarget& healTarget);
    static void ReturnEffect(AnimatedSprite* effect, Object* parent);

    std::vector<Ref<AnimatedSprite>> healAffected, healAffectedLoop;
    std::vector<HealTarget> healTargets;
    Flag isActivated;
    DESCRIBE(HealController, (CachedTransformObject), healEffectUpgradeAddition, frameToHeal, _healEffectAnim,
             healAffectedParent, healAffectedLoopParent)
};
