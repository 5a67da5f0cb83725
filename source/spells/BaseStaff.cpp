#include "spells/BaseStaff.h"

#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "spells/BaseCastSpellCond.h"
#include "spells/BaseSpellBook.h"

DESCRIBED_BEHAVIOUR(BaseStaff);

namespace {
bool IsBound(const BaseSpellBook& spellBook) {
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

std::vector<BaseSpellBook*> BaseStaff::GetReadiedSpellBooks(CastSpellInfo& castSpellInfo, bool byPassTargetCheck) {
    std::vector<BaseSpellBook*> readied;
    for (const Ref<BaseSpellBook>& book : SpellBooks()) {
        if (!book || !book->object->IsBelow(object)) {
            refreshSpellList = true;
            continue;
        }
        if (book->spellType == SpellType::Aura) continue;
        BaseCastSpellCond* condition = book->CastSpellCond();
        if (condition && !condition->ShouldCastSpell(castSpellInfo)) continue;
        AddCDSpellToSpellBooks(readied, book, castSpellInfo, byPassTargetCheck);
    }
    return readied;
}

void BaseStaff::AddCDSpellToSpellBooks(std::vector<BaseSpellBook*>& readied, BaseSpellBook* spellBook,
                                       const CastSpellInfo& info, bool byPassTargetCheck) const {
    if (spellBook->isCoolDowning) return;
    const bool isHelp = spellBook->spellRespondLayer.Has(object->layer);
    if (isHelp || (info.target ? Reaches(*spellBook, info) : byPassTargetCheck)) readied.push_back(spellBook);
}

bool BaseStaff::Reaches(const BaseSpellBook& spellBook, const CastSpellInfo& info) const {
    const bool onTheGround = spellBook.spellType == SpellType::Trap || spellBook.spellType == SpellType::Area;
    const vec3 aim =
        onTheGround && IsSet(info.spellTargetLocation) ? info.spellTargetLocation : info.target->Position();
    const vec3 way = aim - object->Position();
    return dot(way, way) <= spellBook.sqrCastingRange();
}

Sequence BaseStaff::CastSpell(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo) {
    co_await Start(Cast(spellBook, castSpellInfo));
}

Sequence BaseStaff::CastSpell(std::string spellName, CastSpellInfo castSpellInfo) {
    const Ref<BaseSpellBook> book = GetSpell(spellName);
    co_await Start(Cast(book, castSpellInfo));
}

Sequence BaseStaff::Cast(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo) {
    if (castSpellInfo.target) castSpellInfo.targetPositionAtStart = castSpellInfo.target->Position();
    if (spellBook && !IsBound(*spellBook) && staffDelay > 0) co_await Seconds(staffDelay);
    if (!spellBook) co_return;
    const Hold casting(this, &BaseStaff::isCastingSpell);
    const SpellErrorHandler onError = DisplayError;
    co_await spellBook->Activate(castSpellInfo, onError);
}
