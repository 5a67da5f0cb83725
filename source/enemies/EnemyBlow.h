#pragma once

#include <string>

#include "battlefield/LifeRef.h"
#include "records/AilmentDetail.h"

class BaseActiveSkill;
class PlayerController;

/// One attack of an enemy: a plain attack, a shot or a skill. The damage is calculated before the animation of the
/// attack starts. Abilities can still change the attack when it reaches its target.
struct EnemyBlow {
    LifeRef<PlayerController> target;
    Ref<BaseActiveSkill> skill;  // the skill that is used instead of a plain attack, or null
    int rolledDamage = 0;        // the random damage before all modifiers
    int damage = 0;              // the damage that the target takes
    bool isRanged = false, isAccurate = true, isCritical = false;
    std::string clip, sound, idleClip;
    AilmentDetail ailment;
};
