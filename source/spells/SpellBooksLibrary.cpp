#include "spells/SpellBooksLibrary.h"

#include "engine/data/Resources.h"
#include "engine/scene/Templates.h"
#include "spells/BaseSpellBook.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(SpellBooksLibrary);

const SpellBookInfo* SpellBooksLibrary::GetSpellBookInfo(UnitSkill skill) const {
    for (const SpellBookInfo& info : spellBookInfos)
        if (info.unitSkill == skill) return &info;
    return nullptr;
}

std::vector<const SpellBookInfo*> SpellBooksLibrary::GetSpellBooks(PlayerClassType classType, int level) const {
    std::vector<const SpellBookInfo*> newSkills;
    for (const SpellBookInfo& info : spellBookInfos)
        if (info.classType == PlayerController::ClassTypeFix(classType) && info.toLevel == level)
            newSkills.push_back(&info);
    return newSkills;
}

BaseSpellBook* SpellBooksLibrary::GetSpellBook(UnitSkill skill) const {
    const SpellBookInfo* info = GetSpellBookInfo(skill);
    return info ? GetSpellBookFromResource(*info) : nullptr;
}

std::vector<BaseSpellBook*> SpellBooksLibrary::GetSpellBooks(const std::vector<UnitSkill>& skills) const {
    std::vector<BaseSpellBook*> books;
    for (UnitSkill skill : skills) books.push_back(GetSpellBook(skill));
    return books;
}

/// Loads the template of the skill's spell book. It is in the folder of the skill's class, or in that of the enemies or
/// of the NPCs.
BaseSpellBook* SpellBooksLibrary::GetSpellBookFromResource(const SpellBookInfo& info) {
    // Two classes such as Knight and Knight2 share one folder, "Knight".
    const std::string classFolder = PlayerController::ClassNameFix(info.classType);
    for (const std::string& folder : {classFolder, std::string("Enemy Spells"), std::string("NPC")}) {
        const std::string path = "Skills/SpellBooks/" + folder + "/" + info.spellbookName;
        if (!Resources::Has(path + ".xml")) continue;
        auto* book = Templates::Load(path)->Get<BaseSpellBook>();
        if (!book) continue;
        book->UnitSkill(info.unitSkill);  // tells the book to which skill it belongs
        return book;
    }
    return nullptr;
}
