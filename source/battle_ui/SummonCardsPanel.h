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

/// The panel with the cards on which the player spends mana: units to summon, or the summoner's next level. The cards
/// lie beside the spell book; a tap on the book shows or hides them. Cards that cannot be played now are dark.
class SummonCardsPanel final : public CachedTransformObject {
public:
    inline static Ref<SummonCardsPanel> panel;

    // ---- setup
    /// Prepares the unit cards when a battle begins. They stay hidden.
    static void SetupSummonCards() { SetupSummonCards(/*hidesCards=*/true, NO_CARD); }
    /// Shows on the cards which units the player can summon in this battle, and their prices in mana. `newCardIndex` is
    /// the index of a card that was just added, or NO_CARD. Returns the new card, or null. `hidesCards` hides all cards
    /// except the new one.
    static SummonCard* SetupSummonCards(bool hidesCards, int newCardIndex);
    /// Prepares the card for the summoner's next level when a battle begins. The card stays hidden.
    static void SetupUpgradeCard();

    // ---- updates after slots, mana or the open page have changed
    /// Shows or hides the cards of the units. They are only visible while their page of the spell book is open. The
    /// spell book is the menu for summoning.
    static void ResetSummonCards();
    /// Shows or hides the card for the summoner's next level. The card is only visible while its page of the spell book
    /// is open. The spell book is the menu for summoning.
    static void ResetUpgradeCard();
    static void DisableAllCards();
    static void ForgetBattle();

    /// Whether there is enough mana for a unit of this class.
    static bool CanSummonFollower(PlayerClassType classType);
    /// Returns all cards that belong to a page of the spell book, the menu for summoning. Despite the function's name,
    /// they may be hidden.
    static std::vector<SummonCard*> ActiveCards(SpellBookState page);
    static SummonCard* GetSummonCard(PlayerClassType classType);
    static SummonCard* UpgradeCard();
    /// Returns the card that belongs to `intent`, which is what the player is about to do. If he is about to summon an
    /// Archer, for example, returns the Archer's card. Returns null if he needs no card.
    static SummonCard* CardForIntent(const Intent& intent);
    static bool IsAimingToUpgradeSummoner();

    // ---- glow effects
    static ParticleHandler* SelectCardParticle();
    static void ShowSummonCardEffect(vec3 position);
    static void HideSummonCardEffect();
    /// Starts or stops the glow of the closed spell book. The glow tells the player that he can afford a card.
    static void ShowSpellBookGlow(bool isShown);
    static void ShowSpellBookSprites(bool isShown);
    static UIPanel* PanelComp();

    void OnCreated() override;

private:
    static constexpr int NO_CARD = -1;
    void OnIntentChanged(const Intent& before, const Intent& after);
    /// Shows the summoner's next level and its price on the card.
    static void ShowNextSummonerLevel(SummonCard* card);
    /// Whether these cards still have to be revealed: none of them is visible, and no animation is running.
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
