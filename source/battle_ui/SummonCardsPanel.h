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

/// The page of cards beside the summoner's book: the deck, or her next level. What cannot be paid is dark.
class SummonCardsPanel final : public CachedTransformObject {
public:
    inline static Ref<SummonCardsPanel> panel;

    // ---- the deck is laid out once a battle, out of sight
    static void SetupSummonCards() { SetupSummonCards(true, NO_CARD); }
    /// Answers the card of that place; those behind it stay as they are.
    static SummonCard* SetupSummonCards(bool disableCardOnSetup, int getId);
    static void SetupUpgradeCard();

    // ---- slots, mana or the page have changed
    static void ResetSummonCards();
    static void ResetUpgradeCard();
    static void DisableAllCards();
    static void ForgetBattle();

    static bool CanSummonFollower(PlayerClassType classType);
    /// Those of a page.
    static std::vector<SummonCard*> ActiveCards(SpellBookState state);
    static SummonCard* GetSummonCard(PlayerClassType classType);
    static SummonCard* UpgradeCard();
    /// The one that the player has in his hand for it, or none.
    static SummonCard* CardOf(const Intent& intent);
    static bool IsAimingToUpgradeSummoner();

    // ---- what glows
    static ParticleHandler* SelectCardParticle();
    static void ShowSummonCardEffect(vec3 position);
    static void HideSummonCardEffect();
    /// Something can be paid while the book is closed.
    static void ShowSpellBookGlow(bool isShow);
    static void ShowSpellBookSprites(bool isShow);
    static UIPanel* PanelComp();

    void OnCreated() override;

private:
    static constexpr int NO_CARD = -1;
    void OnIntent(const Intent& before, const Intent& after);
    static void ShowNextLevel(SummonCard* card);
    /// Whether they are to be revealed.
    static bool AreHidden(const std::vector<Ref<SummonCard>>& cards);

    std::vector<Ref<SummonCard>> summonCards;
    Ref<SummonCard> upgradeCard;
    Ref<ParticleHandler> selectCardParticle;
    vec3 particleOffsetPos{0, -52, 0};
    Ref<Sprite> spellBookGlow;
    Ref<UIPanel> _panelComp;
    DESCRIBE(SummonCardsPanel, (CachedTransformObject), summonCards, upgradeCard, selectCardParticle, particleOffsetPos,
             spellBookGlow)
};
