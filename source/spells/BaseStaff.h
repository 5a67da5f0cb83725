#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

/// Holds and casts the spells of one character, the caster. Each spell is a `BaseSpellBook` on a child object.
class BaseStaff : public CachedTransformObject {
public:
    /// Returns the caster. If none has been set, this is the parent object.
    Object* GetCaster();
    /// Returns the books in the order in which they were added. Entries of destroyed books are null.
    const std::vector<Ref<BaseSpellBook>>& SpellBooks();
    BaseSpellBook* GetSpell(std::string_view name);
    void RefreshSpellBooks();

    // ---- spell books
    /// Gives the caster a copy of this spell and returns the copy. If the spell is an aura, it is cast at once.
    virtual BaseSpellBook* AddSpell(BaseSpellBook* spellBookPrefab);
    /// Gives the caster a copy of each spell. Null entries are skipped.
    void AddSpells(const std::vector<BaseSpellBook*>& spellBookPrefabs);
    virtual void RemoveSpellBook(BaseSpellBook* spellBook);

    // ---- casting
    /// Returns the spells that can be cast now. This can change the target in `castSpellInfo`, so pass it on to
    /// `CastSpell`. Without a target, returns only spells for the caster's own side. If `isTargetOptional` is true,
    /// returns the other spells, too.
    std::vector<BaseSpellBook*> GetReadiedSpellBooks(CastSpellInfo& castSpellInfo, bool isTargetOptional);
    /// Casts a book. The sequence ends when the caster is free again. The cast continues even if the caller stops
    /// waiting for its end.
    Sequence CastSpell(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo);
    Sequence CastSpell(std::string spellName, CastSpellInfo castSpellInfo);
    bool IsCastingSpell() const { return isCastingSpell; }
    /// Fires when a spell is removed. This cancels the running cast, so code that waits for its end must stop waiting.
    Event<BaseStaff*> OnStopAllSequencesEventHandler;

    /// Copies the layer, "Player" or "Enemy", of the parent object. It tells which spells are for the caster's own
    /// side.
    void AutoConfigStaffLayer();

protected:
    /// Does nothing: the player is not told why a spell could not be cast.
    static void DisplayError(const StaffErrorInfo&) {}

    Ref<Object> caster;
    float staffDelay = 0;  // seconds before each cast, except in reaction to an attack
    Flag isCastingSpell;

private:
    Sequence RunCast(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo);
    /// Adds the book to `readyBooks` if its cool-down has ended and the target is in range. Spells for the caster's own
    /// side need no target. If `isTargetOptional` is true, other spells need none either.
    void AddCDSpellToSpellBooks(std::vector<BaseSpellBook*>& readyBooks, BaseSpellBook* spellBook,
                                const CastSpellInfo& castSpellInfo, bool isTargetOptional) const;
    bool IsTargetInRange(const BaseSpellBook& spellBook, const CastSpellInfo& castSpellInfo) const;

    bool refreshSpellList = true;
    std::vector<Ref<BaseSpellBook>> _spellBooks;

    DESCRIBE(BaseStaff, (CachedTransformObject), caster, staffDelay, IsCastingSpell)
};
