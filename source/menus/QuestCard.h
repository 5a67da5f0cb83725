#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class UILabel;
class UISprite;
class UiButtonController;

/// The card of a quest in the tavern. A tap opens the quest's level, or shows the reward if the quest is completed.
class QuestCard : public CachedTransformObject {
public:
    /// Makes the card show this quest of the slot, and marks the quest as seen.
    void AssignedQuest(const std::string& id);
    const std::string& AssignedQuest() const { return questId; }
    int RewardCoins() const;
    /// Pays the reward and saves the game.
    void Claim();
    /// Removes the card from the row.
    void DisableCard();

    void OnCreated() override;

private:
    void CheckQuestStatus();
    void UpdateCoinReward(bool isCompleted);
    void OnClaimBtnClick();

    Ref<UILabel> title;
    Ref<UISprite> difficulty, requirement;
    Ref<UISprite> newLabel, claimLabel;  // the badge of a new quest, and the stamp of a claimed one
    Ref<UiButtonController> claimBtn;    // the whole card
    Ref<Object> beforeCoin, claimCoin;   // the plate under the coins: of an open quest, and of a completed one
    std::vector<Ref<Object>> coins;      // the images for a reward of 1, 2 and 3 coins

    std::string questId;
    DESCRIBE(QuestCard, (CachedTransformObject), title, difficulty, requirement, newLabel, claimLabel, claimBtn,
             beforeCoin, claimCoin, coins, questId)
};
