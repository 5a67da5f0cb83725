#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

/// Holds the spell books of one caster, as children, and casts them.
class BaseStaff : public CachedTransformObject {
public:
    /// Who casts; none: the object that this hangs below.
    Object* GetCaster();
    /// In their order. One that is gone, or hangs elsewhere by now, reads as none until the next look.
    const std::vector<Ref<BaseSpellBook>>& SpellBooks();
    BaseSpellBook* GetSpell(std::string_view name);
    void RefreshSpellBooks();

    // ---- which books
    /// A copy of the template. An aura is cast at once.
    virtual BaseSpellBook* AddSpell(BaseSpellBook* spellBookPrefab);
    /// Passes over those that are none.
    void AddSpells(const std::vector<BaseSpellBook*>& spellBookPrefabs);
    virtual void RemoveSpellBook(BaseSpellBook* spellBook);

    // ---- casting
    /// Those that can be cast now and are worth it. A book's condition may put somebody better into the record: cast
    /// with the record as it is afterwards. Without a target only helps are ready, unless the check is bypassed.
    std::vector<BaseSpellBook*> GetReadiedSpellBooks(CastSpellInfo& castSpellInfo, bool byPassTargetCheck);
    /// Ends when the caster is free again: `co_await staff->CastSpell(book, info)`. The cast itself belongs to the
    /// staff, and goes on if nobody waits for it any more.
    Sequence CastSpell(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo);
    Sequence CastSpell(std::string spellName, CastSpellInfo castSpellInfo);
    bool IsCastingSpell() const { return isCastingSpell; }
    /// A book was taken away, perhaps in the middle of its cast: whoever waits for that cast begins anew.
    Event<BaseStaff*> OnStopAllSequencesEventHandler;

    /// Takes over the layer of whom it belongs to: by it one tells a help from harm.
    void AutoConfigStaffLayer();

protected:
    /// Nobody has to know of a refused cast.
    static void DisplayError(const StaffErrorInfo&) {}

    Ref<Object> caster;
    float staffDelay = 0;  // before every cast that is not bound to a blow
    Flag isCastingSpell;

private:
    Sequence Cast(Ref<BaseSpellBook> spellBook, CastSpellInfo castSpellInfo);
    /// If it has cooled down, and reaches the target. A help always does.
    void AddCDSpellToSpellBooks(std::vector<BaseSpellBook*>& readied, BaseSpellBook* spellBook,
                                const CastSpellInfo& castSpellInfo, bool byPassTargetCheck) const;
    bool Reaches(const BaseSpellBook& spellBook, const CastSpellInfo& castSpellInfo) const;

    bool refreshSpellList = true;
    std::vector<Ref<BaseSpellBook>> _spellBooks;

    DESCRIBE(BaseStaff, (CachedTransformObject), caster, staffDelay, IsCastingSpell)
};
