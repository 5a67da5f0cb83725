#include "spells/WorldStaff.h"

#include "core/MainController.h"
#include "spells/BaseSpellBook.h"
#include "spells/SpellBooksLibrary.h"

DESCRIBED_BEHAVIOUR(WorldStaff);

WorldStaff* MainController::WorldStaff() {
    return mainController && mainController->_worldStaff ? mainController->_worldStaff->Get<::WorldStaff>() : nullptr;
}

void WorldStaff::CastSpell(UnitSkill unitSkill, Object* target) { Start(CastSpell_c(unitSkill, target)); }

/// Casts the skill once at the target, without a character that casts it. Traps use this, for example.
Sequence WorldStaff::CastSpell_c(UnitSkill unitSkill, Ref<Object> target) {
    SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    BaseSpellBook* bookTemplate = library ? library->GetSpellBook(unitSkill) : nullptr;
    if (!bookTemplate) co_return;

    const Ref<BaseSpellBook> temporaryBook = AddSpell(bookTemplate);
    CastSpellInfo info;
    temporaryBook->GenerateCastSpellInfo(info);  // copies the settings of the book
    info.isWorldStaff = true;                    // allows any target
    info.caster = caster;
    info.target = target;
    co_await CastSpell(temporaryBook, info);
    RemoveSpellBook(temporaryBook);
}
