#include "battle_ui/SummonCardsPanel.h"

#include <algorithm>

#include "battle_ui/SpellBookPage.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/UiSpellBookController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/Permit.h"
#include "core/EncyclopediaController.h"
#include "core/Helper.h"
#include "core/ParticleHandler.h"
#include "core/ZemHelper.h"
#include "engine/draw/Sprite.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(SummonCardsPanel);

namespace {
constexpr vec3 CARDS_PANEL_POSITION{-1024, 768, 0};  // so that the positions of the cards are design coordinates
constexpr vec3 BOOK_GLOW_POSITION{-2, 3, 1}, HD_BOOK_GLOW_POSITION{2, -3, 1};
constexpr float BOOK_GLOW_SECONDS = 0.5f;

/// Returns null if the encyclopedia does not know the class.
CharacterDetail* FindCharacterDetail(PlayerClassType classType) {
    const PlayerClassDetail* classDetail = EncyclopediaController::GetPlayerClassDetail(classType);
    return classDetail ? classDetail->characterDetail.get() : nullptr;
}
}  // namespace

/// Hides all cards and the glow of the spell book until they are needed.
void SummonCardsPanel::OnCreated() {
    panel = this;
    Intent::onChanged.Add(this, &SummonCardsPanel::OnIntentChanged);
    spellBookGlow->Alpha(0);
    spellBookGlow->object->LocalPosition(BOOK_GLOW_POSITION);
    ShowSpellBookSprites(true);
    DisableAllCards();
    object->LocalPosition(CARDS_PANEL_POSITION);
}

// ---- the deck

bool SummonCardsPanel::CanSummonFollower(PlayerClassType classType) {
    CharacterDetail* detail = FindCharacterDetail(classType);
    return detail && SummonerController::Mana() >= detail->Mana();
}

/// Shows the units of the deck and their prices on the cards. Called when the battle begins, and when the player gets a
/// new card during the battle. If the new card has to appear now, `newCardIndex` is its index, and the function returns
/// this card. Otherwise returns null. With `hidesCards`, all other cards stay hidden until the spell book opens.
SummonCard* SummonCardsPanel::SetupSummonCards(bool hidesCards, int newCardIndex) {
    const UiUnitSelectionController::ClassTypes& deck = UiUnitSelectionController::AllowedFollowers();
    if (!panel || deck.empty()) return nullptr;
    for (std::size_t i = 0; i < panel->summonCards.size(); ++i) {
        SummonCard* card = panel->summonCards[i];
        card->actualParent = panel->object;
        const bool isInDeck = i < deck.size();
        card->Enabled(isInDeck);
        if (isInDeck) {
            card->AssignedClass(deck[i]);
            if (CharacterDetail* detail = FindCharacterDetail(deck[i])) card->ShowPrice(detail->Mana());
        }

        // The new card is the last one of the deck. The cards after it have been disabled since the battle began.
        const bool isNewCard = isInDeck && static_cast<int>(i) == newCardIndex;
        if (isNewCard) return card;
        if (hidesCards) card->object->Active(false);
    }
    return nullptr;
}

void SummonCardsPanel::SetupUpgradeCard() {
    SummonCard* card = UpgradeCard();
    if (!card) return;
    card->actualParent = panel->object;
    ShowNextSummonerLevel(card);
    card->object->Active(false);
}

void SummonCardsPanel::ShowNextSummonerLevel(SummonCard* card) {
    Helper::ChangeSprite(card->background, "card-upgrade-" + std::to_string(SummonerController::Level() + 1));
    const SummonerController* summoner = SummonerController::summoner;
    const LevelUp* nextLevel = summoner ? summoner->GetLevelUpSetting(summoner->Level() + 1) : nullptr;
    if (nextLevel) card->ShowPrice(PlayerController::ManaRequiredForLevelUp(*nextLevel, summoner));
}

// ---- cards of the open page

/// Reveals the cards of the units if their page of the spell book is open, unless they are visible already. Hides them
/// if the page is not open.
void SummonCardsPanel::ResetSummonCards() {
    if (!panel) return;
    const bool isPageOpen = SpellBookPage::CurSpellBookState() == SpellBookState::ShowSummonCards;
    // True if no card is visible and no animation of the spell book is running.
    const bool mustBeRevealed = MustBeRevealed(panel->summonCards);
    for (SummonCard* card : panel->summonCards)
        if (card->Enabled() && !isPageOpen) card->object->Active(false);
    if (isPageOpen && mustBeRevealed)
        UiSpellBookController::AnimateGlowCard(/*isOpening=*/true, SpellBookState::ShowSummonCards);
}

/// Reveals the card for the summoner's next level if its page of the spell book is open, unless it is visible already.
/// Hides it if the page is not open.
void SummonCardsPanel::ResetUpgradeCard() {
    SummonCard* card = UpgradeCard();
    if (!card) return;
    if (SpellBookPage::CurSpellBookState() != SpellBookState::ShowUpgradeCards) {
        card->object->Active(false);
        return;
    }
    const bool mustBeRevealed = MustBeRevealed({card});
    ShowNextSummonerLevel(card);  // sets the picture and the price of the card
    if (mustBeRevealed) UiSpellBookController::AnimateGlowCard(/*isOpening=*/true, SpellBookState::ShowUpgradeCards);
}

bool SummonCardsPanel::MustBeRevealed(const std::vector<Ref<SummonCard>>& cards) {
    return !UiSpellBookController::IsAnimating() &&
           std::ranges::none_of(cards, [](const Ref<SummonCard>& card) { return card->object->Active(); });
}

// ---- access to cards

void SummonCardsPanel::DisableAllCards() {
    for (SummonCard* card : panel->summonCards) card->object->Active(false);
    if (SummonCard* card = UpgradeCard()) card->object->Active(false);
}

void SummonCardsPanel::ForgetBattle() {
    if (!panel) return;
    DisableAllCards();
    ShowSpellBookGlow(false);
}

/// Returns all cards of this page of the spell book, the menu for summoning. Hidden cards are included.
std::vector<SummonCard*> SummonCardsPanel::ActiveCards(SpellBookState page) {
    switch (page) {
        case SpellBookState::ShowSummonCards:
            return {panel->summonCards.begin(), panel->summonCards.end()};
        case SpellBookState::ShowUpgradeCards:
            return UpgradeCard() ? std::vector{UpgradeCard()} : std::vector<SummonCard*>();
        default:
            return {};
    }
}

SummonCard* SummonCardsPanel::GetSummonCard(PlayerClassType classType) {
    for (SummonCard* card : panel->summonCards)
        if (card->AssignedClass() == classType) return card;
    return nullptr;
}

SummonCard* SummonCardsPanel::UpgradeCard() { return panel ? panel->upgradeCard.Get() : nullptr; }

SummonCard* SummonCardsPanel::CardForIntent(const Intent& intent) {
    if (!panel || !intent.HoldsCard()) return nullptr;
    return intent.kind == Intent::Kind::LevelUp ? UpgradeCard() : GetSummonCard(intent.classType);
}
bool SummonCardsPanel::IsAimingToUpgradeSummoner() { return Intent::Current().kind == Intent::Kind::LevelUp; }

void SummonCardsPanel::OnIntentChanged(const Intent& before, const Intent& after) {
    if (SummonCard* card = CardForIntent(before)) card->Deselect();
    if (SummonCard* card = CardForIntent(after)) card->Select();
}

// ---- glow effects

ParticleHandler* SummonCardsPanel::SelectCardParticle() { return panel->selectCardParticle; }

/// Shows the particles around the card that the player has taken.
void SummonCardsPanel::ShowSummonCardEffect(vec3 position) {
    if (!PanelComp()->Enabled()) return;  // the panel with the cards is hidden
    SelectCardParticle()->EnableRenderer(true);
    SelectCardParticle()->object->LocalPosition(position + panel->particleOffsetPos);
    SelectCardParticle()->Emit(/*disableAfterwards=*/true);
}
void SummonCardsPanel::HideSummonCardEffect() {
    if (panel) SelectCardParticle()->EnableRenderer(false);
}

/// Makes the closed spell book glow and fade again and again, to show that the player can afford a card.
void SummonCardsPanel::ShowSpellBookGlow(bool isShown) {
    if (!panel) return;
    Sprite* glow = panel->spellBookGlow;
    const bool canGlow = PanelComp()->Enabled() && Permit::Allows(Permit::Action::SummonInFight);
    if (!isShown || !canGlow) {
        Tween::CancelAll(glow->object);
        glow->Alpha(0);
        return;
    }
    glow->object->LocalPosition(ZemHelper::IsHD() ? HD_BOOK_GLOW_POSITION : BOOK_GLOW_POSITION);
    if (Tween::IsTweening(glow->object)) return;
    const auto setAlpha = [glow = Ref(glow)](float alpha) { glow->Alpha(alpha); };
    const TweenOptions backAndForth{.ease = TweenType::linear, .loopType = TweenType::pingPong};
    Tween::Value(glow->object, 0, 1, BOOK_GLOW_SECONDS, setAlpha, backAndForth);
}

void SummonCardsPanel::ShowSpellBookSprites(bool isShown) {
    for (Sprite* sprite : panel->object->AllBelow<Sprite>(Inactive::Include)) sprite->Visible(isShown);
}

UIPanel* SummonCardsPanel::PanelComp() {
    if (!panel->_panelComp) panel->_panelComp = panel->object->Get<UIPanel>();
    return panel->_panelComp;
}
