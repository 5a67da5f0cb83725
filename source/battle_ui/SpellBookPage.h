#pragma once

#include "battle_ui/SpellBookState.h"
#include "battlefield/GameController.h"
#include "core/Singleton.h"
#include "units/SummonerController.h"

/// Decides which page of the spell book is open in a battle. The book opens by itself when the player can afford a
/// card, and closes when the player cannot afford any. If the player closes the book while a card is affordable, it
/// only glows until the player opens it again.
///
/// Without a battle the book is closed and cannot be opened.
class SpellBookPage final : public Singleton<SpellBookPage> {
public:
    static SpellBookState CurSpellBookState();
    static void CurSpellBookState(SpellBookState page);
    static void ResetSpellBookCards();
    static void CheckSpellBookGlow();
    static void AutoOpenSpellBook();
    static void AutoCloseSpellBook();
    /// Opens the page with units while there is a free slot, otherwise the page with the summoner's next level. Does
    /// nothing while the book is closed, unless `opensClosedBook` is set.
    static void CheckSpellBookState(bool opensClosedBook);
    /// Opens or closes the book when the player taps it.
    static void SwitchSpellBookState();

    /// Whether the player can afford a unit of the deck, no matter if there is a free slot.
    static bool HasSummonableUnit();
    /// Whether there is a free slot and the player can afford a unit.
    static bool SpellBook_CanSummon();
    /// Whether all slots are taken and the player can afford the summoner's next level.
    static bool SpellBook_CanUpgrade();

    void OnCreated() override;

private:
    void OnBattleState(GameController::State battleState);
    void OnBuyingPowerChanged(SummonerController::Means buyingPower);
    void OnLevelUp(PlayerController* unit, PlayerController::LevelUpStep step);
    /// Whether SpellBook_CanSummon or SpellBook_CanUpgrade is true.
    static bool CanAffordCard();
    /// Returns the page of units while there is a free slot, otherwise the page with the summoner's next level.
    static SpellBookState NeededPage();

    SpellBookState _spellBookState = SpellBookState::Close;
    bool openedByPlayer = true;           // false if the player has closed the book
    bool spellBookHasEnoughMana = false;  // whether a card was affordable when the player closed the book
    DESCRIBE(SpellBookPage, (CachedTransformObject), _spellBookState)
};
