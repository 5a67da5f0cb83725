#include "records/SkillPath.h"

#include "records/PlayerClassType.h"
#include "records/UnitSkill.h"

LvlUpSkillsInfo LvlUpSkillsInfo::Init(int, UnitSkill skillA, UnitSkill skillB) {
    return {{SkillUnlockedInfo{{skillA}}, SkillUnlockedInfo{{skillB}}}};
}
