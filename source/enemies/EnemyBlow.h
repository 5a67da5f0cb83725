#pragma once

#include <string>

#include "battlefield/OneLife.h"
#include "records/AilmentDetail.h"

class BaseActiveSkill;
class PlayerController;

/// What a swing of an enemy's weapon, a shot or a skill does. Ready when it begins; abilities may make something else
/// of it then, and once more when it arrives.
struct EnemyBlow {
    OneLife<PlayerController> target;
    Ref<BaseActiveSkill> skill;  // in place of a plain blow
    int strength = 0;            // as it was rolled
    int amount = 0;              // that arrives
    bool isRanged = false, isAccurate = true, isCritical = false;
    std::string clip, sound, idleClip;
    AilmentDetail ailment;
};
