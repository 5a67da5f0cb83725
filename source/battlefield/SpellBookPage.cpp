/*
 * Opens, closes and turns the spell book according to the summoner's mana and free slots.
 * Automatic calls and the player's taps both end in the setter `CurSpellBookState`, which alone
 * changes the page and may refuse to open the book. Two flags, set when the player taps, tell it
 * whether to refuse.
 */
#include "battlefield/SpellBookPage.h"

#include <algorithm>

#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/Tut0Controller.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiSpellBookController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/EncyclopediaController.h"
#include "units/SummonerController.h"

namespace {
constexpr int HIGHEST_LEVEL = 4;
}

void SpellBookPage::CurSpellBookState(::SpellBookState page) {
    using enum ::SpellBookState;
    // Refreshes an open book even if the page stays the same, because the next line then returns.
    ResetSpellBookCards();
    if (page == _spellBookState) return;

    if (_spellBookState == Close) {
        // The player closed the book although something could be paid, so it stays closed and only
        // glows. If nothing could be paid at that moment, it may open by itself again.
        if (!spellBookIsOpenManual && spellBookHasEnoughMana) {
            SummonCardsPanel::ShowSpellBookGlow(true);
            return;
        }
        SummonCardsPanel::ShowSpellBookGlow(false);
        UiSpellBookController::AnimateSpellBook(true, page);
    } else if (page == Close) {
        CheckSpellBookGlow();
        if (Tut1Controller::TutIsOpen(Tut1Type::PointAtUpgradeCard)) Tut1Controller::Disable();
        UiSpellBookController::AnimateSpellBook(false, _spellBookState);
    }
    _spellBookState = page;
    // Now the cards of the new page are refreshed; after closing, this does nothing.
    ResetSpellBookCards();
}

void SpellBookPage::ResetSpellBookCards() const {
    if (_spellBookState == ::SpellBookState::Close) return;
    SummonCardsPanel::ResetSummonCards();
    Tut0Controller::FlashSummonCard();
    SummonCardsPanel::ResetUpgradeCard();
    Tut1Controller::FlashUpgradeCard();
}

void SpellBookPage::CheckSpellBookGlow() const { SummonCardsPanel::ShowSpellBookGlow(HasEnoughMana()); }

void SpellBookPage::AutoOpenSpellBook() {
    if (GameController::GameIsPaused()) return;
    if (_spellBookState != ::SpellBookState::Close)
        ResetSpellBookCards();
    else if (HasEnoughMana())
        CurSpellBookState(PageOfUse());
}

void SpellBookPage::AutoCloseSpellBook() {
    if (_spellBookState == ::SpellBookState::Close)
        CheckSpellBookGlow();
    else if (!HasEnoughMana())
        CurSpellBookState(::SpellBookState::Close);
}

void SpellBookPage::CheckSpellBookState(bool forceOpen) {
    if (_spellBookState == ::SpellBookState::Close && !forceOpen) return;
    // With a stage limit of 3, a summoner of level 3 cannot grow, so the summon page is shown even
    // without a free slot.
    const int highest = std::min(SceneInfoController::GetMaxUpgradeLevel(PlayerClassType::Summoner), HIGHEST_LEVEL);
    const bool canGrow = SummonerController::Level() < highest;
    CurSpellBookState(canGrow ? PageOfUse() : ::SpellBookState::ShowSummonCards);
}

void SpellBookPage::SwitchSpellBookState() {
    // Must be set before the page changes: the setter reads it and would otherwise refuse to open.
    spellBookIsOpenManual = _spellBookState == ::SpellBookState::Close;
    if (spellBookIsOpenManual) {
        CheckSpellBookState(true);
    } else {
        spellBookHasEnoughMana = HasEnoughMana();
        CurSpellBookState(::SpellBookState::Close);
    }
}

// ---- what can be paid

bool SpellBookPage::HasSummonableUnit() {
    const int mana = SummonerController::Mana();
    return std::ranges::any_of(UiUnitSelectionController::AllowedFollowers(), [&](PlayerClassType unit) {
        // Units without a detail record are skipped, and a price equal to the mana can be paid.
        const PlayerClassDetail* detail = EncyclopediaController::GetPlayerClassDetail(unit);
        return detail && detail->characterDetail->mana <= mana;
    });
}

bool SpellBookPage::SpellBook_CanSummon() { return SummonerController::HaveSlotsToSummon() && HasSummonableUnit(); }
// Upgrades count only when no slot is free, in step with `PageOfUse`.
bool SpellBookPage::SpellBook_CanUpgrade() {
    return !SummonerController::HaveSlotsToSummon() && SummonerController::CanUpgrade();
}
bool SpellBookPage::HasEnoughMana() { return SpellBook_CanSummon() || SpellBook_CanUpgrade(); }

SpellBookState SpellBookPage::PageOfUse() {
    return SummonerController::HaveSlotsToSummon() ? ::SpellBookState::ShowSummonCards
                                                   : ::SpellBookState::ShowUpgradeCards;
}
