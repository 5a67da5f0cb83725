#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "records/Skill.h"

class AnimatedSprite;
class PlayerController;

/// The summoner's Regen skill: a circle on the ground. It heals the characters on the player's side who stand in it,
/// even ghosts, which are fallen units.
class HealController : public CachedTransformObject {
public:
    inline static Ref<HealController> healController;

    int healEffectUpgradeAddition = 4;    // health points that each bought upgrade of the skill adds to a heal
    int frameToHeal = 5;                  // the frame of the circle's clip at which the circle heals
    Ref<AnimatedSprite> _healEffectAnim;  // sprite of the healing circle
    /// The object below which the unused flash sprites are kept. A flash is shown on a character when the character is
    /// healed.
    Ref<Object> healAffectedParent;
    /// The object below which the unused glow sprites are kept. A glow is shown on a character while the character
    /// stands in the healing circle.
    Ref<Object> healAffectedLoopParent;

    /// Makes the stage load the healing circle.
    static void AddAsset();
    /// Shows the healing circle at this position while the player aims. The circle does not heal yet.
    static void StartAim(vec3 position);
    /// Hides the circle that `StartAim` has shown. Does nothing while the circle heals.
    static void StopAim();
    /// Shows the healing circle at this position, and heals the characters in it for some seconds.
    static void Heal(vec3 position);
    /// Returns the health that a character gains each time the circle heals.
    int HealEffect() const;
    /// Fires when the healing circle ends, once for each unit in the circle that was a ghost, a fallen unit, when it
    /// entered. The argument is always 1.
    inline static Event<int> onGhostHealed;

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    /// A character that stands in the circle.
    struct HealTarget {
        Ref<PlayerController> target;
        Ref<AnimatedSprite> healAffected;      // the flash when the character is healed; null if no flash was free
        Ref<AnimatedSprite> healAffectedLoop;  // the glow on a character in the circle; null if no glow was free
        bool isGhostOnHeal = false;            // whether the character entered the circle as a ghost, a fallen unit
    };

    void ShowAt(vec3 position);
    Sequence RunHealCircle();
    void HealUnitsInCircle();
    void FadeOut();
    void UpdateHealTarget(PlayerController* unit);
    HealTarget CreateHealTarget(PlayerController* unit) const;
    void RemoveHealTarget(const HealTarget& healTarget);
    static void ReturnEffect(AnimatedSprite* effect, Object* parent);

    /// A character in the healing circle borrows one free sprite from each list. The sprite from `healAffected` flashes
    /// when the character is healed. The sprite from `healAffectedLoop` glows as long as the character stands in the
    /// circle.
    std::vector<Ref<AnimatedSprite>> healAffected, healAffectedLoop;
    std::vector<HealTarget> healTargets;
    Flag isActivated;
    DESCRIBE(HealController, (CachedTransformObject), healEffectUpgradeAddition, frameToHeal, _healEffectAnim,
             healAffectedParent, healAffectedLoopParent)
};
