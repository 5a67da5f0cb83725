#include "battle_ui/SpellBookPage.h"

#include <algorithm>

#include "battle_ui/Lessons.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiSpellBookController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/Permit.h"
#include "battlefield/SceneInfoController.h"
#include "records/PlayerClassType.h"

DESCRIBED_BEHAVIOUR(SpellBookPage);

namespace {
constexpr int MAX_SUMMONER_LEVEL = 4;
}

void SpellBookPage::OnCreated() {
    GameController::onStateChanged.Add(this, &SpellBookPage::OnBattleState);
    SummonerController::onBuyingPowerChanged.Add(this, &SpellBookPage::OnBuyingPowerChanged);
    PlayerController::onLevelUpStep.Add(this, &SpellBookPage::OnLevelUp);
}

// ---- battle events

void SpellBookPage::OnBattleState(GameController::State battleState) {
    if (battleState == GameController::State::End) CurSpellBookState(SpellBookState::Close);
}

/// Called when the player can buy more or less than before. Usually, the spell book is open while he can afford one of
/// its cards, and closed while he can afford none.
void SpellBookPage::OnBuyingPowerChanged(SummonerController::Means buyingPower) {
    const bool isClosed = _spellBookState == SpellBookState::Close;
    switch (buyingPower) {
        case SummonerController::Means::More:
            // A closed book may open, unless a lesson forbids the player to summon units.
            if (isClosed && Permit::Allows(Permit::Action::SummonInFight))
                AutoOpenSpellBook();  // if the player can afford a card now
            else
                CheckSpellBookState(/*opensClosedBook=*/false);  // turns an open book to the page needed now
            break;
        case SummonerController::Means::Less:
            AutoCloseSpellBook();  // if the player can afford no card now
            break;
        case SummonerController::Means::LessForNow:
            // The player has bought a level for a unit. An open book stays open until the unit has gained the level. A
            // closed book glows if the player can still afford a card.
            if (isClosed) CheckSpellBookGlow();
            break;
    }
}

void SpellBookPage::OnLevelUp(PlayerController* unit, PlayerController::LevelUpStep step) {
    if (step == PlayerController::LevelUpStep::Bought) CheckSpellBookState(/*opensClosedBook=*/false);
    if (step == PlayerController::LevelUpStep::Over && !unit->IsSummoner()) AutoCloseSpellBook();
}

// ---- pages

SpellBookState SpellBookPage::CurSpellBookState() {
    return Instance() ? _instance->_spellBookState : SpellBookState::Close;
}

/// Opens the spell book at this page, turns an open book to this page, or closes the book (`Close`).
void SpellBookPage::CurSpellBookState(SpellBookState page) {
    if (!Instance()) return;
    const bool isClosing = page == SpellBookState::Close;
    if (!isClosing && GameController::HasEnded()) return;

    // If the page is open already, only its cards are updated.
    SpellBookState& currentPage = _instance->_spellBookState;
    ResetSpellBookCards();
    if (page == currentPage) return;

    const bool isOpening = currentPage == SpellBookState::Close;
    if (isOpening) {
        // The player may have closed the book although he could afford a card. Then he does not want to buy anything,
        // so the book only glows until he opens it himself.
        const bool hasPlayerClosedBook = !_instance->playerWantsBookOpen;
        const bool couldAffordCardWhenClosing = _instance->spellBookHasEnoughMana;
        if (hasPlayerClosedBook && couldAffordCardWhenClosing) return SummonCardsPanel::ShowSpellBookGlow(true);
        SummonCardsPanel::ShowSpellBookGlow(false);
        UiSpellBookController::AnimateSpellBook(/*isOpening=*/true, page);
    } else if (isClosing) {
        CheckSpellBookGlow();  // the closed book glows if the player can afford a card
        Lessons::Report(LessonEvent::SpellBookClosed);
        UiSpellBookController::AnimateSpellBook(/*isOpening=*/false, currentPage);
    } else {
        UiSpellBookController::AnimateGlowCard(/*isOpening=*/true, page);  // shows the cards of the new page
    }
    currentPage = page;
    ResetSpellBookCards();  // now those of the new page
}

/// Updates the cards of the open page, and the flashing cards to which the lessons point.
void SpellBookPage::ResetSpellBookCards() {
    if (CurSpellBookState() == SpellBookState::Close) return;
    SummonCardsPanel::ResetSummonCards();
    Tut0Controller::FlashSummonCard();
    SummonCardsPanel::ResetUpgradeCard();
    Tut1Controller::FlashUpgradeCard();
}

void SpellBookPage::CheckSpellBookGlow() { SummonCardsPanel::ShowSpellBookGlow(CanAffordCard()); }

/// Opens the spell book if the player can afford a card. If the book is open already, only updates its cards.
void SpellBookPage::AutoOpenSpellBook() {
    if (GameController::GameIsPaused()) return;
    if (CurSpellBookState() != SpellBookState::Close)
        ResetSpellBookCards();
    else if (CanAffordCard())
        CurSpellBookState(NeededPage());
}

void SpellBookPage::AutoCloseSpellBook() {
    if (CurSpellBookState() == SpellBookState::Close)
        CheckSpellBookGlow();
    else if (!CanAffordCard())
        CurSpellBookState(SpellBookState::Close);
}

/// Turns to the page that the player needs: the units, or the summoner's next level if all slots are taken.
void SpellBookPage::CheckSpellBookState(bool opensClosedBook) {
    if (CurSpellBookState() == SpellBookState::Close && !opensClosedBook) return;
    const int maxLevel =
        std::min(SceneInfoController::GetMaxUpgradeLevel(PlayerClassType::Summoner), MAX_SUMMONER_LEVEL);
    const bool canGainLevel = SummonerController::Level() < maxLevel;
    CurSpellBookState(canGainLevel ? NeededPage() : SpellBookState::ShowSummonCards);
}

/// Opens or closes the book when the player taps it. If he closes it while he can afford a card, the book does not open
/// again by itself.
void SpellBookPage::SwitchSpellBookState() {
    if (!Instance()) return;
    _instance->playerWantsBookOpen = CurSpellBookState() == SpellBookState::Close;
    if (_instance->playerWantsBookOpen) {
        CheckSpellBookState(/*opensClosedBook=*/true);
    } else {
        _instance->spellBookHasEnoughMana = CanAffordCard();
        CurSpellBookState(SpellBookState::Close);
    }
}

// ---- mana

bool SpellBookPage::HasSummonableUnit() {
    return std::ranges::any_of(UiUnitSelectionController::AllowedFollowers(), &SummonCardsPanel::CanSummonFollower);
}

bool SpellBookPage::SpellBook_CanSummon() { return SummonerController::HaveSlotsToSummon() && HasSummonableUnit(); }
bool SpellBookPage::SpellBook_CanUpgrade() {
    return !SummonerController::HaveSlotsToSummon() && SummonerController::CanUpgrade();
}
bool SpellBookPage::CanAffordCard() { return SpellBook_CanSummon() || SpellBook_CanUpgrade(); }

SpellBookState SpellBookPage::NeededPage() {
    return SummonerController::HaveSlotsToSummon() ? SpellBookState::ShowSummonCards : SpellBookState::ShowUpgradeCards;
}
