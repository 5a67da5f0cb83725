// Finds mistakes in skills that cause no error message in the game, such as books without an effect, casts that never
// end and unused fragments.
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
/// Checks that each skill has a book, in the folder of its class or in one of the shared folders.
void CheckSpellBookLibrary(const SpellBooksLibrary& library, const FaultReporter& complain) {
    Checks::ReportDuplicates(library.spellBookInfos, &SpellBookInfo::unitSkill, "books", complain);
    Checks::ReportDuplicates(library.spellBookInfos, &SpellBookInfo::spellbookName, "skills in", complain);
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
                    "{} does nothing: its book needs a spellEffectPrefab, a spellRespondLayer, and if it is cast on a "
                    "place an areaSpellPrefab",
                    name);
            continue;
        }
        const std::string folder = PlayerController::ClassNameFix(info.classType), file = info.spellbookName + ".xml";
        complain.About(info.spellbookName, "there is no Skills/SpellBooks/{}/{}, nor one in Enemy Spells or NPC",
                       folder, file);
    }
}

/// Checks a spell book's probability and conditions, and that the books which it casts afterwards come to an end.
void CheckSpellBook(const BaseSpellBook& book, const FaultReporter& complain) {
    if (book.hitProbability <= 0 || book.hitProbability > 100)
        complain.About(book.hitProbability, "hitProbability is a percentage, above 0 and up to 100");
    std::set<const BaseSpellBook*> castBooks = {&book};
    for (const BaseSpellBook* chainedBook = book.chainSpellBook; chainedBook; chainedBook = chainedBook->chainSpellBook)
        if (!castBooks.insert(chainedBook).second) {
            complain.About(book.chainSpellBook, "it never ends: \"{}\" is cast again and again",
                           chainedBook->object->name);
            break;
        }
    const auto isCondition = [](const Behaviour* behaviour) {
        return dynamic_cast<const BaseCastSpellCond*>(behaviour) != nullptr;
    };
    if (std::ranges::count_if(book.object->Behaviours(), isCondition) > 1)
        complain("it has several conditions, but only the first one counts");
}

/// Checks that an effect lists all of its fragments. Fragments that are not listed do nothing.
void CheckSpellEffect(const BaseSpellEffect& effect, const FaultReporter& complain) {
    for (const MagicFragment* fragment : effect.object->AllBelow<MagicFragment>(Inactive::Include))
        // A SpellLifeSpan need not be listed. It only sets a duration, and another fragment may last longer.
        if (!dynamic_cast<const SpellLifeSpan*>(fragment) &&
            std::ranges::none_of(effect.magicFragments,
                                 [&](const auto& listedFragment) { return listedFragment == fragment; }))
            complain("\"{}\" does nothing: it is not among the magicFragments", fragment->object->name);
}

void CheckAreaSpell(const AreaSpell& spell, const FaultReporter& complain) {
    if (ClassTable::MemberAsText(spell, "pulseCount") == "0") complain("it has no effect: set its pulseCount");
}

/// Checks by how much a buff changes a value.
void CheckBuff(const StatInfo& buff, const FaultReporter& complain) {
    constexpr float MAX_CHANGE = 5;  // 500 percent
    if (buff.increStatValue == 0 && buff.affectedStat != BuffType::IsAttackAble &&
        complain.IsSetInFile(TypeOf<StatInfo>(), &buff))
        complain.About(buff, "{} does not change: set its increStatValue", buff.affectedStat);
    if (BuffStat::Find(buff.affectedStat, BuffStat::CharacterKind::Unit) && std::abs(buff.increStatValue) > MAX_CHANGE)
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
