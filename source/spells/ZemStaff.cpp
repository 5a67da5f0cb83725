#include "spells/ZemStaff.h"

#include <algorithm>

#include "battlefield/BattleQueries.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/UnitInterfaces.h"
#include "core/Helper.h"
#include "records/DamageInfo.h"
#include "spells/BaseSpellBook.h"
#include "spells/SpellBooksIdManager.h"
#include "spells/SpellBooksLibrary.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(ZemStaff);

namespace {
constexpr float CAST_DELAY_PER_UNIT_OF_CLASS = 0.5f;
constexpr float EFFECT_SECONDS_AFTER_DEATH = 0.1f;
}  // namespace

// ---- events of the owner

IUnitWithWeapon* ZemStaff::Unit() {
    const Object* owner = object->Parent();
    return owner ? owner->Get<IUnitWithWeapon>() : nullptr;
}

void ZemStaff::OnCreated() { ListenToOwnerEvents(/*shouldListen=*/true); }
void ZemStaff::OnDestroyed() { ListenToOwnerEvents(/*shouldListen=*/false); }

/// Starts or stops listening to the events of the owner.
void ZemStaff::ListenToOwnerEvents(bool shouldListen) {
    IUnitWithWeapon* unit = Unit();
    if (!unit) return;
    Helper::Listen(unit->EnabledEventHandler, shouldListen, this, &ZemStaff::EnabledEventHandler);
    Helper::Listen(unit->DisabledEventHandler, shouldListen, this, &ZemStaff::DisabledEventHandler);
    Helper::Listen(unit->OnDeadEventHandler, shouldListen, this, &ZemStaff::OnDeadEventHandler);
    Helper::Listen(unit->ReceivedDamageEventHandler, shouldListen, this, &ZemStaff::ReceivedDamageEventHandler);
    Helper::Listen(unit->AttackOpponentEventHandler, shouldListen, this, &ZemStaff::AttackOpponentEventHandler);
}

/// Adds the books of the skills that the owner has from the start. A skill is skipped if the staff already has its
/// book, or another book that cannot be combined with it.
void ZemStaff::OnEnabled() {
    ClearSpellEffects();  // the owner may still have some from its last life
    SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    if (!library) return;
    for (UnitSkill skill : initSkills) {
        const bool hasConflictingBook = std::ranges::any_of(SpellBooks(), [&](const Ref<BaseSpellBook>& book) {
            return book && !SpellBooksIdManager::IsStackable(skill, book->UnitSkill());
        });
        if (!hasConflictingBook) AddSpells(library->GetSpellBooks({skill}));
    }
}

/// Removes the books of a player's unit. Enemies keep theirs.
void ZemStaff::OnDisabled() {
    if (!GetCaster()) return Log::Error("The staff \"{}\" has no caster", object->Path());
    if (!GetCaster()->Get<PlayerController>()) return;
    const std::vector<Ref<BaseSpellBook>> books = SpellBooks();
    for (const Ref<BaseSpellBook>& book : books) RemoveSpellBook(book);
}

/// Called when the owner enters the battle. Prepares the staff and its books.
void ZemStaff::EnabledEventHandler(Object* unit) {
    if (const auto* player = unit->Get<PlayerController>()) {
        // Each unit of a class casts a little later than the one before, so that they do not all cast at once.
        staffDelay = CAST_DELAY_PER_UNIT_OF_CLASS * static_cast<float>(GetNumOfSameClassType(player->classType));
    } else {
        // The object of a defeated enemy is reused for a new enemy. Its old spell books must be reset.
        const std::vector<Ref<BaseSpellBook>> books = SpellBooks();  // a copy, in case the list changes meanwhile
        for (const Ref<BaseSpellBook>& book : books)
            if (book) book->Reinitialize();
    }
    OnEnabled();  // adds the missing books
}

/// Called when the owner leaves the battle. OnDisabled removes the books, unless the owner is an enemy.
void ZemStaff::DisabledEventHandler(Object*) { OnDisabled(); }

/// Returns how many of the player's units on the battlefield have this class.
int ZemStaff::GetNumOfSameClassType(PlayerClassType classType) {
    int count = 0;
    for (const PlayerController* follower : PlayerController::enabledFollowers.All())
        count += follower->classType == classType ? 1 : 0;
    return count;
}

/// Called when the owner dies. Cancels all of its casts, and casts the books that react to its death.
void ZemStaff::OnDeadEventHandler(Object* unit) {
    StopAll();  // ends the running casts
    // Also ends the cool-downs, because a book that cools down could not react to the death.
    const std::vector<Ref<BaseSpellBook>> books = SpellBooks();  // a copy, in case the list changes meanwhile
    for (const Ref<BaseSpellBook>& book : books)
        if (book) book->CancelCast();
    // The effects on the owner stay for another moment.
    CallLater(&ZemStaff::ClearSpellEffects, EFFECT_SECONDS_AFTER_DEATH);
    CastFinalSpellEventHandler(unit);  // casts the books that react to the death
}

/// Casts the books that react to the owner's death.
void ZemStaff::CastFinalSpellEventHandler(Object* unit) {
    CastSpellInfo finalInfo;
    finalInfo.caster = finalInfo.target = unit;
    finalInfo.spellTargetLocation = unit->Position();
    finalInfo.drawnOffset = FigureSpacing::DrawOffset(unit);
    CastReactionBooks(SpellType::SelfBind, /*castWhenDead=*/true, finalInfo);
}

void ZemStaff::ClearSpellEffects() {
    if (Object* owner = object->Parent()) ZemHelper::ClearSpellEffect(owner);
}

// ---- spell books

BaseSpellBook* ZemStaff::AddSpell(BaseSpellBook* spellBookPrefab) {
    DoCheckUpgradeSpells(*spellBookPrefab);
    return BaseStaff::AddSpell(spellBookPrefab);
}

/// Removes the books that the staff cannot hold beside the new one.
void ZemStaff::DoCheckUpgradeSpells(const BaseSpellBook& spellBookPrefab) {
    const std::vector<Ref<BaseSpellBook>> books = SpellBooks();
    for (const Ref<BaseSpellBook>& book : books)
        if (book && !SpellBooksIdManager::IsStackable(spellBookPrefab.UnitSkill(), book->UnitSkill()))
            RemoveSpellBook(book);  // the new book replaces this one
}

/// Removes the book. Cancels all running casts of the owner, because one of them may use this book.
void ZemStaff::RemoveSpellBook(BaseSpellBook* spellBook) {
    if (!spellBook) return;
    StopAll();  // ends the running casts
    spellBook->StopAll();
    isCastingSpell = false;
    OnStopAllSequencesEventHandler(this);  // tells the owner that its cast has ended
    BaseStaff::RemoveSpellBook(spellBook);
}

void ZemStaff::RemoveSpellBooks(const std::vector<BaseSpellBook*>& spellBooks) {
    for (BaseSpellBook* book : spellBooks) RemoveSpellBook(book);
}

// ---- spell books cast in reaction to attacks

void ZemStaff::CastReactionBooks(SpellType spellType, bool castWhenDead, const CastSpellInfo& info) {
    const std::vector<Ref<BaseSpellBook>> books = SpellBooks();
    for (const Ref<BaseSpellBook>& book : books)
        if (book && book->spellType == spellType && book->castWhenDead == castWhenDead) Start(CastSpell(book, info));
}

/// Called when the owner is hit. Casts the books that react to a hit, which have the type SelfBind. Their target is the
/// attacker.
void ZemStaff::ReceivedDamageEventHandler(const DamageInfo& damageInfo) {
    if (damageInfo.damage < 0) return;  // healing is reported as negative damage
    CastSpellInfo info;
    info.caster = damageInfo.target;
    info.target = damageInfo.attacker;
    info.customValue = damageInfo.damage;  // for effects that return a part of the damage
    info.isRangeAttack = damageInfo.isRangeAttack;
    CastReactionBooks(SpellType::SelfBind, /*castWhenDead=*/false, info);
}

/// Called when an attack of the owner hits. Casts the books that react to this, which have the type AttackBind.
void ZemStaff::AttackOpponentEventHandler(Object* attacker, Object* target) {
    CastSpellInfo info;
    info.caster = attacker;
    info.target = target;
    CastReactionBooks(SpellType::AttackBind, /*castWhenDead=*/false, info);
}
