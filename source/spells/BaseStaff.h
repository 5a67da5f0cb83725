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
    /// Gives the caster a copy of this spell and returns the copy. An aura, which is a spell that surrounds the caster
    /// and moves with him, is cast at once.
    virtual BaseSpellBook* AddSpell(BaseSpellBook* spellBookPrefab);
    /// Gives the caster a copy of each spell. Null entries are skipped.
    void AddSpells(const std::vector<BaseSpellBook*>& spellBookPrefabs);
    virtual void RemoveSpellBook(BaseSpellBook* spellBook);

    // ---- casting
    /// Returns the spells that can be cast now. Without a target in `castSpellInfo`, spells against the caster's
    /// opponents are only returned if `isTargetOptional` is true. This function can store another target in
    /// `castSpellInfo`, so pass the changed record on to `CastSpell`.
    std::vector<BaseSpellBook*> GetReadiedSpellBooks(CastSpellInfo& castSpellInfo, bool isTargetOptional);
    /// Casts a spell and waits until the cast has ended. If the code that waits is cancelled, the cast still continues.
    Sequence CastSpell(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo);
    Sequence CastSpell(std::string spellName, CastSpellInfo castSpellInfo);
    bool IsCastingSpell() const { return isCastingSpell; }
    /// Fires when one of the caster's spells is removed. This also cancels all of his running casts, so code that waits
    /// for the end of a cast must stop waiting.
    Event<BaseStaff*> OnStopAllSequencesEventHandler;

    /// Copies the layer of the parent object, "Player" or "Enemy", to this object. The layer says on which side the
    /// caster fights. No code calls this function yet.
    void AutoConfigStaffLayer();

protected:
    /// Does nothing: the player is not told why a spell could not be cast.
    static void DisplayError(const StaffErrorInfo&) {}

    Ref<Object> caster;
    /// Seconds that the caster waits before a cast. Spells that are cast automatically when he attacks or is hit ignore
    /// this delay.
    float staffDelay = 0;
    Flag isCastingSpell;

private:
    Sequence RunCast(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo);
    /// Adds the spell to `readyBooks` if its cool-down has ended. If there is a target, a spell against the caster's
    /// opponents is only added if the target is in range. Without a target, such a spell is only added if
    /// `isTargetOptional` is true.
    void AddCDSpellToSpellBooks(std::vector<BaseSpellBook*>& readyBooks, BaseSpellBook* spellBook,
                                const CastSpellInfo& castSpellInfo, bool isTargetOptional) const;
    bool IsTargetInRange(const BaseSpellBook& spellBook, const CastSpellInfo& castSpellInfo) const;

    bool refreshSpellList = true;
    std::vector<Ref<BaseSpellBook>> _spellBooks;

    DESCRIBE(BaseStaff, (CachedTransformObject), caster, staffDelay, IsCastingSpell)
};
