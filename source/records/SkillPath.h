#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Describe.h"
#include "records/ClassAndSkill.h"

// The skills that units learn, and the entries of the spell book library.

/// One of the choices that a unit has at a new level: a group of skills that it learns together.
struct SkillUnlockedInfo {
    std::vector<UnitSkill> skills;
    DESCRIBE(SkillUnlockedInfo, (), skills)
};

/// The choices that a unit has when it reaches a level. Units always take the first one.
struct LvlUpSkillsInfo {
    std::vector<SkillUnlockedInfo> skillsInfos;
    /// Returns two choices with one skill each. Ignores `level`.
    static LvlUpSkillsInfo Init(int level, UnitSkill skillA, UnitSkill skillB);
    DESCRIBE(LvlUpSkillsInfo, (), skillsInfos)
};

/// Describes a skill: its texts, who learns it, and its spell book. A spell book is the object that casts one skill of
/// a character.
struct SpellBookInfo {
    std::string spellName, spellDescription;
    UnitSkill unitSkill{};
    std::string spellbookName;  // template of the spell book, the object that casts the skill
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
