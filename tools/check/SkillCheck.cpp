// Finds mistakes in skills that cause no error message in the game, such as spell books without an effect, casts that
// never end, and parts of effects (fragments) that are not used.
#include <algorithm>
#include <cmath>
#include <set>

#include "check/Checks.h"
#include "engine/data/ClassTable.h"
#include "engine/data/Log.h"
#include "records/BuffStats.h"
#include "records/UnitSkill.h"
#include "spells/AreaSpell.h"
#include "spells/BaseCastSpellCond.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseSpellEffect.h"
#include "spells/CureFragments.h"
#include "spells/MagicFragment.h"
#include "spells/SpellBooksLibrary.h"
#include "units/PlayerController.h"

using ContentCheck::FaultReporter;

namespace {
/// Checks that each skill has a name, a description, and a spell book that can do something. The book is in the folder
/// of the skill's class or in one of the shared folders.
void CheckSpellBookLibrary(const SpellBooksLibrary& library, const FaultReporter& complain) {
    Checks::ReportDuplicates(library.spellBookInfos, &SpellBookInfo::unitSkill, "skills", complain);
    Checks::ReportDuplicates(library.spellBookInfos, &SpellBookInfo::spellbookName, "spellbookNames", complain);
    for (const SpellBookInfo& info : library.spellBookInfos) {
        const std::string name = ToText(info.unitSkill);
        if (info.spellName.empty() || info.spellDescription.empty())
            complain.About(info, "{} has no spellName, or no spellDescription", name);

        if (const BaseSpellBook* book = library.GetSpellBook(info.unitSkill)) {
            // Only books for spells that cover an area have this member, and then it must not be empty.
            const bool hasAreaIfNeeded = ClassTable::MemberAsText(*book, "areaSpellPrefab").value_or("-") != "";
            if (!book->spellEffectPrefab || !hasAreaIfNeeded || !book->spellRespondLayer.bits)
                complain.About(
                    info.spellbookName,
                    "{} does nothing: its book needs a spellEffectPrefab, a spellRespondLayer and, if the spell covers "
                    "an area, an areaSpellPrefab",
                    name);
            continue;
        }
        const std::string folder = PlayerController::ClassNameFix(info.classType), file = info.spellbookName + ".xml";
        complain.About(info.spellbookName,
                       "there is no spell book Skills/SpellBooks/{}/{}, and none with this name in the folders "
                       "\"Enemy Spells\" and \"NPC\" beside it",
                       folder, file);
    }
}

/// Checks a spell book's hit probability and conditions. Also checks that the chain of books which are cast after this
/// one comes to an end.
void CheckSpellBook(const BaseSpellBook& book, const FaultReporter& complain) {
    if (book.hitProbability <= 0 || book.hitProbability > 100)
        complain.About(book.hitProbability, "hitProbability is a percentage, above 0 and up to 100");

    std::set<const BaseSpellBook*> castBooks = {&book};
    for (const BaseSpellBook* chainedBook = book.chainSpellBook; chainedBook; chainedBook = chainedBook->chainSpellBook)
        if (!castBooks.insert(chainedBook).second) {
            complain.About(book.chainSpellBook, "the cast never ends: \"{}\" follows again and again",
                           chainedBook->object->name);
            break;
        }

    const auto isCondition = [](const Behaviour* behaviour) {
        return dynamic_cast<const BaseCastSpellCond*>(behaviour) != nullptr;
    };
    if (std::ranges::count_if(book.object->Behaviours(), isCondition) > 1)
        complain("the book has several conditions that decide when it is cast, but only the first one counts");
}

/// Checks that an effect lists all of its fragments, the parts that do something to a target. Fragments that are not
/// listed do nothing.
void CheckSpellEffect(const BaseSpellEffect& effect, const FaultReporter& complain) {
    for (const MagicFragment* fragment : effect.object->AllBelow<MagicFragment>(Inactive::Include))
        // A SpellLifeSpan need not be listed. It only keeps the effect alive, and another fragment may do so, too.
        if (!dynamic_cast<const SpellLifeSpan*>(fragment) &&
            std::ranges::none_of(effect.magicFragments,
                                 [&](const auto& listedFragment) { return listedFragment == fragment; }))
            complain("\"{}\" does nothing: it is not among the magicFragments", fragment->object->name);
}

void CheckAreaSpell(const AreaSpell& spell, const FaultReporter& complain) {
    if (ClassTable::MemberAsText(spell, "pulseCount") == "0") complain("the spell has no effect: set its pulseCount");
}

/// Checks by how much a buff changes a stat of a character.
void CheckBuff(const StatInfo& buff, const FaultReporter& complain) {
    const bool canBeZero = buff.affectedStat == BuffType::IsAttackAble;  // 0 protects the character from attacks
    if (buff.increStatValue == 0 && !canBeZero && complain.IsSetInFile(TypeOf<StatInfo>(), &buff))
        complain.About(buff, "{} does not change: set its increStatValue", buff.affectedStat);

    constexpr float MAX_CHANGE = 5;  // 500 percent
    // The values of the buffs that `Find` knows are shares: 0.1 stands for 10 percent.
    const bool isShare = BuffStat::Find(buff.affectedStat, BuffStat::CharacterKind::Unit) != nullptr;
    if (isShare && std::abs(buff.increStatValue) > MAX_CHANGE)
        complain.About(buff, "{} cannot change by {}: write 0.1 for 10 percent", buff.affectedStat,
                       buff.increStatValue);
}
}  // namespace

void Checks::AddSkillChecks() {
    ContentCheck::Add<SpellBooksLibrary>(&CheckSpellBookLibrary);
    ContentCheck::Add<BaseSpellBook>(&CheckSpellBook);
    ContentCheck::Add<BaseSpellEffect>(&CheckSpellEffect);
    ContentCheck::Add<AreaSpell>(&CheckAreaSpell);
    ContentCheck::AddValue<StatInfo>(&CheckBuff);
}
