#pragma once

#include "battle_ui/SpellBookState.h"
#include "battlefield/GameController.h"
#include "core/Singleton.h"
#include "units/SummonerController.h"

/// Decides which page of the spell book is open in a battle. The spell book is the panel with the cards that cost mana:
/// units to summon, and the summoner's next level. The book opens by itself when the player can afford a card, and
/// closes by itself when the player can afford none. If the player closes the book while a card is affordable, it stays
/// closed and only glows until the player opens it again.
///
/// Without a battle the book is closed and cannot be opened.
class SpellBookPage final : public Singleton<SpellBookPage> {
public:
    static SpellBookState CurSpellBookState();
    /// Turns the spell book to this page, or closes the book if `page` is `Close`. A closed book opens. Exception: if
    /// the player has closed the book himself while he could afford a card, the book stays closed and only glows.
    static void CurSpellBookState(SpellBookState page);
    /// Updates the cards of the open page, for example after a change of mana.
    static void ResetSpellBookCards();
    /// Makes the closed book glow if the player can afford a card.
    static void CheckSpellBookGlow();
    /// Opens the book if the player can afford a card.
    static void AutoOpenSpellBook();
    /// Closes the book if the player can afford no card.
    static void AutoCloseSpellBook();
    /// Turns the spell book to the page that the player needs now. This is usually the page with the units. When all
    /// places for units are taken, it is the page with the summoner's next level, if she can still gain one. A closed
    /// book only opens if `opensClosedBook` is true.
    static void CheckSpellBookState(bool opensClosedBook);
    /// Opens or closes the book when the player taps it.
    static void SwitchSpellBookState();

    /// Whether there is enough mana for at least one of the units that the player can summon in this battle. Does not
    /// check whether there is a free place for a unit beside the summoner.
    static bool HasSummonableUnit();
    /// Whether the player can summon a unit now: he has enough mana, and there is a free place beside the summoner.
    static bool SpellBook_CanSummon();
    /// Whether the player can buy the summoner's next level now: he has enough mana, and all places for units beside
    /// her are taken.
    static bool SpellBook_CanUpgrade();

    void OnCreated() override;

private:
    void OnBattleState(GameController::State battleState);
    /// Called when the player can afford more or less than before. Opens the spell book, turns its page or closes it.
    void OnBuyingPowerChanged(SummonerController::Means buyingPower);
    void OnLevelUp(PlayerController* unit, PlayerController::LevelUpStep step);
    /// Whether the player can summon a unit or buy the summoner's next level now.
    static bool CanAffordCard();
    /// Returns the page with the units while there is a free place for a unit beside the summoner. Otherwise returns
    /// the page with her next level.
    static SpellBookState NeededPage();

    SpellBookState _spellBookState = SpellBookState::Close;
    bool playerWantsBookOpen = true;      // false after the player has closed the book himself
    bool spellBookHasEnoughMana = false;  // whether the player could afford a card when he last closed the book
    DESCRIBE(SpellBookPage, (CachedTransformObject), _spellBookState)
};
