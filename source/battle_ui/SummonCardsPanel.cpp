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
#include "core/Instant.h"
#include "core/ParticleHandler.h"
#include "core/ZemHelper.h"
#include "engine/draw/Sprite.h"
#include "engine/interface/Interface.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(SummonCardsPanel);

namespace {
constexpr vec3 PLACE{-1024, 768, 0};  // so that the positions of the cards are design coordinates
constexpr vec3 GLOW_PLACE{-2, 3, 1}, FINE_GLOW_PLACE{2, -3, 1};
constexpr float GLOW_TIME = 0.5f;

/// Returns null if the encyclopedia does not know the class.
CharacterDetail* DetailOf(PlayerClassType classType) {
    const PlayerClassDetail* known = EncyclopediaController::GetPlayerClassDetail(classType);
    return known ? known->characterDetail.get() : nullptr;
}
}  // namespace

void SummonCardsPanel::OnCreated() {
    panel = this;
    Intent::onChanged.Add(this, &SummonCardsPanel::OnIntent);
    spellBookGlow->Alpha(0);
    spellBookGlow->object->LocalPosition(GLOW_PLACE);
    ShowSpellBookSprites(true);
    DisableAllCards();
    object->LocalPosition(PLACE);
}

// ---- the deck

bool SummonCardsPanel::CanSummonFollower(PlayerClassType classType) {
    CharacterDetail* detail = DetailOf(classType);
    return detail && SummonerController::Mana() >= detail->Mana();
}

SummonCard* SummonCardsPanel::SetupSummonCards(bool disableCardOnSetup, int getId) {
    const UiUnitSelectionController::ClassTypes& deck = UiUnitSelectionController::AllowedFollowers();
    if (!panel || deck.empty()) return nullptr;
    for (std::size_t i = 0; i < panel->summonCards.size(); ++i) {
        SummonCard* card = panel->summonCards[i];
        card->actualParent = panel->object;
        card->Enabled(i < deck.size());
        if (i < deck.size()) {
            card->AssignedClass(deck[i]);
            if (CharacterDetail* detail = DetailOf(deck[i])) card->ShowPrice(detail->Mana());
            if (static_cast<int>(i) == getId) return card;
        }
        if (disableCardOnSetup) card->object->Active(false);
    }
    return nullptr;
}

void SummonCardsPanel::SetupUpgradeCard() {
    SummonCard* card = UpgradeCard();
    if (!card) return;
    card->actualParent = panel->object;
    ShowNextLevel(card);
    card->object->Active(false);
}

void SummonCardsPanel::ShowNextLevel(SummonCard* card) {
    Helper::ChangeSprite(card->background, "card-upgrade-" + std::to_string(SummonerController::Level() + 1));
    const SummonerController* summoner = SummonerController::summoner;
    const LevelUp* next = summoner ? summoner->GetLevelUpSetting(summoner->Level() + 1) : nullptr;
    if (next) card->ShowPrice(PlayerController::ManaRequiredForLevelUp(*next, summoner));
}

// ---- cards of the open page

void SummonCardsPanel::ResetSummonCards() {
    if (!panel) return;
    const bool isOpen = SpellBookPage::CurSpellBookState() == SpellBookState::ShowSummonCards;
    const bool wereHidden = AreHidden(panel->summonCards);
    for (SummonCard* card : panel->summonCards)
        if (card->Enabled() && !isOpen) card->object->Active(false);
    if (isOpen && wereHidden) UiSpellBookController::AnimateGlowCard(true, SpellBookState::ShowSummonCards);
}

void SummonCardsPanel::ResetUpgradeCard() {
    SummonCard* card = UpgradeCard();
    if (!card) return;
    if (SpellBookPage::CurSpellBookState() != SpellBookState::ShowUpgradeCards) {
        card->object->Active(false);
        return;
    }
    const bool wasHidden = AreHidden({card});
    ShowNextLevel(card);
    if (wasHidden) UiSpellBookController::AnimateGlowCard(true, SpellBookState::ShowUpgradeCards);
}

bool SummonCardsPanel::AreHidden(const std::vector<Ref<SummonCard>>& cards) {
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

std::vector<SummonCard*> SummonCardsPanel::ActiveCards(SpellBookState state) {
    switch (state) {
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

SummonCard* SummonCardsPanel::CardOf(const Intent& intent) {
    if (!panel || !intent.HoldsCard()) return nullptr;
    return intent.kind == Intent::Kind::LevelUp ? UpgradeCard() : GetSummonCard(intent.classType);
}
bool SummonCardsPanel::IsAimingToUpgradeSummoner() { return Intent::Current().kind == Intent::Kind::LevelUp; }

void SummonCardsPanel::OnIntent(const Intent& before, const Intent& after) {
    if (SummonCard* card = CardOf(before)) card->Deselect();
    if (SummonCard* card = CardOf(after)) card->Select();
}

// ---- glow effects

ParticleHandler* SummonCardsPanel::SelectCardParticle() { return panel->selectCardParticle; }

void SummonCardsPanel::ShowSummonCardEffect(vec3 position) {
    if (!PanelComp()->Enabled()) return;
    SelectCardParticle()->EnableRenderer(true);
    SelectCardParticle()->object->LocalPosition(position + panel->particleOffsetPos);
    SelectCardParticle()->Emit(true);
}
void SummonCardsPanel::HideSummonCardEffect() {
    if (panel) SelectCardParticle()->EnableRenderer(false);
}

void SummonCardsPanel::ShowSpellBookGlow(bool isShow) {
    if (!panel) return;
    Sprite* glow = panel->spellBookGlow;
    if (!isShow || !PanelComp()->Enabled() || !Permit::Allows(Permit::Action::SummonInFight)) {
        Tween::CancelAll(glow->object);
        glow->Alpha(0);
        return;
    }
    glow->object->LocalPosition(ZemHelper::IsHD() ? FINE_GLOW_PLACE : GLOW_PLACE);
    if (Tween::IsTweening(glow->object)) return;
    const auto step = [glow = Ref(glow)](float alpha) { glow->Alpha(alpha); };
    Tween::Value(glow->object, 0, 1, GLOW_TIME, step, Instant::HashLoop(TweenType::linear, TweenType::pingPong));
}

void SummonCardsPanel::ShowSpellBookSprites(bool isShow) {
    for (Sprite* sprite : panel->object->AllBelow<Sprite>(Inactive::Include)) sprite->Visible(isShow);
}

UIPanel* SummonCardsPanel::PanelComp() {
    if (!panel->_panelComp) panel->_panelComp = panel->object->Get<UIPanel>();
    return panel->_panelComp;
}
