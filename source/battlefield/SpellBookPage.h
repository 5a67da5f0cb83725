#pragma once

#include "battlefield/SpellBookState.h"

/// Which page of the spell book is open. It opens by itself when something on it can be paid, and closes when nothing
/// can; but once the player has closed it, it only glows until the player opens it.
class SpellBookPage {
public:
    ::SpellBookState CurSpellBookState() const { return _spellBookState; }
    void CurSpellBookState(::SpellBookState page);
    void ResetSpellBookCards() const;
    void CheckSpellBookGlow() const;
    void AutoOpenSpellBook();
    void AutoCloseSpellBook();
    /// Turns to the page that is of use now. A closed book stays closed unless it is forced open.
    void CheckSpellBookState(bool forceOpen);
    /// The player taps the book.
    void SwitchSpellBookState();

    static bool HasSummonableUnit();
    static bool SpellBook_CanSummon();
    static bool SpellBook_CanUpgrade();

private:
    /// Something on the page that is of use now can be paid.
    static bool HasEnoughMana();
    /// Units as long as there is a free slot.
    static ::SpellBookState PageOfUse();

    ::SpellBookState _spellBookState = ::SpellBookState::Close;
    bool spellBookIsOpenManual = true;    // the player opened it last
    bool spellBookHasEnoughMana = false;  // when the player closed it, something could be paid
};
