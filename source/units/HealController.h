#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "records/Skill.h"

class AnimatedSprite;
class PlayerController;

/// The summoner's Regen: a circle on the ground that heals whoever of our side stands in it, ghosts too.
class HealController : public CachedTransformObject {
public:
    inline static Ref<HealController> healController;

    int healEffectUpgradeAddition = 4;  // for each level that was bought
    int frameToHeal = 5;                // of each round of the loop
    Ref<AnimatedSprite> _healEffectAnim;
    Ref<Object> healAffectedParent, healAffectedLoopParent;  // the marks for those who are healed

    /// Before the stage loads: has the circle made ready.
    static void AddAsset();
    static void StartAim(vec3 position);
    static void StopAim();
    static void Heal(vec3 position);
    /// Health for each time that it heals.
    int HealEffect() const;
    /// Once for each ghost that it has healed, with 1.
    inline static Event<int> onRegen;

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    struct HealTarget {
        Ref<PlayerController> target;
        Ref<AnimatedSprite> healAffected, healAffectedLoop;  // none if all are taken
        bool isGhostOnHeal = false;
    };

    void ShowAt(vec3 position);
    Sequence HealCircle();
    void HealTargets();
    void FadeOut();
    void CheckTarget(PlayerController* unit);
    HealTarget TakeUp(PlayerController* unit) const;
    void Drop(const HealTarget& healed);
    static void ReturnMark(AnimatedSprite* mark, Object* parent);

    std::vector<Ref<AnimatedSprite>> healAffected, healAffectedLoop;
    std::vector<HealTarget> healTargets;
    Flag isActivated;
    DESCRIBE(HealController, (CachedTransformObject), healEffectUpgradeAddition, frameToHeal, _healEffectAnim,
             healAffectedParent, healAffectedLoopParent)
};
