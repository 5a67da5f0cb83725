#pragma once

#include "battle_ui/SpellBookState.h"
#include "battlefield/GameController.h"
#include "core/Singleton.h"
#include "units/SummonerController.h"

/// Decides which page of the spell book is open in a battle. The book opens by itself when the player can afford a
/// card, and closes by itself when the player can afford none. If the player closes the book while a card is
/// affordable, it stays closed and only glows until the player opens it again.
///
/// Without a battle the book is closed and cannot be opened.
class SpellBookPage final : public Singleton<SpellBookPage> {
public:
    static SpellBookState CurSpellBookState();
    /// Opens this page, or closes the book. The book glows instead of opening if it has to stay closed.
    static void CurSpellBookState(SpellBookState page);
    /// Updates the cards of the open page, for example after a change of mana.
    static void ResetSpellBookCards();
    /// Makes the closed book glow if the player can afford a card.
    static void CheckSpellBookGlow();
    /// Opens the book if the player can afford a card.
    static void AutoOpenSpellBook();
    /// Closes the book if the player can afford no card.
    static void AutoCloseSpellBook();
    /// Turns to the page that the player needs: the units, or the summoner's next level if she can still gain one and
    /// all slots are taken. A closed book stays closed unless `opensClosedBook` is true.
    static void CheckSpellBookState(bool opensClosedBook);
    /// Opens or closes the book when the player taps it.
    static void SwitchSpellBookState();

    /// Whether the player has enough mana for a unit of the deck. There may be no free slot for the unit.
    static bool HasSummonableUnit();
    /// Whether there is a free slot and the player can afford a unit.
    static bool SpellBook_CanSummon();
    /// Whether all slots are taken and the player can afford the summoner's next level.
    static bool SpellBook_CanUpgrade();

    void OnCreated() override;

private:
    void OnBattleState(GameController::State battleState);
    /// Called when the player can buy more or less than before.
    void OnBuyingPowerChanged(SummonerController::Means buyingPower);
    void OnLevelUp(PlayerController* unit, PlayerController::LevelUpStep step);
    /// Whether the player can summon a unit or buy the summoner's next level now.
    static bool CanAffordCard();
    /// Returns the page with the units while there is a free slot, otherwise the page with the summoner's next level.
    static SpellBookState NeededPage();

    SpellBookState _spellBookState = SpellBookState::Close;
    bool openedByPlayer = true;           // false after the player has closed the book
    bool spellBookHasEnoughMana = false;  // a card was affordable when the player closed the book
    DESCRIBE(SpellBookPage, (CachedTransformObject), _spellBookState)
};
