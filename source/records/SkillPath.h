#pragma once

#include <string>
#include <string_view>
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

    // ---- as text, to work on a list outside the game
    static constexpr const char* DELIMITER = " \n ";
    static constexpr const char* NEXT_SPELLBOOK_DELIMITER = " \n\n ";
    std::string Serialize() const;
    void Deserialize(std::string_view text);
    static std::string Serialize(const std::vector<SpellBookInfo>& infos);
    static std::vector<SpellBookInfo> BatchDeserialize(std::string_view text);

    DESCRIBE(SpellBookInfo, (), spellName, spellDescription, unitSkill, spellbookName, classType, toLevel)
};
