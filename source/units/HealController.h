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

    int healEffectUpgradeAddition = 4;    // additional health for each level of the skill that the player has bought
    int frameToHeal = 5;                  // the frame of the circle's clip at which the circle heals
    Ref<AnimatedSprite> _healEffectAnim;  // the circle
    /// Parent of the sprites that flash on a character when the circle heals it. While a sprite is in use, the
    /// character is its parent instead.
    Ref<Object> healAffectedParent;
    /// Parent of the sprites that glow on a character while it stands in the circle. While a sprite is in use, the
    /// character is its parent instead.
    Ref<Object> healAffectedLoopParent;

    /// Registers the template of the circle, so that the circle is loaded with the stage.
    static void AddAsset();
    /// Shows where the circle would appear, while the player aims.
    static void StartAim(vec3 position);
    /// Hides the circle that `StartAim` has shown. Does nothing while the circle heals.
    static void StopAim();
    /// Starts the circle at this position.
    static void Heal(vec3 position);
    /// Returns the health that a character gains each time the circle heals.
    int HealEffect() const;
    /// Fires when the circle ends, once for each character that has entered it as a ghost and is still in it. The
    /// argument is always 1.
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

    /// All sprites that flash on a character when it is healed, and all that glow on a character in the circle. Sprites
    /// in use are included.
    std::vector<Ref<AnimatedSprite>> healAffected, healAffectedLoop;
    std::vector<HealTarget> healTargets;
    Flag isActivated;
    DESCRIBE(HealController, (CachedTransformObject), healEffectUpgradeAddition, frameToHeal, _healEffectAnim,
             healAffectedParent, healAffectedLoopParent)
};
