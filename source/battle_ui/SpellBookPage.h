#pragma once

#include "battle_ui/SpellBookState.h"
#include "battlefield/GameController.h"
#include "core/Singleton.h"
#include "units/SummonerController.h"

/// Which page of the spell book is open in a battle. It opens by itself when something on it can be paid, and closes
/// when nothing can; but once the player has closed it, it only glows until the player opens it.
///
/// Without a battle it is closed, and stays so.
class SpellBookPage final : public Singleton<SpellBookPage> {
public:
    static SpellBookState CurSpellBookState();
    static void CurSpellBookState(SpellBookState page);
    static void ResetSpellBookCards();
    static void CheckSpellBookGlow();
    static void AutoOpenSpellBook();
    static void AutoCloseSpellBook();
    /// Turns to the page that is of use now. A closed book stays closed unless it is forced open.
    static void CheckSpellBookState(bool forceOpen);
    /// The player taps the book.
    static void SwitchSpellBookState();

    static bool HasSummonableUnit();
    static bool SpellBook_CanSummon();
    static bool SpellBook_CanUpgrade();

    void OnCreated() override;

private:
    void OnBattleState(GameController::State state);
    void OnMeansChanged(SummonerController::Means means);
    void OnLevelUp(PlayerController* unit, PlayerController::LevelUpStep step);
    /// Something on the page that is of use now can be paid.
    static bool HasEnoughMana();
    /// Units as long as there is a free slot.
    static SpellBookState PageOfUse();

    SpellBookState _spellBookState = SpellBookState::Close;
    bool spellBookIsOpenManual = true;    // the player opened it last
    bool spellBookHasEnoughMana = false;  // when the player closed it, something could be paid
    DESCRIBE(SpellBookPage, (CachedTransformObject), _spellBookState)
};
