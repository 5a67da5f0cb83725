#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

/// Casts the spell books of one caster. The books are child objects of the staff.
class BaseStaff : public CachedTransformObject {
public:
    /// Returns the caster. If none has been set, this is the parent object.
    Object* GetCaster();
    /// Returns the books in the order in which they were added. Entries of destroyed books are null.
    const std::vector<Ref<BaseSpellBook>>& SpellBooks();
    BaseSpellBook* GetSpell(std::string_view name);
    void RefreshSpellBooks();

    // ---- spell books
    /// Adds a copy of the template and returns the copy. If the spell is an aura, it is cast at once.
    virtual BaseSpellBook* AddSpell(BaseSpellBook* spellBookPrefab);
    /// Adds a copy of each template. Null entries are skipped.
    void AddSpells(const std::vector<BaseSpellBook*>& spellBookPrefabs);
    virtual void RemoveSpellBook(BaseSpellBook* spellBook);

    // ---- casting
    /// Returns the books that can be cast now and whose conditions are met. Pass `castSpellInfo` on to `CastSpell`,
    /// because a condition can change the target in it. If there is no target, returns only spells for the caster's own
    /// side, unless `isTargetOptional` is true.
    std::vector<BaseSpellBook*> GetReadiedSpellBooks(CastSpellInfo& castSpellInfo, bool isTargetOptional);
    /// Casts a book. The sequence ends when the caster is free again. The cast continues even if the caller stops
    /// waiting for its end.
    Sequence CastSpell(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo);
    Sequence CastSpell(std::string spellName, CastSpellInfo castSpellInfo);
    bool IsCastingSpell() const { return isCastingSpell; }
    /// Fires when a book is removed, which cancels the running cast. Code that waits for the end of this cast must then
    /// stop waiting.
    Event<BaseStaff*> OnStopAllSequencesEventHandler;

    /// Copies the layer of the caster, which is the parent object. The staff needs the layer to know which spells are
    /// for the caster's own side.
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
