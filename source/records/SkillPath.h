#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "records/ClassAndSkill.h"

// What a unit learns, and where it stands written.

/// The skills that one choice at a level brings.
struct SkillUnlockedInfo {
    std::vector<UnitSkill> skills;
    DESCRIBE(SkillUnlockedInfo, (), skills)
};

/// The choices of one level. A unit takes the first.
struct LvlUpSkillsInfo {
    std::vector<SkillUnlockedInfo> skillsInfos;
    /// Two choices of one skill each, whatever the level.
    static LvlUpSkillsInfo Init(int level, UnitSkill skillA, UnitSkill skillB);
    DESCRIBE(LvlUpSkillsInfo, (), skillsInfos)
};

/// A skill as the library of spell books lists it.
struct SpellBookInfo {
    std::string spellName, spellDescription;
    UnitSkill unitSkill{};
    std::string spellbookName;  // of the template
    PlayerClassType classType{};
    int toLevel = 0;

    DESCRIBE(SpellBookInfo, (), spellName, spellDescription, unitSkill, spellbookName, classType, toLevel)
};
