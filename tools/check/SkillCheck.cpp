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

using ContentCheck::Complain;

namespace {
/// Checks that each skill has a book, in the folder of its class or in one of the shared folders.
void LookAtLibrary(const SpellBooksLibrary& library, const Complain& complain) {
    Checks::NoneTwice(library.spellBookInfos, &SpellBookInfo::unitSkill, "books", complain);
    Checks::NoneTwice(library.spellBookInfos, &SpellBookInfo::spellbookName, "skills in", complain);
    for (const SpellBookInfo& info : library.spellBookInfos) {
        const std::string name = ToText(info.unitSkill);
        if (info.spellName.empty() || info.spellDescription.empty())
            complain.About(info, "{} has no spellName, or no spellDescription", name);
        if (const BaseSpellBook* book = library.GetSpellBook(info.unitSkill)) {
            const bool hasGround = ClassTable::MemberAsText(*book, "areaSpellPrefab").value_or("-") != "";
            if (!book->spellEffectPrefab || !hasGround || !book->spellRespondLayer.bits)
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

void LookAtBook(const BaseSpellBook& book, const Complain& complain) {
    if (book.hitProbability <= 0 || book.hitProbability > 100)
        complain.About(book.hitProbability, "hitProbability is a percentage, above 0 and up to 100");
    std::set<const BaseSpellBook*> cast = {&book};
    for (const BaseSpellBook* next = book.chainSpellBook; next; next = next->chainSpellBook)
        if (!cast.insert(next).second) {
            complain.About(book.chainSpellBook, "it never ends: \"{}\" is cast again and again", next->object->name);
            break;
        }
    const auto isCondition = [](const Behaviour* it) { return dynamic_cast<const BaseCastSpellCond*>(it) != nullptr; };
    if (std::ranges::count_if(book.object->Behaviours(), isCondition) > 1)
        complain("it has several conditions, but only the first one counts");
}

/// Checks that an effect lists all of its fragments. Fragments that are not listed do nothing.
void LookAtEffect(const BaseSpellEffect& effect, const Complain& complain) {
    for (const MagicFragment* fragment : effect.object->AllBelow<MagicFragment>(Inactive::Include))
        // A SpellLifeSpan need not be listed. It only sets a duration, and another fragment may last longer.
        if (!dynamic_cast<const SpellLifeSpan*>(fragment) &&
            std::ranges::none_of(effect.magicFragments, [&](const auto& named) { return named == fragment; }))
            complain("\"{}\" does nothing: it is not among the magicFragments", fragment->object->name);
}

void LookAtArea(const AreaSpell& spell, const Complain& complain) {
    if (ClassTable::MemberAsText(spell, "pulseCount") == "0") complain("it has no effect: set its pulseCount");
}

void LookAtBuff(const StatInfo& buff, const Complain& complain) {
    constexpr float MOST = 5;  // as a factor or a share
    if (buff.increStatValue == 0 && buff.affectedStat != BuffType::IsAttackAble &&
        complain.IsSetInFile(TypeOf<StatInfo>(), &buff))
        complain.About(buff, "{} does not change: set its increStatValue", buff.affectedStat);
    if (BuffStat::Find(buff.affectedStat, BuffStat::CharacterKind::Unit) && std::abs(buff.increStatValue) > MOST)
        complain.About(buff, "{} cannot change by {}: write 0.1 for 10 percent", buff.affectedStat,
                       buff.increStatValue);
}
}  // namespace

void Checks::AddSkills() {
    ContentCheck::Add<SpellBooksLibrary>(&LookAtLibrary);
    ContentCheck::Add<BaseSpellBook>(&LookAtBook);
    ContentCheck::Add<BaseSpellEffect>(&LookAtEffect);
    ContentCheck::Add<AreaSpell>(&LookAtArea);
    ContentCheck::AddValue<StatInfo>(&LookAtBuff);
}
