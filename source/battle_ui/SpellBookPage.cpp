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
constexpr int HIGHEST_LEVEL = 4;
}

void SpellBookPage::OnCreated() {
    GameController::onStateChanged.Add(this, &SpellBookPage::OnBattleState);
    SummonerController::onBuyingPowerChanged.Add(this, &SpellBookPage::OnMeansChanged);
    PlayerController::onLevelUpStep.Add(this, &SpellBookPage::OnLevelUp);
}

// ---- battle events

void SpellBookPage::OnBattleState(GameController::State state) {
    if (state == GameController::State::End) CurSpellBookState(SpellBookState::Close);
}

void SpellBookPage::OnMeansChanged(SummonerController::Means means) {
    switch (means) {
        case SummonerController::Means::More:
            if (_spellBookState == SpellBookState::Close && Permit::Allows(Permit::Action::SummonInFight))
                AutoOpenSpellBook();
            else
                CheckSpellBookState(false);
            break;
        case SummonerController::Means::Less:
            AutoCloseSpellBook();
            break;
        case SummonerController::Means::LessForNow:
            if (_spellBookState == SpellBookState::Close) CheckSpellBookGlow();
            break;
    }
}

void SpellBookPage::OnLevelUp(PlayerController* unit, PlayerController::LevelUpStep step) {
    if (step == PlayerController::LevelUpStep::Bought) CheckSpellBookState(false);
    if (step == PlayerController::LevelUpStep::Over && !unit->IsSummoner()) AutoCloseSpellBook();
}

// ---- pages

SpellBookState SpellBookPage::CurSpellBookState() {
    return Instance() ? _instance->_spellBookState : SpellBookState::Close;
}

void SpellBookPage::CurSpellBookState(SpellBookState page) {
    if (!Instance() || (GameController::HasEnded() && page != SpellBookState::Close)) return;
    SpellBookState& open = _instance->_spellBookState;
    ResetSpellBookCards();
    if (page == open) return;

    if (open == SpellBookState::Close) {
        if (!_instance->spellBookIsOpenManual && _instance->spellBookHasEnoughMana) {
            SummonCardsPanel::ShowSpellBookGlow(true);
            return;
        }
        SummonCardsPanel::ShowSpellBookGlow(false);
        UiSpellBookController::AnimateSpellBook(true, page);
    } else if (page == SpellBookState::Close) {
        CheckSpellBookGlow();
        Lessons::Did(Deed::ClosedBook);
        UiSpellBookController::AnimateSpellBook(false, open);
    } else {
        UiSpellBookController::AnimateGlowCard(true, page);
    }
    open = page;
    ResetSpellBookCards();
}

void SpellBookPage::ResetSpellBookCards() {
    if (CurSpellBookState() == SpellBookState::Close) return;
    SummonCardsPanel::ResetSummonCards();
    Tut0Controller::FlashSummonCard();
    SummonCardsPanel::ResetUpgradeCard();
    Tut1Controller::FlashUpgradeCard();
}

void SpellBookPage::CheckSpellBookGlow() { SummonCardsPanel::ShowSpellBookGlow(HasEnoughMana()); }

void SpellBookPage::AutoOpenSpellBook() {
    if (GameController::GameIsPaused()) return;
    if (CurSpellBookState() != SpellBookState::Close)
        ResetSpellBookCards();
    else if (HasEnoughMana())
        CurSpellBookState(PageOfUse());
}

void SpellBookPage::AutoCloseSpellBook() {
    if (CurSpellBookState() == SpellBookState::Close)
        CheckSpellBookGlow();
    else if (!HasEnoughMana())
        CurSpellBookState(SpellBookState::Close);
}

void SpellBookPage::CheckSpellBookState(bool forceOpen) {
    if (CurSpellBookState() == SpellBookState::Close && !forceOpen) return;
    const int highest = std::min(SceneInfoController::GetMaxUpgradeLevel(PlayerClassType::Summoner), HIGHEST_LEVEL);
    const bool canGrow = SummonerController::Level() < highest;
    CurSpellBookState(canGrow ? PageOfUse() : SpellBookState::ShowSummonCards);
}

void SpellBookPage::SwitchSpellBookState() {
    if (!Instance()) return;
    _instance->spellBookIsOpenManual = CurSpellBookState() == SpellBookState::Close;
    if (_instance->spellBookIsOpenManual) {
        CheckSpellBookState(true);
    } else {
        _instance->spellBookHasEnoughMana = HasEnoughMana();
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
bool SpellBookPage::HasEnoughMana() { return SpellBook_CanSummon() || SpellBook_CanUpgrade(); }

SpellBookState SpellBookPage::PageOfUse() {
    return SummonerController::HaveSlotsToSummon() ? SpellBookState::ShowSummonCards : SpellBookState::ShowUpgradeCards;
}
