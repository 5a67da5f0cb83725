#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Describe.h"
#include "records/ClassAndSkill.h"

// The skills that units learn, and the entries of the spell book library.

/// One of the choices at a level: the skills that a unit learns if it takes this choice.
struct SkillUnlockedInfo {
    std::vector<UnitSkill> skills;
    DESCRIBE(SkillUnlockedInfo, (), skills)
};

/// The choices at one level. Units always take the first.
struct LvlUpSkillsInfo {
    std::vector<SkillUnlockedInfo> skillsInfos;
    /// Returns two choices of one skill each. The level is ignored.
    static LvlUpSkillsInfo Init(int level, UnitSkill skillA, UnitSkill skillB);
    DESCRIBE(LvlUpSkillsInfo, (), skillsInfos)
};

/// An entry of the spell book library.
struct SpellBookInfo {
    std::string spellName, spellDescription;
    UnitSkill unitSkill{};
    std::string spellbookName;  // name of the template
    PlayerClassType classType{};
    int toLevel = 0;

    // ---- conversion to text, for editing a list outside the game
    static constexpr const char* DELIMITER = " \n ";
    static constexpr const char* NEXT_SPELLBOOK_DELIMITER = " \n\n ";
    std::string Serialize() const;
    void Deserialize(std::string_view text);
    static std::string Serialize(const std::vector<SpellBookInfo>& spellBooks);
    static std::vector<SpellBookInfo> BatchDeserialize(std::string_view text);

    DESCRIBE(SpellBookInfo, (), spellName, spellDescription, unitSkill, spellbookName, classType, toLevel)
};
