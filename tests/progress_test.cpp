/*
 * Checks how wins, quests, hired units and coins are recorded, and that they survive a restart.
 * The tests of the rules call the functions of Progress on slots and game data made by hand. The
 * tests of saved games create a Game, choose a slot, win levels through SaveDataController and
 * look at the active slot or at the saved file. A slot must be chosen first, because without one
 * nothing is recorded. A restart is a second Game on the same folder, after the first has been
 * destroyed.
 */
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

// The player's progress: levels, stars, quests, units for hire and coins, also after a restart of the game.

using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;
using enum Difficulty;
using enum Mode;

namespace {
/// A start of the game, with its managers but without its screens. The game ends when this object is destroyed.
struct Game {
    // Must be constructed before the constructor's body creates objects. It is destroyed together
    // with the Game, which ends the run.
    World world;
    // The behaviour on the object "Purse". Game does not delete it.
    BaseResourceManager* resources;

    explicit Game(const std::filesystem::path& saves) : world({.contentFolder = CONTENT, .saveFolder = saves}) {
        Log::Quiet(true);
        resources = Object::Create("Purse")->Add<BaseResourceManager>();
        Object* root = Object::Create("Root");
        root->Add<MainController>();
        root->Add<AchievementManager>();
        root->Add<SaveDataController>();
    }
    /// Loads the saved game of a slot as the title screen does. In an empty slot, a new game begins.
    void SelectSlot(int slotIndex) {
        // The same purse serves all slots, so it is emptied before the chosen slot is loaded.
        resources->ResetResources();
        SaveDataController::LoadGameData(SaveDataController::GetLoadedGameData(slotIndex), slotIndex);
    }
    // ChangeStarScores is told neither difficulty nor mode, so both must be set before it is
    // called. They stay set afterwards, and later calls such as GetStarScores depend on them. A
    // call without these arguments switches back to Easy and Story.
    static void WinLevel(const std::string& level, int stars, Difficulty difficulty = Easy, Mode mode = Story) {
        MainController::Difficulty(difficulty);
        MainController::Mode(mode);
        SaveDataController::ChangeStarScores(level, stars);
    }
};

class ProgressTest : public testing::Test {
protected:
    // GoogleTest makes a new fixture for each test, so two games share saves only if they are
    // started within the same test.
    ContentFolder folder;
};

std::string LevelName(int number) { return "Level " + std::to_string(number); }

// Sets all flags, even with 0 stars, because a level can be won without a star. `isCompleted`
// concerns the list that holds the entry, while `levelIsDone` tells that the level was won on some
// difficulty of the mode.
SceneProgress CompletedLevel(const std::string& levelName, int stars) {
    SceneProgress progress;
    progress.sceneName = levelName;
    progress.stars = stars;
    progress.isCompleted = progress.isUnlocked = progress.levelIsDone = true;
    return progress;
}
}  // namespace

// ---- rules

TEST(Rules, StoredProgressFollowsTheListOfLevels) {
    // The first text is the name by which stored progress is found, the second is the one shown to
    // the player, and the last value marks an endless level.
    const std::vector<SceneData> levels = {
        {"A", "Alley", "dark", false}, {"B", "Brook", "wet", true}, {"C", "Cave", "", false}};
    // Shows order, gaps and stars at once: "A1B0C3" means that B is present but has no stars.
    const auto namesAndStars = [](const SaveSlot::Progresses& progresses) {
        std::string text;
        for (const SceneProgress& progress : *progresses) text += progress.sceneName + std::to_string(progress.stars);
        return text;
    };
    // The cases are no list, an empty list, a list without B, a list in another order with a level
    // that the game does not have, and a list with B twice. Each must end with one entry per
    // level, in the order of `levels`.
    const std::pair<SaveSlot::Progresses, const char*> cases[] = {
        {std::nullopt, "A0B0C0"},
        {std::vector<SceneProgress>{}, "A0B0C0"},
        {std::vector{CompletedLevel("A", 1), CompletedLevel("C", 3)}, "A1B0C3"},
        {std::vector{CompletedLevel("C", 3), CompletedLevel("Gone", 2), CompletedLevel("A", 1), CompletedLevel("B", 2)},
         "A1B2C3"},
        {std::vector{CompletedLevel("B", 1), CompletedLevel("B", 2)}, "A0B2C0"},  // the last of two entries counts
    };
    // Each case is copied, because CheckSceneProgresses changes the list in place and the cases
    // are constant.
    for (auto [progresses, expected] : cases) {
        Progress::CheckSceneProgresses(progresses, levels);
        EXPECT_EQ(namesAndStars(progresses), expected);
        EXPECT_EQ((*progresses)[0].sceneNameForDisplay, "Alley");
        EXPECT_TRUE((*progresses)[1].isEndless);
        // In each case, all levels that were stored have stars and were unlocked. They must stay unlocked.
        for (const SceneProgress& progress : *progresses) EXPECT_EQ(progress.isUnlocked, progress.stars > 0);
    }
    // An empty list of levels is not taken to mean that every stored level has been removed.
    // Otherwise the player's progress would be lost.
    SaveSlot::Progresses storedProgresses = std::vector{CompletedLevel("A", 1)};
    Progress::CheckSceneProgresses(storedProgresses, {});
    EXPECT_EQ(namesAndStars(storedProgresses), "A1") << "without a list of levels nothing must be removed";
}

TEST(Rules, ALevelAddedLaterIsUnlockedIfTheOneBeforeItWasWon) {
    GameData::GameSettings settings;
    settings.useLevelUnlock = true;
    settings.unlockLevelFrom = "A";
    SaveSlot slot;
    slot.sceneProgresses = {
        CompletedLevel("A", 1), {}, CompletedLevel("B", 0), {}, {}};  // {}: a level that was added later
    std::vector<SceneProgress>& levels = *slot.sceneProgresses;
    levels[2].isCompleted = false;  // won, but not on Easy
    // The win in A opens the second level. B is open already, and it opens the fourth, because
    // `levelIsDone` counts and not `isCompleted`. The fifth stays locked: the level before it is
    // open but was not won.
    Progress::InitLevelUnlock(slot, settings);
    std::string lockStates;  // "o" for an open level, "-" for a locked one
    for (const SceneProgress& level : levels) lockStates += level.isUnlocked ? "o" : "-";
    EXPECT_EQ(lockStates, "oooo-") << "a win unlocks the next level, but not the one after that";
}

TEST(Rules, StarsAreTheBestOfAllDifficulties) {
    SaveSlot slot;
    // In Story mode, the best results are 2 of {2, 1} for A and 2 of {0, 2} for B. In Challenge
    // mode both reach 3, which counts as 1. This makes 6 from A on. The lists need not hold the
    // same levels: "Before" is only in the first.
    slot.sceneProgresses = {CompletedLevel("Before", 3), CompletedLevel("A", 2), CompletedLevel("B", 0)};
    slot.sceneProgresses_hard = {CompletedLevel("A", 1), CompletedLevel("B", 2)};
    slot.sceneProgresses_ch = {CompletedLevel("A", 0), CompletedLevel("B", 1)};
    slot.sceneProgresses_hard_ch = {CompletedLevel("A", 3), CompletedLevel("B", 3)};
    // AccumulatedStars counts from the given level on, or all levels if there is no such level. Each sum begins with
    // the levels in Story mode. The last two numbers are for A and B in Challenge mode, where a level gives only one
    // star.
    EXPECT_EQ(Progress::AccumulatedStars(slot, "A"), 2 + 2 + 1 + 1);
    // A now has 2, 3 and 1 stars in Story mode. The best is 3, so the sum rises from 6 to 7, and
    // the entry for Medium is not simply added.
    slot.sceneProgresses_medium = {CompletedLevel("A", 3)};
    EXPECT_EQ(Progress::AccumulatedStars(slot, "A"), 3 + 2 + 1 + 1);
    // No level has this name, so "Before" counts too: 3 more than from A on, which makes 10.
    EXPECT_EQ(Progress::AccumulatedStars(slot, "Unknown"), 3 + 3 + 2 + 1 + 1);

    slot.sceneProgresses->back().isEndless = true;
    EXPECT_EQ(Progress::TotalActiveLevels(slot, "A"), 1) << "the endless level B gives no stars, so only A counts";
    // An unknown level gives 0 here, while AccumulatedStars then counts all levels.
    EXPECT_EQ(Progress::TotalActiveLevels(slot, "Unknown"), 0);
}

TEST(Rules, AQuestAsksForItsLevelModeDifficultyAndStars) {
    GameData::Quest quest;
    quest.id = "q";
    quest.targetLevel = "Level 12";
    // This is the lowest difficulty that counts, so a win on Hard completes the quest as well.
    quest.levelDiff = Medium;
    quest.starsReq = 3;
    struct Case {
        const char* level;
        Difficulty difficulty;
        Mode mode;
        int stars;
        bool completesQuest;
    };
    // Each case that fails misses just one condition. The last one also shows that the whole name
    // is compared, because "Level 1" is the beginning of "Level 12".
    const Case cases[] = {{"Level 12", Hard, Story, 3, true},        {"Level 12", Medium, Story, 3, true},
                          {"Level 12", Easy, Story, 3, false},       {"Level 12", Medium, Story, 2, false},
                          {"Level 12", Medium, Challenge, 3, false}, {"Level 1", Hard, Story, 3, false}};
    for (const Case& testCase : cases) {
        // Each case needs a new quest, because one that a former case completed would stay
        // completed.
        SaveSlot::Quests quests = {std::make_shared<SaveSlot::UnlockedQuest>()};
        quests[0]->id = "q";
        Progress::CheckCompletedQuests(quests, {quest}, testCase.level, testCase.difficulty, testCase.mode,
                                       testCase.stars);
        EXPECT_EQ(quests[0]->completed, testCase.completesQuest)
            << testCase.level << " on " << ToText(testCase.difficulty) << " in " << ToText(testCase.mode)
            << " mode with " << testCase.stars << " stars";
    }
}

TEST(Rules, AQuestCountsWinsFromBeforeItWasUnlocked) {
    GameData::Quest quest;
    quest.id = "q";
    quest.targetLevel = "A";
    quest.levelDiff = Medium;
    quest.starsReq = 2;
    // Neither value makes up for the other: three stars on Easy are not enough, and neither is one
    // star on Hard.
    const std::tuple<Difficulty, int, bool> cases[] = {
        {Easy, 3, false}, {Medium, 1, false}, {Medium, 2, true}, {Hard, 1, false}, {Hard, 2, true}};
    for (const auto& [difficulty, stars, isCompleted] : cases) {
        SaveSlot slot;
        // Stores the win in the list of its difficulty only, so the check must also look at the
        // lists above the difficulty that the quest asks for.
        slot.ProgressesOf(difficulty, Story) = {CompletedLevel("A", stars)};
        SaveSlot::Quests quests = {std::make_shared<SaveSlot::UnlockedQuest>()};
        quests[0]->id = "q";
        // CheckCompletedQuests is told about a single win, while this function looks through the
        // wins stored in the slot.
        Progress::CompleteQuestsFromProgress(quests, {quest}, slot);
        EXPECT_EQ(quests[0]->completed, isCompleted) << ToText(difficulty) << " with " << stars << " stars";
    }
}

TEST(Rules, QuestsWithARewardStandFirstAndClaimedOnesLast) {
    std::vector<GameData::Quest> gameQuests;
    SaveSlot::Quests quests;
    // The game's quests get only an id here, which is enough to match them with those of the slot.
    const auto addQuest = [&](const char* id, bool isSeen, bool completed, bool claimed, bool isInGame = true) {
        quests.push_back(
            std::make_shared<SaveSlot::UnlockedQuest>(SaveSlot::UnlockedQuest{id, isSeen, completed, claimed}));
        if (isInGame) gameQuests.emplace_back().id = id;
    };
    // The three values tell whether the quest is seen, completed and claimed.
    addQuest("claimed", true, true, true);
    addQuest("seen", true, false, false);
    addQuest("new", false, false, false);
    addQuest("newer", false, false, false);
    addQuest("reward", false, true, false);
    addQuest("reward too", true, true, false);
    addQuest("not of this game", false, true, false, /*isInGame=*/false);
    // Within a group, the quest added last stands first: "reward too" comes before "reward", and
    // "newer" before "new". An unclaimed reward outweighs whether the quest was seen. A quest that
    // the game does not know is removed, even with a reward waiting.
    Progress::SortUnlockedQuests(quests, gameQuests);
    std::string order;
    for (const auto& quest : quests) order += quest->id + ", ";
    EXPECT_EQ(order, "reward too, reward, newer, new, seen, claimed, ");
}

TEST(Rules, AHiredUnitKeepsItsPrice) {
    GameData::UnitRecruit gameRecruit;  // a recruit is a unit that can be hired
    gameRecruit.classType = PlayerClassType::Paladin;
    gameRecruit.price = 8;  // when the game was saved, the price was 5
    // A unit that is still for hire takes the game's present price of 8. One that was hired for 5
    // stays at 5.
    for (const auto& [isHired, expectedPrice] : {std::pair{false, 8}, {true, 5}}) {
        GameData::UnitRecruit storedRecruit = gameRecruit;
        storedRecruit.price = 5;
        storedRecruit.owned = isHired;
        SaveSlot::Recruits recruits = {std::make_shared<GameData::UnitRecruit>(storedRecruit)};
        Progress::InitUnlockedRecruits(recruits, SaveSlot(), {gameRecruit});
        EXPECT_EQ(recruits[0]->price, expectedPrice);
    }
}

// ---- saved games

TEST_F(ProgressTest, ANewGameIsNotWrittenBeforeItIsSaved) {
    Game game(folder.path);
    EXPECT_FALSE(SaveDataController::ActiveSaveSlot()) << "the player has not chosen a slot yet";
    // Without a slot, neither saving nor winning may fail or write a file.
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    game.WinLevel("Level 0", 3);
    // This file would appear if a missing slot were taken for slot 0.
    EXPECT_FALSE(Files::Exists("GameSlot0.xml"));

    // The slot's previous game has asked the player whether it is too hard. The new game may ask again.
    Preferences::Int("DiffPanelHasOpened_GameSlot2", 1);
    game.SelectSlot(2);
    EXPECT_EQ(SaveDataController::ActiveSaveSlot()->name, "GameSlot2");
    EXPECT_FALSE(Preferences::Has("DiffPanelHasOpened_GameSlot2"));
    EXPECT_EQ(MainController::Difficulty(), Medium);
    EXPECT_TRUE(SaveDataController::LevelIsUnlocked("Level 0", Story));
    // Even the first level opens in Challenge mode only after a win in Story mode.
    EXPECT_FALSE(SaveDataController::LevelIsUnlocked("Level 0", Challenge));
    EXPECT_FALSE(SaveDataController::LevelIsUnlocked("Level 1", Story));
    // Choosing an empty slot begins the game in memory. Only SaveGameData writes the file.
    EXPECT_FALSE(Files::Exists("GameSlot2.xml"));

    // Play time is counted from the choice of the slot, and never twice.
    game.world.Run(2);
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    const std::string savedXml = Files::Read("GameSlot2.xml").value_or("");
    // This list exists but is empty, so it is written as an empty element, unlike the quests
    // below.
    EXPECT_NE(savedXml.find("<usedStaticTriggers />"), std::string::npos);
    EXPECT_EQ(savedXml.find("<unlockedQuests"), std::string::npos)
        << "a list of quests that has never been filled must be left out, not saved as an empty one";
    game.world.Run(1);
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    // The second save may add only the second that has passed since the first: 2 + 1 = 3. Counting
    // again from the choice of the slot would give 2 + 3 = 5.
    EXPECT_NEAR(SaveDataController::GetLoadedGameData(2)->AccumulatedGameTime, 3, 0.01);
    game.world.Run(5);  // not saved, so these seconds are lost when the slot is loaded again
    game.SelectSlot(2);
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    // Loading must also restart the count. With the five lost seconds it would be 8.
    EXPECT_NEAR(SaveDataController::GetLoadedGameData(2)->AccumulatedGameTime, 3, 0.01);
}

TEST_F(ProgressTest, AWinCountsForItsDifficultyAndModeAndUnlocksTheNextLevel) {
    Game game(folder.path);
    game.SelectSlot(1);
    // Declared before the subscriptions, so that the handlers, which refer to these lists, never
    // outlive them.
    std::vector<int> firstWinStars, laterWinStars;
    auto* saveController = SaveDataController::Instance();
    const Subscription firstWins =
        saveController->onLevelComplete.Listen([&](int stars) { firstWinStars.push_back(stars); });
    const Subscription laterWins =
        saveController->onLevelCompleteAgain.Listen([&](int stars) { laterWinStars.push_back(stars); });
    // Returns a copy, so each check sees the state at the time of its call.
    const auto progressOfLevel3 = [](Difficulty difficulty, Mode mode = Story) {
        return *SaveDataController::GetSceneProgress("Level 3", difficulty, mode);
    };

    const std::vector<SceneProgress>& storyLevels = *SaveDataController::GetSceneProgresses(Easy, Story);
    const auto level3 = std::ranges::find(storyLevels, "Level 3", &SceneProgress::sceneName);
    // The names come from the list, because a win unlocks the level that follows in the list,
    // whatever its number is.
    const std::string nextLevel = level3[1].sceneName, levelAfterNext = level3[2].sceneName;

    game.WinLevel("Level 3", 2, Hard);
    // One win on Hard marks the level as done on all three difficulties of Story mode, but as
    // completed only on Hard. Challenge mode keeps its own record.
    EXPECT_TRUE(progressOfLevel3(Easy).levelIsDone && progressOfLevel3(Medium).levelIsDone &&
                progressOfLevel3(Hard).isCompleted);
    EXPECT_FALSE(progressOfLevel3(Easy).isCompleted || progressOfLevel3(Easy, Challenge).levelIsDone);
    EXPECT_TRUE(SaveDataController::LevelIsUnlocked(nextLevel, Story));
    EXPECT_TRUE(SaveDataController::LevelIsUnlocked("Level 3", Challenge));
    EXPECT_FALSE(SaveDataController::LevelIsUnlocked(levelAfterNext, Story));

    // Locked again by hand. Otherwise the check below could not tell whether the next win has
    // unlocked it.
    SaveDataController::GetSceneProgress(nextLevel, Easy, Story)->isUnlocked = false;
    // A win without stars still completes the level on Easy.
    game.WinLevel("Level 3", 0);
    EXPECT_TRUE(progressOfLevel3(Easy).isCompleted);
    EXPECT_FALSE(SaveDataController::LevelIsUnlocked(nextLevel, Story)) << "only the first win unlocks a level";

    // GetStarScores returns the stars for the difficulty and mode of the last win.
    game.WinLevel("Level 3", 5, Hard);
    game.WinLevel("Level 3", 1, Hard);
    // The 5 was stored as 3, and the win with one star that followed did not lower it.
    EXPECT_EQ(SaveDataController::GetStarScores("Level 3"), 3) << "the best result counts, but at most three stars";
    game.WinLevel("Level 3", 3, Medium, Challenge);
    EXPECT_EQ(SaveDataController::GetStarScores("Level 3"), 1);
    // Each difficulty and mode has its own first win: 2 on Hard, 0 on Easy and 1 in Challenge
    // mode, where the 3 became 1. The later wins were both on Hard and gave 5 and 1 stars, but the
    // event reports the stored best, which is 3 each time.
    EXPECT_EQ(firstWinStars, (std::vector{2, 0, 1}));
    EXPECT_EQ(laterWinStars, (std::vector{3, 3}));
    // Three stars for the best result in Story mode and one for Challenge mode.
    EXPECT_EQ(SaveDataController::ActiveSaveSlot()->AccumulatedStars(), 4);

    EXPECT_FALSE(SaveDataController::isGameCompleted());
    game.WinLevel("Level 12", 3, Medium);
    EXPECT_TRUE(SaveDataController::isGameCompleted());
    // The win in Level 12 opens these three levels together, while other wins open just the next
    // level.
    for (int number : {13, 14, 15})
        EXPECT_TRUE(SaveDataController::LevelIsUnlocked(LevelName(number), Story)) << number;

    // After the end of the story, a win in one of the levels that follow it asks the player to rate the game.
    EXPECT_FALSE(SaveDataController::PromptRatingUI("Level 12"));
    EXPECT_TRUE(SaveDataController::PromptRatingUI("Level 14"));
    SaveDataController::ActiveSaveSlot()->hasAskedForRating = true;
    EXPECT_FALSE(SaveDataController::PromptRatingUI("Level 14"));
}

TEST_F(ProgressTest, ARestartRestoresTheProgress) {
    // Puts the progress into one text, so that a single comparison covers all of it and a failure
    // shows what differs.
    const auto describeProgress = [](Game& game) {
        std::set<std::string> quests;  // a set, because loading the game sorts the quests again
        for (const auto& quest : SaveDataController::UnlockedQuests())
            quests.insert(fmt::format("{} {} {} {}", quest->id, quest->isSeen, quest->completed, quest->claimed));
        const SaveSlot& slot = *SaveDataController::ActiveSaveSlot();
        return fmt::format("{} stars of {} levels, {} coins, {} claims, Paladin {}, Sentinel {}, Knight2 {}, {}",
                           slot.AccumulatedStars(), slot.TotalActiveLevels(), game.resources->Coins(),
                           AchievementManager::Instance()->GetAchievementModel("ach_012")->achievementCount,
                           SaveDataController::UnitIsSummonable(PlayerClassType::Paladin),
                           SaveDataController::UnitIsUnlocked(PlayerClassType::Sentinel),
                           SaveDataController::UnitIsSummonable(PlayerClassType::Knight2), fmt::join(quests, ", "));
    };
    // Declared outside the block, because the first game must end before the second starts, and
    // only this text may pass from one to the other.
    std::string progressBefore;
    {
        Game game(folder.path);
        game.SelectSlot(1);
        EXPECT_TRUE(SaveDataController::UnlockedQuests().empty());
        EXPECT_FALSE(SaveDataController::UnitIsUnlocked(PlayerClassType::Paladin));
        // Five levels with three stars each give the 15 stars that are checked at the end.
        for (int number = 0; number < 5; ++number) game.WinLevel(LevelName(number), 3, Medium);

        // The count depends on the quests that the wins have unlocked, so only its change is
        // checked.
        const int questCountBefore = SaveDataController::NotifiableQuestCount();
        SaveDataController::SeenQuest("quest_10");
        EXPECT_EQ(SaveDataController::NotifiableQuestCount(), questCountBefore - 1)
            << "a quest that was seen and has no reward to claim does not count";

        // Claim the rewards as the tavern does. Only the first claim of a completed quest has an effect.
        SaveDataController::ClaimCompletedQuest("quest_10");  // not completed yet
        for (const auto& quest : SaveDataController::UnlockedQuests()) {
            if (!quest->completed) continue;
            SaveDataController::ClaimCompletedQuest(quest->id);
            SaveDataController::ClaimCompletedQuest(quest->id);
            // The caller pays the reward, once for each quest, although the claim is made twice.
            game.resources->AddCoins(SaveDataController::GetGameDataQuest(quest->id)->reward);
        }

        // Hire the Paladin.
        const int earnedCoins = game.resources->Coins();
        // Points to the recruit in the active slot, so setting `owned` below hires the unit at
        // once. The price must be deducted separately.
        GameData::UnitRecruit* paladin = SaveDataController::GetUnlockedUnitRecruit(PlayerClassType::Paladin);
        ASSERT_TRUE(paladin);
        EXPECT_FALSE(SaveDataController::UnitIsSummonable(PlayerClassType::Paladin));
        paladin->owned = true;
        game.resources->DeductCoins(paladin->price);
        EXPECT_EQ(game.resources->Coins(), earnedCoins - paladin->price);
        EXPECT_FALSE(MainController::GameData()->GetRecruit(PlayerClassType::Paladin)->owned)
            << "the Paladin is hired only in this saved game, not in the game data";

        SaveDataController::SaveGameData(/*includeUpgrade=*/false);
        // The slot counts the coins that were ever earned, so paying for the Paladin does not
        // lower this number, although the purse now holds less.
        EXPECT_EQ(SaveDataController::ActiveSaveSlot()->AccumulatedCoins(), earnedCoins);
        // Taken before another slot is chosen, because the text describes the active slot and the
        // purse.
        progressBefore = describeProgress(game);

        // Another slot must not take over anything.
        game.SelectSlot(2);
        // Slot 2 is empty, so it begins with no coins. As it is now the active slot, the restart
        // has to bring back slot 1 from its file.
        EXPECT_EQ(game.resources->Coins(), 0);
        EXPECT_FALSE(SaveDataController::UnitIsUnlocked(PlayerClassType::Paladin));
    }
    Game game(folder.path);
    game.SelectSlot(1);
    EXPECT_EQ(describeProgress(game), progressBefore);
    // Makes sure that the comparison above was not between two empty games.
    EXPECT_TRUE(progressBefore.starts_with("15 stars of ")) << progressBefore;
}

TEST_F(ProgressTest, AUnitHiredRightAfterAStartIsAvailableAtOnce) {
    {
        // This game only earns the right to hire and saves it. The hiring happens after the
        // restart, with no save or load in between.
        Game game(folder.path);
        game.SelectSlot(1);
        game.WinLevel("Level 3", 3);  // the player can now hire the Paladin
        SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    }
    Game game(folder.path);
    game.SelectSlot(1);
    const SaveSlot& slot = *SaveDataController::ActiveSaveSlot();
    EXPECT_FALSE(slot.UnitIsAvailable(PlayerClassType::Paladin));
    SaveDataController::GetUnlockedUnitRecruit(PlayerClassType::Paladin)->owned = true;
    // The answer must follow the recruit's present state. One that was worked out while loading
    // would still be false.
    EXPECT_TRUE(slot.UnitIsAvailable(PlayerClassType::Paladin));
}

TEST_F(ProgressTest, TheEndlessStageKeepsItsBestScores) {
    Game game(folder.path);
    game.SelectSlot(1);
    SaveDataController::ActiveSaveSlot()->scores_normal = 900;  // the best score on Medium, where a new game begins
    auto* endlessMode = Object::Create("Endless")->Add<EndlessModeHandler>();
    // 1200 beats the stored 900, and 1000 must not replace it. Both are followed by a save, so a
    // wrong overwrite would reach the file.
    for (int score : {1200, 1000}) {
        endlessMode->TotalScore(score);
        SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    }
    const auto slot = SaveDataController::GetLoadedGameData(1);
    EXPECT_EQ(slot->scores_normal, 1200);
    // Only the score of the difficulty being played changes.
    EXPECT_EQ(slot->scores, 0);
    EXPECT_EQ(SaveDataController::CurrentEndlessScores(), 1200);
}

TEST_F(ProgressTest, SomeAchievementsAreCountedFromTheSavedGame) {
    Game game(folder.path);
    game.SelectSlot(1);
    // Level 12 is won twice in Story mode, with 2 and 3 stars. The first achievement counts the
    // best result, 3, and not the sum of 5.
    game.WinLevel("Level 12", 2, Easy);
    game.WinLevel("Level 12", 3, Hard);
    game.WinLevel("Level 12", 1, Medium, Challenge);
    game.WinLevel("Level 0", 1, Hard);
    // The counts are taken from the stored progress, so this call must follow the wins.
    SaveDataController::CheckHardcodedAchievements();
    const auto getCount = [](const char* name) {
        return AchievementManager::Instance()->GetAchievementModel(name)->achievementCount;
    };
    EXPECT_EQ(getCount("ach_006"), 4) << "three stars in Level 12, and its challenge";
    EXPECT_EQ(getCount("ach_007"), 2) << "levels won on Hard";
    // Level 0 was also won on Hard, but with one star, so only Level 12 counts.
    EXPECT_EQ(getCount("ach_008"), 1) << "levels won on Hard with three stars";
}

TEST_F(ProgressTest, CoinsAndStarsNeverFallBelowZero) {
    Game game(folder.path);
    BaseResourceManager& resources = *game.resources;
    // Both events write to the same list, so it also shows the order of the reports.
    std::vector<int> reportedAmounts;
    const Subscription starSubscription =
        resources.StarsChangedEventHandler.Listen([&](int amount) { reportedAmounts.push_back(amount); });
    const Subscription coinSubscription =
        resources.OnCoinChangedEventHandler.Listen([&](int amount) { reportedAmounts.push_back(amount); });

    // No frame runs in this test, so the label can follow the stars only through the event.
    auto* label = Object::Create("Stars")->Add<UILabel>();
    label->object->Add<ResourceLabelListener>();

    EXPECT_EQ(resources.Coins(), 0);
    resources.AddCoins(50);
    resources.DeductCoins(80);
    resources.ResetResources();
    // The purse is already empty. If this made it -20, the next 7 coins would give -13 and not 7.
    resources.DeductCoins(20);
    resources.AddCoins(7);
    resources.Stars(-5);
    resources.AddStars(3);
    EXPECT_EQ(label->text, "3");
    resources.DeductStars(10);
    // The coins give 50, 0, 0 and 7, and the stars give 3 and 0. ResetResources and
    // DeductCoins(20) together add just one 0. Stars(-5) reports nothing and leaves the stars at
    // 0, which is why adding 3 gives 3 and not -2.
    EXPECT_EQ(reportedAmounts, (std::vector{50, 0, 0, 7, 3, 0}));
}

// ---- the map

TEST(Map, AnArrangedLevelCardHasItsLevelAndPosition) {
    ContentFolder content;
    // All four references name the same sprite, because the test looks only at the card's level
    // and position.
    content.Write("Card.xml", R"(<Object><Object name="Picture"><UISprite/></Object>
        <UiLevelCard cardSprite="Picture" starSprite="Picture" shadowSprite="Picture" emblem="Picture"/></Object>)");
    content.Write("Map.xml", R"(<Object><ArrangeLevelCards cardTemplate="Card"><cards>
        <Card name="Level 3" pos="4 5 0"/></cards></ArrangeLevelCards></Object>)");
    // Started after both templates have been written, because they are loaded from this folder.
    World world({.contentFolder = content.path});
    Log::Quiet(true);
    const Object* map = Templates::Load("Map")->Copy();
    // The second call must find the card that the first has made. Otherwise there would be two
    // cards for one entry.
    for (int i = 0; i < 2; ++i) map->Get<ArrangeLevelCards>()->ArrangeCards();
    const auto cards = map->AllBelow<UiLevelCard>();
    ASSERT_EQ(cards.size(), 1u) << "the second call must use the card of the first again";
    EXPECT_EQ(cards.front()->LevelName(), "Level 3");
    EXPECT_EQ(cards.front()->object->LocalPosition(), vec3(4, 5, 0));
}
