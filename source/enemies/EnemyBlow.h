#pragma once

#include <string>

#include "battlefield/OneLife.h"
#include "records/AilmentDetail.h"

class BaseActiveSkill;
class PlayerController;

/// The result of an enemy's attack, shot or skill. It is decided when the attack starts. Abilities can change it then,
/// and again when the attack reaches its target.
struct EnemyBlow {
    LifeRef<PlayerController> target;
    Ref<BaseActiveSkill> skill;  // the skill that is used instead of a plain attack, or null
    int rolledDamage = 0;        // the random damage before all modifiers
    int damage = 0;              // the damage that is dealt
    bool isRanged = false, isAccurate = true, isCritical = false;
    std::string clip, sound, idleClip;
    AilmentDetail ailment;
};
