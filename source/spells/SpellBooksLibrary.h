#pragma once

#include <vector>

#include "core/Singleton.h"
#include "records/SkillPath.h"

class BaseSpellBook;

/// The list of all skills, with the name, class, level and spell book of each.
class SpellBooksLibrary : public Singleton<SpellBooksLibrary> {
public:
    std::vector<SpellBookInfo> spellBookInfos;

    // ---- data of a skill
    const SpellBookInfo* GetSpellBookInfo(UnitSkill skill) const;
    /// Returns the skills that units of this class learn at this level.
    std::vector<const SpellBookInfo*> GetSpellBooks(PlayerClassType classType, int level) const;

    // ---- spell book templates
    /// Returns the template of the skill's spell book, or null if the skill has none.
    BaseSpellBook* GetSpellBook(UnitSkill skill) const;
    /// Returns one template for each skill, in the same order. The entry is null if the skill has no book.
    std::vector<BaseSpellBook*> GetSpellBooks(const std::vector<UnitSkill>& skills) const;

private:
    static BaseSpellBook* GetSpellBookFromResource(const SpellBookInfo& info);
    DESCRIBE(SpellBooksLibrary, (CachedTransformObject), spellBookInfos)
};
