#pragma once

#include <vector>

#include "core/Singleton.h"
#include "records/SkillPath.h"

class BaseSpellBook;

/// Knows for every skill what it is called, whose it is, from which level, and which book it is in.
class SpellBooksLibrary : public Singleton<SpellBooksLibrary> {
public:
    std::vector<SpellBookInfo> spellBookInfos;

    // ---- what the books say about a skill
    const SpellBookInfo* GetSpellBookInfo(UnitSkill skill) const;
    /// What a class learns at a level; its second version learns the same.
    std::vector<const SpellBookInfo*> GetSpellBooks(PlayerClassType classType, int level) const;

    // ---- templates of books; none for a skill that has no book
    BaseSpellBook* GetSpellBook(UnitSkill skill) const;
    /// One for each skill, in their order.
    std::vector<BaseSpellBook*> GetSpellBooks(const std::vector<UnitSkill>& skills) const;

private:
    static BaseSpellBook* GetSpellBookFromResource(const SpellBookInfo& info);
    DESCRIBE(SpellBooksLibrary, (CachedTransformObject), spellBookInfos)
};
