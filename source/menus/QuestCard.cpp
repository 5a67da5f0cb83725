#include "menus/QuestCard.h"

#include "core/BatchUIButtonColor.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/UiButtonController.h"
#include "engine/interface/Interface.h"
#include "menus/QuestPanel.h"
#include "menus/QuestReward.h"
#include "menus/TavernPanel.h"
#include "menus/UiLevelCard.h"
#include "menus/UiLevelDetailController.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(QuestCard);

namespace {
// In the order of their enumerations.
constexpr const char* DIFFICULTY_SPRITES[] = {"indicator_easy", "indicator_normal", "indicator_hard"};
constexpr const char* REQUIREMENT_SPRITES[] = {"quest_icon_1star", "quest_icon_2stars", "quest_icon_3stars",
                                               "quest_icon_boss", "quest_icon_challenge"};

/// Returns the title that players see. In "x_Shown text_y" only the middle part is shown; the rest is for the
/// designers.
std::string PlayerVisibleTitle(const std::string& title) {
    const std::vector<std::string> parts = Helper::SplitWithPredefinedSeperators(title);
    return LocalizationManager::GetLocalizedTexts(parts.size() > 1 ? parts[1] : title, ':');
}
}  // namespace

void QuestCard::OnCreated() { claimBtn->onButtonClick.Add(this, &QuestCard::OnClaimBtnClick); }

/// Shows a quest on this card.
void QuestCard::AssignedQuest(const std::string& id) {
    questId = id;
    object->name = "Quest Card - " + id;
    const GameData::Quest& quest = *MainController::GetQuest(id);
    title->text = PlayerVisibleTitle(quest.title);
    Helper::ChangeSprite(difficulty, DIFFICULTY_SPRITES[static_cast<int>(quest.levelDiff)]);
    Helper::ChangeSprite(requirement, REQUIREMENT_SPRITES[static_cast<int>(quest.type)]);
    CheckQuestStatus();  // also tells the saved game that the player has seen the quest
}

void QuestCard::CheckQuestStatus() {
    const SaveSlot::UnlockedQuest& status = *SaveDataController::GetUnlockedQuest(questId);
    newLabel->Enabled(!status.isSeen && !status.completed);
    SaveDataController::SeenQuest(questId);
    UpdateCoinReward(status.completed);
}

/// Shows the coins that the quest pays, and whether the player can claim them.
void QuestCard::UpdateCoinReward(bool isCompleted) {
    beforeCoin->Active(!isCompleted);  // the word "Reward"
    claimCoin->Active(isCompleted);    // the word "Claim"
    claimLabel->Enabled(false);        // the stamp of a claimed quest
    // The first image shows one coin, the second one two coins.
    for (int i = 0; i < static_cast<int>(coins.size()); ++i) coins[i]->Active(i + 1 == RewardCoins());
    object->Get<BatchUIButtonColor>()->EnableAllBatches(true);  // the card gets darker while it is pressed
}

int QuestCard::RewardCoins() const { return MainController::GetQuest(questId)->reward; }

/// Shows the reward of a completed quest. For any other quest, opens the details of its level.
void QuestCard::OnClaimBtnClick() {
    const SaveSlot::UnlockedQuest* status = SaveDataController::GetUnlockedQuest(questId);
    if (!status || status->claimed || !TavernPanel::CanOpenNewUI()) return;
    if (status->completed) {
        MainController::GenericTapSFX(/*soundIndex=*/0);
        QuestReward::Show(this);
        return;
    }
    const GameData::Quest& quest = *MainController::GetQuest(questId);
    UiLevelCard::selectedScene = quest.targetLevel;  // the next line opens the details of this level
    UiLevelDetailController::Open(quest.levelMode, quest.levelDiff);
}

/// Pays the reward, replaces the coins on the card by a stamp, and saves the game.
void QuestCard::Claim() {
    SaveDataController::ClaimCompletedQuest(questId);
    BaseResourceManager::Instance()->AddCoins(RewardCoins());
    claimCoin->Active(false);
    for (Object* coin : coins) coin->Active(false);
    claimLabel->Enabled(true);
    object->Get<BatchUIButtonColor>()->EnableAllBatches(false);  // the card no longer gets darker while it is pressed
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
}

void QuestCard::DisableCard() {
    questId.clear();
    QuestPanel::UnuseQuestCard(this);
    QuestPanel::Reposition();
}
