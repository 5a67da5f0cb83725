#include "spells/BaseStaff.h"

#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "spells/BaseCastSpellCond.h"
#include "spells/BaseSpellBook.h"

DESCRIBED_BEHAVIOUR(BaseStaff);

namespace {
/// Whether the book is cast automatically when its owner attacks or is hit.
bool IsReaction(const BaseSpellBook& spellBook) {
    return spellBook.spellType == SpellType::AttackBind || spellBook.spellType == SpellType::SelfBind;
}
}  // namespace

Object* BaseStaff::GetCaster() {
    if (!caster) caster = object->Parent();
    return caster;
}

void BaseStaff::AutoConfigStaffLayer() {
    if (const Object* parent = object->Parent()) object->layer = parent->layer;
}

// ---- spell books

const std::vector<Ref<BaseSpellBook>>& BaseStaff::SpellBooks() {
    if (refreshSpellList) RefreshSpellBooks();
    return _spellBooks;
}

void BaseStaff::RefreshSpellBooks() {
    refreshSpellList = false;
    _spellBooks.clear();
    for (BaseSpellBook* book : object->AllBelow<BaseSpellBook>(Inactive::Include)) _spellBooks.push_back(book);
}

BaseSpellBook* BaseStaff::GetSpell(std::string_view name) {
    for (const Ref<BaseSpellBook>& book : SpellBooks())
        if (book && book->object->name == name) return book;
    return nullptr;
}

/// Adds a copy of the template to the staff. If the spell is an aura, it is cast at once.
BaseSpellBook* BaseStaff::AddSpell(BaseSpellBook* spellBookPrefab) {
    BaseSpellBook* book = Pool::Take(spellBookPrefab->object)->Get<BaseSpellBook>();
    book->UnitSkill(spellBookPrefab->UnitSkill());
    book->object->Parent(object, Transform::KeepLocal);
    book->object->LocalPosition(vec3(0));
    refreshSpellList = true;
    if (book->spellType == SpellType::Aura) {
        CastSpellInfo info;
        info.caster = info.target = GetCaster();
        book->Start(book->Activate(info, DisplayError));
    }
    return book;
}

void BaseStaff::AddSpells(const std::vector<BaseSpellBook*>& spellBookPrefabs) {
    for (BaseSpellBook* prefab : spellBookPrefabs)
        if (prefab) AddSpell(prefab);
}

void BaseStaff::RemoveSpellBook(BaseSpellBook* spellBook) {
    Pool::Return(spellBook->object);
    refreshSpellList = true;
}

// ---- casting

/// Returns the books that can be cast now. Can change the target in `castSpellInfo`: the condition of a healing spell,
/// for example, chooses the weakest unit.
std::vector<BaseSpellBook*> BaseStaff::GetReadiedSpellBooks(CastSpellInfo& castSpellInfo, bool isTargetOptional) {
    std::vector<BaseSpellBook*> readyBooks;
    for (const Ref<BaseSpellBook>& book : SpellBooks()) {
        if (!book || !book->object->IsBelow(object)) {  // the book has been removed
            refreshSpellList = true;
            continue;
        }
        if (book->spellType == SpellType::Aura) continue;  // has been cast when it was added
        BaseCastSpellCond* condition = book->CastSpellCond();
        if (condition && !condition->ShouldCastSpell(castSpellInfo)) continue;
        // Adds the book if its cool-down has ended and the target is in range.
        AddCDSpellToSpellBooks(readyBooks, book, castSpellInfo, isTargetOptional);
    }
    return readyBooks;
}

/// Adds the book to `readyBooks` if its cool-down has ended and the target is in range. Spells for the caster's own
/// side need no target.
void BaseStaff::AddCDSpellToSpellBooks(std::vector<BaseSpellBook*>& readyBooks, BaseSpellBook* spellBook,
                                       const CastSpellInfo& info, bool isTargetOptional) const {
    if (spellBook->isCoolDowning) return;
    const bool isForOwnSide = spellBook->spellRespondLayer.Has(object->layer);
    if (isForOwnSide || (info.target ? IsTargetInRange(*spellBook, info) : isTargetOptional))
        readyBooks.push_back(spellBook);
}

bool BaseStaff::IsTargetInRange(const BaseSpellBook& spellBook, const CastSpellInfo& info) const {
    const bool isCastOnGround = spellBook.spellType == SpellType::Trap || spellBook.spellType == SpellType::Area;
    const vec3 aimPosition =
        isCastOnGround && IsSet(info.spellTargetLocation) ? info.spellTargetLocation : info.target->Position();
    const vec3 offset = aimPosition - object->Position();
    return dot(offset, offset) <= spellBook.sqrCastingRange();
}

Sequence BaseStaff::CastSpell(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo) {
    co_await Start(RunCast(spellBook, castSpellInfo));
}

Sequence BaseStaff::CastSpell(std::string spellName, CastSpellInfo castSpellInfo) {
    const Ref<BaseSpellBook> book = GetSpell(spellName);
    co_await Start(RunCast(book, castSpellInfo));
}

/// Casts the book after the delay of the staff. Books that react to an attack are cast without this delay.
Sequence BaseStaff::RunCast(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo) {
    if (castSpellInfo.target) castSpellInfo.targetPositionAtStart = castSpellInfo.target->Position();
    if (spellBook && !IsReaction(*spellBook) && staffDelay > 0) co_await Seconds(staffDelay);
    if (!spellBook) co_return;  // removed during the delay
    const Hold castingFlag(this, &BaseStaff::isCastingSpell);
    // Convert `DisplayError` here, not in the `co_await` line: GCC 12 could destroy the converted value twice there.
    const SpellErrorHandler onError = DisplayError;
    co_await spellBook->Activate(castSpellInfo, onError);
}
