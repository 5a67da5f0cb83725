#include "spells/WorldStaff.h"

#include "core/MainController.h"
#include "spells/BaseSpellBook.h"
#include "spells/SpellBooksLibrary.h"

DESCRIBED_BEHAVIOUR(WorldStaff);

WorldStaff* MainController::WorldStaff() {
    return mainController && mainController->_worldStaff ? mainController->_worldStaff->Get<::WorldStaff>() : nullptr;
}

void WorldStaff::CastSpell(UnitSkill unitSkill, Object* target) { Start(CastSpell_c(unitSkill, target)); }

/// Casts the skill once at the target, for example for a trap. The staff has the skill's spell book only during the
/// cast.
Sequence WorldStaff::CastSpell_c(UnitSkill unitSkill, Ref<Object> target) {
    SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    BaseSpellBook* prefab = library ? library->GetSpellBook(unitSkill) : nullptr;
    if (!prefab) co_return;

    const Ref<BaseSpellBook> book = AddSpell(prefab);
    CastSpellInfo info;
    book->GenerateCastSpellInfo(info);  // copies the settings of the book, such as the effect and its radius
    info.isWorldStaff = true;           // allows targets on both sides
    info.caster = caster;               // the staff itself, because no character casts this spell
    info.target = target;
    co_await CastSpell(book, info);
    RemoveSpellBook(book);
}
