#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "ContentFolder.h"
#include "battlefield/EndlessModeHandler.h"
#include "core/MainController.h"
#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/interface/UILabel.h"
#include "engine/scene/Templates.h"
#include "menus/ResourceLabelListener.h"
#include "menus/UiLevelCard.h"
#include "menus/spare/ArrangeLevelCards.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"
#include "records/PlayerClassType.h"
#include "services/AchievementManager.h"

// The player's progress: levels, stars, quests, recruits and coins, also after a restart.

using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;
using enum Difficulty;
using enum Mode;

namespace {
/// The game's managers, from a start of the game to its end.
struct Game {
    World world;
    BaseResourceManager* purse;

    explicit Game(const std::filesystem::path& saves) : world({.contentFolder = CONTENT, .saveFolder = saves}) {
        Log::Quiet(true);
        purse = Object::Create("Purse")->Add<BaseResourceManager>();
        Object* root = Object::Create("Root");
        root->Add<MainController>();
        root->Add<AchievementManager>();
        root->Add<SaveDataController>();
    }
    /// Selects a saved game as the title screen does.
    void Choose(int slotIndex) {
        purse->ResetResources();
        SaveDataController::LoadGameData(SaveDataController::GetLoadedGameData(slotIndex), slotIndex);
    }
    static void Win(const std::string& level, int stars, Difficulty difficulty = Easy, Mode mode = Story) {
        MainController::Difficulty(difficulty);
        MainController::Mode(mode);
        SaveDataController::ChangeStarScores(level, stars);
    }
};

class ProgressTest : public testing::Test {
protected:
    ContentFolder folder;
};

std::string Level(int number) { return "Level " + std::to_string(number); }

SceneProgress Reached(const std::string& name, int stars) {
    SceneProgress progress;
    progress.sceneName = name;
    progress.stars = stars;
    progress.isCompleted = progress.isUnlocked = progress.levelIsDone = true;
    return progress;
}
}  // namespace

// ---- rules

TEST(Rules, StoredProgressFollowsTheListOfLevels) {
    const std::vector<SceneData> levels = {
        {"A", "Alley", "dark", false}, {"B", "Brook", "wet", true}, {"C", "Cave", "", false}};
    const auto names = [](const SaveSlot::Progresses& progresses) {
        std::string names;
        for (const SceneProgress& progress : *progresses) names += progress.sceneName + std::to_string(progress.stars);
        return names;
    };
    const std::pair<SaveSlot::Progresses, const char*> cases[] = {
        {std::nullopt, "A0B0C0"},
        {std::vector<SceneProgress>{}, "A0B0C0"},
        {std::vector{Reached("A", 1), Reached("C", 3)}, "A1B0C3"},
        {std::vector{Reached("C", 3), Reached("Gone", 2), Reached("A", 1), Reached("B", 2)}, "A1B2C3"},
        {std::vector{Reached("B", 1), Reached("B", 2)}, "A0B2C0"},
    };
    for (auto [progresses, expected] : cases) {
        Progress::CheckSceneProgresses(progresses, levels);
        EXPECT_EQ(names(progresses), expected);
        EXPECT_EQ((*progresses)[0].sceneNameForDisplay, "Alley");
        EXPECT_TRUE((*progresses)[1].isEndless);
        for (const SceneProgress& progress : *progresses) EXPECT_EQ(progress.isUnlocked, progress.stars > 0);
    }
    SaveSlot::Progresses kept = std::vector{Reached("A", 1)};
    Progress::CheckSceneProgresses(kept, {});
    EXPECT_EQ(names(kept), "A1") << "without a list of levels nothing must be removed";
}

TEST(Rules, ALevelAddedLaterIsUnlockedIfAnEarlierOneWasWon) {
    GameData::GameSettings settings;
    settings.useLevelUnlock = true;
    settings.unlockLevelFrom = "A";
    SaveSlot slot;
    slot.sceneProgresses = {Reached("A", 1), {}, Reached("B", 0), {}, {}};
    std::vector<SceneProgress>& levels = *slot.sceneProgresses;
    levels[2].isCompleted = false;  // won, but not on Easy
    Progress::InitLevelUnlock(slot, settings);
    std::string open;
    for (const SceneProgress& level : levels) open += level.isUnlocked ? "o" : "-";
    EXPECT_EQ(open, "oooo-");
}

TEST(Rules, StarsAreTheBestOfAllDifficulties) {
    SaveSlot slot;
    slot.sceneProgresses = {Reached("Before", 3), Reached("A", 2), Reached("B", 0)};
    slot.sceneProgresses_hard = {Reached("A", 1), Reached("B", 2)};
    slot.sceneProgresses_ch = {Reached("A", 0), Reached("B", 1)};
    slot.sceneProgresses_hard_ch = {Reached("A", 3), Reached("B", 3)};
    EXPECT_EQ(Progress::AccumulatedStars(slot, "A"), 2 + 2 + 1 + 1);
    slot.sceneProgresses_medium = {Reached("A", 3)};
    EXPECT_EQ(Progress::AccumulatedStars(slot, "A"), 3 + 2 + 1 + 1);
    EXPECT_EQ(Progress::AccumulatedStars(slot, "Unknown"), 3 + 3 + 2 + 1 + 1);

    slot.sceneProgresses->back().isEndless = true;
    EXPECT_EQ(Progress::TotalActiveLevels(slot, "A"), 1);
    EXPECT_EQ(Progress::TotalActiveLevels(slot, "Unknown"), 0);
}

TEST(Rules, AQuestAsksForItsLevelModeDifficultyAndStars) {
    GameData::Quest asked;
    asked.id = "q";
    asked.targetLevel = "Level 12";
    asked.levelDiff = Medium;
    asked.starsReq = 3;
    struct Case {
        const char* level;
        Difficulty difficulty;
        Mode mode;
        int stars;
        bool completes;
    };
    const Case cases[] = {{"Level 12", Hard, Story, 3, true},        {"Level 12", Medium, Story, 3, true},
                          {"Level 12", Easy, Story, 3, false},       {"Level 12", Medium, Story, 2, false},
                          {"Level 12", Medium, Challenge, 3, false}, {"Level 1", Hard, Story, 3, false}};
    for (const Case& each : cases) {
        SaveSlot::Quests quests = {std::make_shared<SaveSlot::UnlockedQuest>()};
        quests[0]->id = "q";
        Progress::CheckCompletedQuests(quests, {asked}, each.level, each.difficulty, each.mode, each.stars);
        EXPECT_EQ(quests[0]->completed, each.completes) << each.level << " with " << each.stars;
    }
}

TEST(Rules, AQuestCountsWinsFromBeforeItWasUnlocked) {
    GameData::Quest asked;
    asked.id = "q";
    asked.targetLevel = "A";
    asked.levelDiff = Medium;
    asked.starsReq = 2;
    const std::tuple<Difficulty, int, bool> cases[] = {
        {Easy, 3, false}, {Medium, 1, false}, {Medium, 2, true}, {Hard, 1, false}, {Hard, 2, true}};
    for (const auto& [difficulty, stars, isEarned] : cases) {
        SaveSlot slot;
        slot.ProgressesOf(difficulty, Story) = {Reached("A", stars)};
        SaveSlot::Quests quests = {std::make_shared<SaveSlot::UnlockedQuest>()};
        quests[0]->id = "q";
        Progress::CompleteQuestsFromProgress(quests, {asked}, slot);
        EXPECT_EQ(quests[0]->completed, isEarned) << ToText(difficulty) << " with " << stars;
    }
}

TEST(Rules, QuestsWithARewardStandFirstAndClaimedOnesLast) {
    std::vector<GameData::Quest> all;
    SaveSlot::Quests quests;
    const auto add = [&](const char* id, bool isSeen, bool completed, bool claimed, bool known = true) {
        quests.push_back(
            std::make_shared<SaveSlot::UnlockedQuest>(SaveSlot::UnlockedQuest{id, isSeen, completed, claimed}));
        if (known) all.emplace_back().id = id;
    };
    add("claimed", true, true, true);
    add("seen", true, false, false);
    add("new", false, false, false);
    add("newer", false, false, false);
    add("reward", false, true, false);
    add("reward too", true, true, false);
    add("not of this game", false, true, false, false);
    Progress::SortUnlockedQuests(quests, all);
    std::string order;
    for (const auto& quest : quests) order += quest->id + ", ";
    EXPECT_EQ(order, "reward too, reward, newer, new, seen, claimed, ");
}

TEST(Rules, AHiredUnitKeepsItsPrice) {
    GameData::UnitRecruit now;
    now.classType = PlayerClassType::Paladin;
    now.price = 8;
    for (const auto& [isHired, price] : {std::pair{false, 8}, {true, 5}}) {
        GameData::UnitRecruit stored = now;
        stored.price = 5;
        stored.owned = isHired;
        SaveSlot::Recruits recruits = {std::make_shared<GameData::UnitRecruit>(stored)};
        Progress::InitUnlockedRecruits(recruits, SaveSlot(), {now});
        EXPECT_EQ(recruits[0]->price, price);
    }
}

// ---- saved games

TEST_F(ProgressTest, ANewGameIsNotWrittenBeforeItIsSaved) {
    Game game(folder.path);
    EXPECT_FALSE(SaveDataController::ActiveSaveSlot());
    SaveDataController::SaveGameData(false);
    game.Win("Level 0", 3);
    EXPECT_FALSE(Files::Exists("GameSlot0.xml"));

    Preferences::Int("DiffPanelHasOpened_GameSlot2", 1);
    game.Choose(2);
    EXPECT_EQ(SaveDataController::ActiveSaveSlot()->name, "GameSlot2");
    EXPECT_FALSE(Preferences::Has("DiffPanelHasOpened_GameSlot2"));
    EXPECT_EQ(MainController::Difficulty(), Medium);
    EXPECT_TRUE(SaveDataController::LevelIsUnlocked("Level 0", Story));
    EXPECT_FALSE(SaveDataController::LevelIsUnlocked("Level 0", Challenge));
    EXPECT_FALSE(SaveDataController::LevelIsUnlocked("Level 1", Story));
    EXPECT_FALSE(Files::Exists("GameSlot2.xml"));

    // Play time is counted from the choice of the slot, and never twice.
    game.world.Run(2);
    SaveDataController::SaveGameData(false);
    const std::string file = Files::Read("GameSlot2.xml").value_or("");
    EXPECT_NE(file.find("<usedStaticTriggers />"), std::string::npos);
    EXPECT_EQ(file.find("<unlockedQuests"), std::string::npos)
        << "the list of quests is missing, which differs from an empty one";
    game.world.Run(1);
    SaveDataController::SaveGameData(false);
    EXPECT_NEAR(SaveDataController::GetLoadedGameData(2)->AccumulatedGameTime, 3, 0.01);
    game.world.Run(5);
    game.Choose(2);
    SaveDataController::SaveGameData(false);
    EXPECT_NEAR(SaveDataController::GetLoadedGameData(2)->AccumulatedGameTime, 3, 0.01);
}

TEST_F(ProgressTest, AWinCountsForItsDifficultyAndModeAndUnlocksTheNextLevel) {
    Game game(folder.path);
    game.Choose(1);
    std::vector<int> first, again;
    auto* saves = SaveDataController::Instance();
    const Subscription one = saves->onLevelComplete.Listen([&](int stars) { first.push_back(stars); });
    const Subscription other = saves->onLevelCompleteAgain.Listen([&](int stars) { again.push_back(stars); });
    const auto level = [](Difficulty difficulty, Mode mode = Story) {
        return *SaveDataController::GetSceneProgress("Level 3", difficulty, mode);
    };

    const std::vector<SceneProgress>& story = *SaveDataController::GetSceneProgresses(Easy, Story);
    const auto place = std::ranges::find(story, "Level 3", &SceneProgress::sceneName);
    const std::string next = place[1].sceneName, later = place[2].sceneName;

    game.Win("Level 3", 2, Hard);
    EXPECT_TRUE(level(Easy).levelIsDone && level(Medium).levelIsDone && level(Hard).isCompleted);
    EXPECT_FALSE(level(Easy).isCompleted || level(Easy, Challenge).levelIsDone);
    EXPECT_TRUE(SaveDataController::LevelIsUnlocked(next, Story));
    EXPECT_TRUE(SaveDataController::LevelIsUnlocked("Level 3", Challenge));
    EXPECT_FALSE(SaveDataController::LevelIsUnlocked(later, Story));

    SaveDataController::GetSceneProgress(next, Easy, Story)->isUnlocked = false;
    game.Win("Level 3", 0);
    EXPECT_TRUE(level(Easy).isCompleted);
    EXPECT_FALSE(SaveDataController::LevelIsUnlocked(next, Story)) << "only the first win unlocks a level";
    game.Win("Level 3", 5, Hard);
    game.Win("Level 3", 1, Hard);
    EXPECT_EQ(SaveDataController::GetStarScores("Level 3"), 3);
    game.Win("Level 3", 3, Medium, Challenge);
    EXPECT_EQ(SaveDataController::GetStarScores("Level 3"), 1);
    EXPECT_EQ(first, (std::vector{2, 0, 1}));
    EXPECT_EQ(again, (std::vector{3, 3}));
    EXPECT_EQ(SaveDataController::ActiveSaveSlot()->AccumulatedStars(), 4);

    EXPECT_FALSE(SaveDataController::isGameCompleted());
    game.Win("Level 12", 3, Medium);
    EXPECT_TRUE(SaveDataController::isGameCompleted());
    for (int number : {13, 14, 15}) EXPECT_TRUE(SaveDataController::LevelIsUnlocked(Level(number), Story)) << number;
    EXPECT_FALSE(SaveDataController::PromptRatingUI("Level 12"));
    EXPECT_TRUE(SaveDataController::PromptRatingUI("Level 14"));
    SaveDataController::ActiveSaveSlot()->hasAskedForRating = true;
    EXPECT_FALSE(SaveDataController::PromptRatingUI("Level 14"));
}

TEST_F(ProgressTest, ARestartRestoresTheProgress) {
    const auto told = [](Game& game) {
        std::set<std::string> quests;  // a set, since claimed quests move to the end only later
        for (const auto& quest : SaveDataController::UnlockedQuests())
            quests.insert(fmt::format("{} {} {} {}", quest->id, quest->isSeen, quest->completed, quest->claimed));
        const SaveSlot& slot = *SaveDataController::ActiveSaveSlot();
        return fmt::format("{} stars of {} levels, {} coins, {} claims, Paladin {}, Sentinel {}, Knight2 {}, {}",
                           slot.AccumulatedStars(), slot.TotalActiveLevels(), game.purse->Coins(),
                           AchievementManager::Instance()->GetAchievementModel("ach_012")->achievementCount,
                           SaveDataController::UnitIsSummonable(PlayerClassType::Paladin),
                           SaveDataController::UnitIsUnlocked(PlayerClassType::Sentinel),
                           SaveDataController::UnitIsSummonable(PlayerClassType::Knight2), fmt::join(quests, ", "));
    };
    std::string before;
    {
        Game game(folder.path);
        game.Choose(1);
        EXPECT_TRUE(SaveDataController::UnlockedQuests().empty());
        EXPECT_FALSE(SaveDataController::UnitIsUnlocked(PlayerClassType::Paladin));
        for (int number = 0; number < 5; ++number) game.Win(Level(number), 3, Medium);

        const int alerts = SaveDataController::NotifiableQuestCount();
        SaveDataController::SeenQuest("quest_10");
        EXPECT_EQ(SaveDataController::NotifiableQuestCount(), alerts - 1)
            << "a quest that was seen and has no reward to claim does not count";

        // Claims the rewards as the tavern does.
        SaveDataController::ClaimCompletedQuest("quest_10");
        for (const auto& quest : SaveDataController::UnlockedQuests()) {
            if (!quest->completed) continue;
            SaveDataController::ClaimCompletedQuest(quest->id);
            SaveDataController::ClaimCompletedQuest(quest->id);
            game.purse->AddCoins(SaveDataController::GetGameDataQuest(quest->id)->reward);
        }
        const int earned = game.purse->Coins();
        GameData::UnitRecruit* paladin = SaveDataController::GetUnlockedUnitRecruit(PlayerClassType::Paladin);
        ASSERT_TRUE(paladin);
        EXPECT_FALSE(SaveDataController::UnitIsSummonable(PlayerClassType::Paladin));
        paladin->owned = true;
        game.purse->DeductCoins(paladin->price);
        EXPECT_EQ(game.purse->Coins(), earned - paladin->price);
        EXPECT_FALSE(MainController::GameData()->GetRecruit(PlayerClassType::Paladin)->owned)
            << "only this saved game has the Paladin";

        SaveDataController::SaveGameData(false);
        EXPECT_EQ(SaveDataController::ActiveSaveSlot()->AccumulatedCoins(), earned);
        before = told(game);
        game.Choose(2);
        EXPECT_EQ(game.purse->Coins(), 0);
        EXPECT_FALSE(SaveDataController::UnitIsUnlocked(PlayerClassType::Paladin));
    }
    Game game(folder.path);
    game.Choose(1);
    EXPECT_EQ(told(game), before);
    EXPECT_TRUE(before.starts_with("15 stars of ")) << before;
}

TEST_F(ProgressTest, AUnitHiredRightAfterAStartIsAvailableAtOnce) {
    {
        Game game(folder.path);
        game.Choose(1);
        game.Win("Level 3", 3);
        SaveDataController::SaveGameData(false);
    }
    Game game(folder.path);
    game.Choose(1);
    const SaveSlot& slot = *SaveDataController::ActiveSaveSlot();
    EXPECT_FALSE(slot.UnitIsAvailable(PlayerClassType::Paladin));
    SaveDataController::GetUnlockedUnitRecruit(PlayerClassType::Paladin)->owned = true;
    EXPECT_TRUE(slot.UnitIsAvailable(PlayerClassType::Paladin));
}

TEST_F(ProgressTest, TheEndlessStageKeepsItsBestScores) {
    Game game(folder.path);
    game.Choose(1);
    SaveDataController::ActiveSaveSlot()->scores_normal = 900;
    auto* endless = Object::Create("Endless")->Add<EndlessModeHandler>();
    for (int score : {1200, 1000}) {
        endless->TotalScore(score);
        SaveDataController::SaveGameData(false);
    }
    const auto slot = SaveDataController::GetLoadedGameData(1);
    EXPECT_EQ(slot->scores_normal, 1200);
    EXPECT_EQ(slot->scores, 0);
    EXPECT_EQ(SaveDataController::CurrentEndlessScores(), 1200);
}

TEST_F(ProgressTest, SomeAchievementsAreCountedFromTheSavedGame) {
    Game game(folder.path);
    game.Choose(1);
    game.Win("Level 12", 2, Easy);
    game.Win("Level 12", 3, Hard);
    game.Win("Level 12", 1, Medium, Challenge);
    game.Win("Level 0", 1, Hard);
    SaveDataController::CheckHardcodedAchievements();
    const auto count = [](const char* name) {
        return AchievementManager::Instance()->GetAchievementModel(name)->achievementCount;
    };
    EXPECT_EQ(count("ach_006"), 4);
    EXPECT_EQ(count("ach_007"), 2);
    EXPECT_EQ(count("ach_008"), 1);
}

TEST_F(ProgressTest, CoinsAndStarsNeverFallBelowZero) {
    Game game(folder.path);
    BaseResourceManager& purse = *game.purse;
    std::vector<int> told;
    const Subscription stars = purse.StarsChangedEventHandler.Listen([&](int amount) { told.push_back(amount); });
    const Subscription coins = purse.OnCoinChangedEventHandler.Listen([&](int amount) { told.push_back(amount); });

    auto* label = Object::Create("Stars")->Add<UILabel>();
    label->object->Add<ResourceLabelListener>();

    EXPECT_EQ(purse.Coins(), 0);
    purse.AddCoins(50);
    purse.DeductCoins(80);
    purse.ResetResources();
    purse.DeductCoins(20);
    purse.AddCoins(7);
    purse.Stars(-5);
    purse.AddStars(3);
    EXPECT_EQ(label->text, "3");
    purse.DeductStars(10);
    EXPECT_EQ(told, (std::vector{50, 0, 0, 7, 3, 0}));
}

// ---- the map

TEST(Map, AnArrangedLevelCardHasItsLevelAndPosition) {
    ContentFolder content;
    content.Write("Card.xml", R"(<Object><Object name="Picture"><UISprite/></Object>
        <UiLevelCard cardSprite="Picture" starSprite="Picture" shadowSprite="Picture" emblem="Picture"/></Object>)");
    content.Write("Map.xml", R"(<Object><ArrangeLevelCards cardTemplate="Card"><cards>
        <Card name="Level 3" pos="4 5 0"/></cards></ArrangeLevelCards></Object>)");
    World world({.contentFolder = content.path});
    Log::Quiet(true);
    const Object* map = Templates::Load("Map")->Copy();
    for (int i = 0; i < 2; ++i) map->Get<ArrangeLevelCards>()->ArrangeCards();
    const auto cards = map->AllBelow<UiLevelCard>();
    ASSERT_EQ(cards.size(), 1u);
    EXPECT_EQ(cards.front()->LevelName(), "Level 3");
    EXPECT_EQ(cards.front()->object->LocalPosition(), vec3(4, 5, 0));
}
