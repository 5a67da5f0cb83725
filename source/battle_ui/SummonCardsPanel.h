#pragma once

#include <vector>

#include "battle_ui/SpellBookState.h"
#include "core/CachedTransformObject.h"
#include "records/ClassAndSkill.h"

class ParticleHandler;
class Sprite;
class SummonCard;
class UIPanel;
struct Intent;

/// The cards beside the summoner's book: the deck, or the card for her next level. Cards that the player cannot afford
/// are dark.
class SummonCardsPanel final : public CachedTransformObject {
public:
    inline static Ref<SummonCardsPanel> panel;

    // ---- setup, once for each battle; the cards stay hidden
    static void SetupSummonCards() { SetupSummonCards(true, NO_CARD); }
    /// Sets up the cards up to index `lastIndex` and returns the card at this index. `hidesCards` hides the others.
    /// With NO_CARD, sets up all cards and returns null.
    static SummonCard* SetupSummonCards(bool hidesCards, int lastIndex);
    static void SetupUpgradeCard();

    // ---- updates after slots, mana or the page have changed
    static void ResetSummonCards();
    static void ResetUpgradeCard();
    static void DisableAllCards();
    static void ForgetBattle();

    static bool CanSummonFollower(PlayerClassType classType);
    /// Returns the cards of a page.
    static std::vector<SummonCard*> ActiveCards(SpellBookState page);
    static SummonCard* GetSummonCard(PlayerClassType classType);
    static SummonCard* UpgradeCard();
    /// Returns the card that belongs to what the player is about to do, or null.
    static SummonCard* CardForIntent(const Intent& intent);
    static bool IsAimingToUpgradeSummoner();

    // ---- glow effects
    static ParticleHandler* SelectCardParticle();
    static void ShowSummonCardEffect(vec3 position);
    static void HideSummonCardEffect();
    /// Makes the closed book glow, to show that the player can afford a card.
    static void ShowSpellBookGlow(bool isShown);
    static void ShowSpellBookSprites(bool isShown);
    static UIPanel* PanelComp();

    void OnCreated() override;

private:
    static constexpr int NO_CARD = -1;
    void OnIntentChanged(const Intent& before, const Intent& after);
    static void ShowNextSummonerLevel(SummonCard* card);
    /// Whether no card is visible yet and no animation is running, so that the cards have to be revealed.
    static bool MustBeRevealed(const std::vector<Ref<SummonCard>>& cards);

    std::vector<Ref<SummonCard>> summonCards;
    Ref<SummonCard> upgradeCard;
    Ref<ParticleHandler> selectCardParticle;
    vec3 particleOffsetPos{0, -52, 0};
    Ref<Sprite> spellBookGlow;
    Ref<UIPanel> _panelComp;
    DESCRIBE(SummonCardsPanel, (CachedTransformObject), summonCards, upgradeCard, selectCardParticle, particleOffsetPos,
             spellBookGlow)
};
