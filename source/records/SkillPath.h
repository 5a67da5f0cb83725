#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "records/PlayerClassType.h"
#include "records/UnitSkill.h"

// What a unit learns, and where it stands written.

/// The skills that one choice at a level brings.
struct SkillUnlockedInfo {
    std::vector<UnitSkill> skills;
    DESCRIBE(SkillUnlockedInfo, (), skills)
};

/// The choices of one level. A unit takes the first.
struct LvlUpSkillsInfo {
    std::vector<SkillUnlockedInfo> skillsInfos;
    DESCRIBE(LvlUpSkillsInfo, (), skillsInfos)
};

/// A skill as the library of spell books lists it.
struct SpellBookInfo {
    std::string spellName, spellDescription;
    UnitSkill unitSkill = UnitSkill::None;
    std::string spellbookName;  // of the template
    PlayerClassType classType = PlayerClassType::Summoner;
    int toLevel = 0;
    DESCRIBE(SpellBookInfo, (), spellName, spellDescription, unitSkill, spellbookName, classType, toLevel)
};
