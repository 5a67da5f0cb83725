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
    /// Returns what a class learns at a level. Second versions of a class, such as Knight2, learn the same.
    std::vector<const SpellBookInfo*> GetSpellBooks(PlayerClassType classType, int level) const;

    // ---- spell book templates; null for skills without a book
    BaseSpellBook* GetSpellBook(UnitSkill skill) const;
    /// Returns one entry for each skill, in the same order.
    std::vector<BaseSpellBook*> GetSpellBooks(const std::vector<UnitSkill>& skills) const;

private:
    static BaseSpellBook* GetSpellBookFromResource(const SpellBookInfo& info);
    DESCRIBE(SpellBooksLibrary, (CachedTransformObject), spellBookInfos)
};
