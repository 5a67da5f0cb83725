#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class UILabel;
class UISprite;
class UiButtonController;

/// A quest on the tavern's wall. A tap leads to its level, or, once that is won, to its reward.
class QuestCard : public CachedTransformObject {
public:
    /// Shows a quest of the slot, which is not new any more then.
    void AssignedQuest(const std::string& id);
    const std::string& AssignedQuest() const { return questId; }
    /// Coins.
    int Reward() const;
    /// Pays the reward, and saves.
    void Claim();
    /// Takes it down.
    void DisableCard();

    void OnCreated() override;

private:
    void CheckQuestStatus();
    void UpdateCoinReward(bool isCompleted);
    void OnClaimBtnClick();

    Ref<UILabel> title;
    Ref<UISprite> difficulty, requirement;
    Ref<UISprite> newLabel, claimLabel;  // badge, and the stamp of what has been claimed
    Ref<UiButtonController> claimBtn;    // the whole card
    Ref<Object> beforeCoin, claimCoin;   // what the coins lie on, before and when the quest is done
    std::vector<Ref<Object>> coins;      // for a reward of 1, 2, 3

    std::string questId;
    DESCRIBE(QuestCard, (CachedTransformObject), title, difficulty, requirement, newLabel, claimLabel, claimBtn,
             beforeCoin, claimCoin, coins, questId)
};
