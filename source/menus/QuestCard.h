#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class UILabel;
class UISprite;
class UiButtonController;

/// The card of a quest in the tavern, the screen with quests and units for hire. A tap opens the details of the quest's
/// level, or shows the reward if the quest is completed.
class QuestCard : public CachedTransformObject {
public:
    /// Makes the card show the quest with this id, and marks the quest as seen.
    void AssignedQuest(const std::string& id);
    const std::string& AssignedQuest() const { return questId; }
    int RewardCoins() const;
    /// Pays the coins of the quest's reward to the player, and saves the game.
    void Claim();
    /// Hides the card, and closes the gap in the row of cards.
    void DisableCard();

    void OnCreated() override;

private:
    void CheckQuestStatus();
    void UpdateCoinReward(bool isCompleted);
    void OnClaimBtnClick();

    Ref<UILabel> title;
    Ref<UISprite> difficulty, requirement;
    Ref<UISprite> newLabel;            // badge of a quest that the player has not seen yet
    Ref<UISprite> claimLabel;          // stamp of a quest whose reward has been paid
    Ref<UiButtonController> claimBtn;  // covers the whole card, not only the word "Claim"
    Ref<Object> beforeCoin;            // shown until the quest is completed: the word "Reward"
    Ref<Object> claimCoin;             // shown while the reward can be claimed: the word "Claim" and its background
    std::vector<Ref<Object>> coins;    // pictures of 1, 2 and 3 coins; the card shows the one that fits the reward

    std::string questId;
    DESCRIBE(QuestCard, (CachedTransformObject), title, difficulty, requirement, newLabel, claimLabel, claimBtn,
             beforeCoin, claimCoin, coins, questId)
};
