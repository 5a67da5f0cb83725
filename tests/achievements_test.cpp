/*
 * Checks how achievements are counted, earned and restored, and how a card of the achievement
 * panel is put together. The first tests run in a world whose game data holds nothing but the
 * achievements they pass in, so goals and amounts can be chosen freely. The later ones use the
 * real content and reach the managers through static functions, which means that the world and the
 * managers must be created before anything else is called. The test of all sixteen achievements
 * plays a single saved game, and each of its steps builds on the stars and counts that the earlier
 * steps have left.
 */
#include <gtest/gtest.h>

#include <set>

#include "ContentFolder.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/MainController.h"
#include "core/UiButtonController.h"
#include "engine/World.h"
#include "engine/interface/UISprite.h"
#include "engine/scene/Templates.h"
#include "menus/AchievementCard.h"
#include "menus/AchievementHandler.h"
#include "menus/AchievementPanel.h"
#include "menus/UiUnitCollectionController.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"
#include "records/PlayerClassType.h"
#include "records/XmlManager.h"
#include "services/AchievementManager.h"
#include "units/HealController.h"
#include "units/StarfallController.h"
#include "units/SummonerController.h"
#include "units/TrapController.h"

namespace {
// The real content has an achievement of this name as well, the one for eight stars, so
// AreCountedFromASavedGame can look it up by the same constant.
constexpr const char* ACHIEVEMENT_NAME = "ach_001";

// The title is derived from the name, so "ach_001" gets "ach_001 title" and a test can tell it
// from the title in an old saved game. Each record is worth 10 points.
GameData::Achievement MakeAchievement(AchievementType type, float goal, const std::string& name = ACHIEVEMENT_NAME) {
    GameData::Achievement record;
    record.model.achievementName = name;
    record.model.achievementDisplayName = name + " title";
    record.model.type = type;
    record.model.achievementGoalCount = goal;
    record.model.achievementPoint = 10;
    return record;
}

/// A game that has only the achievements that are passed to the constructor.
struct GameWithAchievements {
    // Declared before the world and therefore destroyed after it, so the folder exists as long as
    // the world that was given its path.
    ContentFolder content;
    std::unique_ptr<World> world;
    AchievementManager* manager;
    int eventCount = 0;
    // The listener captures `this`, so a game must stay where it was constructed. As the last
    // member, the subscription is destroyed first, while the counter and the world still exist.
    Subscription subscription;

    // The data file is written before the world is created, so the manager finds these records and
    // no others. Init without saved achievements starts all counts from nothing.
    explicit GameWithAchievements(std::vector<GameData::Achievement> records) {
        GameData data;
        data.achievements = std::move(records);
        content.Write("Data/GameData.xml", XmlManager::SerializeObject(data));
        world = std::make_unique<World>(HostEnvironment{.contentFolder = content.path});
        Log::Quiet(true);
        Object* root = Object::Create("Root");
        root->Add<MainController>();
        manager = root->Add<AchievementManager>();
        manager->Init({});
        subscription = manager->OnAchievementAchieved.Listen([this](const AchievementModel&) { ++eventCount; });
    }
};
}  // namespace

// Each case gets a game of its own and plays its steps in order. The number of events must equal
// the number of steps that are reported.
TEST(Achievements, CountByTheirRule) {
    struct Step {
        float amount, expectedCount;
        bool isReported;  // whether the game reports after this step that the player has the achievement
    };
    struct Case {
        AchievementType type;
        float goal;
        std::vector<Step> steps;
        int expectedEventCount;
    };
    using enum AchievementType;
    // One_time sets the count to 1 whatever the amount. Accumulative adds up: 9.5 + 0.4 = 9.9 is
    // still below 10, another 0.5 gives 10.4, which is not cut down to the goal, and later amounts
    // are ignored. Session adds in the same way, 4 + 1 = 5. AlwaysTakeHighest keeps the maximum,
    // so 2 after 3 changes nothing; once the goal of 10 is reached it reports every call, even one
    // with the amount 1, which makes three events.
    const Case cases[] = {
        {One_time, 1, {{0.5f, 1, true}, {7, 1, false}}, 1},
        {Accumulative, 10, {{9.5f, 9.5f, false}, {0.4f, 9.9f, false}, {0.5f, 10.4f, true}, {1, 10.4f, false}}, 1},
        {Session, 5, {{4, 4, false}, {1, 5, true}}, 1},
        {AlwaysTakeHighest, 10, {{3, 3, false}, {2, 3, false}, {12, 12, true}, {1, 12, true}, {15, 15, true}}, 3},
    };
    for (const Case& testCase : cases) {
        GameWithAchievements game({MakeAchievement(testCase.type, testCase.goal)});
        for (const Step& step : testCase.steps) {
            EXPECT_EQ(game.manager->AddAchievementCount(ACHIEVEMENT_NAME, step.amount), step.isReported)
                << ToText(testCase.type);
            // Sums such as 9.5 + 0.4 have no exact binary value, so the counts are compared with a
            // tolerance.
            EXPECT_FLOAT_EQ(game.manager->GetAchievementModel(ACHIEVEMENT_NAME)->achievementCount, step.expectedCount)
                << ToText(testCase.type);
        }
        EXPECT_EQ(game.eventCount, testCase.expectedEventCount) << ToText(testCase.type);
        EXPECT_FALSE(game.manager->AddAchievementCount("ach_099", 1)) << "there is no such achievement";
        // The points are given once, even where AlwaysTakeHighest has reported the achievement
        // three times.
        EXPECT_EQ(game.manager->GetAchievementPoint(), 10);
    }
}

// Both achievements get 4. That is too little for the goal of 5, so EndSession sets the first back
// to 0, while the second has passed its goal of 2 and is left alone.
TEST(Achievements, OfOneBattleStartAgainInTheNext) {
    GameWithAchievements game(
        {MakeAchievement(AchievementType::Session, 5), MakeAchievement(AchievementType::Session, 2, "ach_002")});
    game.manager->StartSession();
    game.manager->AddAchievementCount(ACHIEVEMENT_NAME, 4);
    game.manager->AddAchievementCount("ach_002", 4);
    game.manager->EndSession();
    EXPECT_EQ(game.manager->GetAchievementModel(ACHIEVEMENT_NAME)->achievementCount, 0);
    EXPECT_EQ(game.manager->GetAchievementModel("ach_002")->achievementCount, 4)
        << "an earned achievement keeps its count";
}

TEST(Achievements, OfASavedGameAreBroughtUpToDate) {
    GameWithAchievements game(
        {MakeAchievement(AchievementType::Accumulative, 10), MakeAchievement(AchievementType::One_time, 1, "ach_002")});
    AchievementManager::Achievements savedAchievements;
    // The saved model differs from the game's record in type, goal and title. Only the progress
    // may survive Init: the count and both flags. The achievement stays earned although its count
    // of 3 is below the new goal of 10.
    AchievementModel savedModel = MakeAchievement(AchievementType::Session, 3).model;
    savedModel.achievementDisplayName = "Old title";
    savedModel.achievementCount = 3;
    savedModel.isAchieved = savedModel.isClaimed = true;
    savedAchievements.Add(ACHIEVEMENT_NAME, savedModel);

    game.manager->Init(savedAchievements);
    const AchievementModel& model = *game.manager->GetAchievementModel(ACHIEVEMENT_NAME);
    EXPECT_EQ(model.achievementDisplayName, "ach_001 title");
    EXPECT_EQ(model.achievementGoalCount, 10);
    EXPECT_EQ(model.type, AchievementType::Accumulative);
    EXPECT_EQ(model.achievementCount, 3);
    EXPECT_TRUE(model.isAchieved && model.isClaimed);
    EXPECT_TRUE(game.manager->GetAchievementModel("ach_002")) << "an achievement that is new in the game must be added";

    game.manager->Init({});
    EXPECT_FALSE(game.manager->GetAchievementModel(ACHIEVEMENT_NAME)->isAchieved)
        << "another saved game starts without any";
}

/// Creates a root with all managers that count achievements.
static void CreateManagers() {
    // Callers keep no pointers, because the managers are reached through static functions
    // afterwards. A World must exist before this is called.
    Object* root = Object::Create("Root");
    root->Add<MainController>();
    root->Add<AchievementManager>();
    root->Add<SaveDataController>();
    root->Add<AchievementHandler>();
}

TEST(Achievements, AreCountedFromASavedGame) {
    World world({.contentFolder = CONTENT});
    Log::Quiet(true);
    CreateManagers();
    Templates::Load("Interface/AchievementPanel")->Copy();
    EXPECT_EQ(AchievementPanel::Cards().size(), 16u);

    SaveDataController::LoadGameData(/*slot=*/nullptr, /*slotIndex=*/1);
    AchievementHandler::Init();
    EXPECT_EQ(AchievementPanel::CompletedAchievementCount(), 0);
    // The progress is written directly, without playing a battle, so nothing is counted until the
    // next call of Init. Three levels with 3 stars each make 9.
    for (int level = 0; level < 3; ++level) {
        SceneProgress& progress = *SaveDataController::GetSceneProgress(
            "Level " + std::to_string(level), SceneInfoData::Difficulty::Easy, SceneInfoData::Mode::Story);
        progress.isCompleted = true;
        progress.stars = 3;
    }
    AchievementHandler::Init();
    AchievementHandler::Init();  // must not count the stars a second time
    EXPECT_EQ(AchievementPanel::CompletedAchievementCount(), 1);
    EXPECT_TRUE(AchievementManager::Instance()->GetAchievementModel(ACHIEVEMENT_NAME)->isAchieved)
        << "the player has nine stars, and needs eight";
}

// ---- the game's sixteen achievements; their conditions are in Data/GameData.xml

namespace {
using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;

/// The real game, with a new saved game.
struct NewSavedGame {
    World world{{.contentFolder = CONTENT}};
    // The object of the latest battle, or null before the first one. WinLevel destroys it before
    // it creates the next, so there is one SceneInfoController at a time.
    Object* stage = nullptr;

    // The managers and the unit collection are created before the saved game is loaded, so they
    // are all present when it arrives.
    NewSavedGame() {
        Log::Quiet(true);
        CreateManagers();
        Templates::Load("Interface/UiUnitCollectionController")->Copy();
        SaveDataController::LoadGameData(/*slot=*/nullptr, /*slotIndex=*/1);
    }
    // Goes through the end of a battle without fighting it. Difficulty, mode and level are chosen
    // before the SceneInfoController is added, and the stars are stored before the submit event is
    // sent, so that its listeners find the new result. Levels are numbered from 0.
    void WinLevel(int level, int stars, Difficulty difficulty = Difficulty::Easy, Mode mode = Mode::Story) {
        MainController::Difficulty(difficulty);
        MainController::Mode(mode);
        MainController::NextStageName("Level " + std::to_string(level));
        if (stage) stage->Destroy();
        stage = Object::Create("Stage");
        stage->Add<SceneInfoController>();
        SaveDataController::ChangeStarScores(MainController::NextStageName(), stars);
        GameController::onSubmitStarScores();
        SaveDataController::CheckHardcodedAchievements();  // called when the map opens after a battle
    }
    /// Returns the numbers of the achievements that were earned since the last call, such as "007 009 ".
    std::string TakeNewAchievements() {
        std::string numbers;
        // The name is inserted only if the achievement is earned, because && stops before that
        // otherwise. insert().second is true the first time only, so a name is returned once.
        // substr(4) cuts off "ach_".
        for (const auto& [name, model] : AchievementManager::Instance()->GetAchievements())
            if (model.isAchieved && reportedNames.insert(name).second) numbers += name.substr(4) + " ";
        return numbers;
    }
    std::set<std::string> reportedNames;
};
}  // namespace

TEST(Achievements, EachOfTheSixteenCanBeEarned) {
    NewSavedGame savedGame;
    AchievementManager* manager = AchievementManager::Instance();
    EXPECT_EQ(savedGame.TakeNewAchievements(), "");

    // ---- the Summoner's skills
    TrapController::onTrapExploded(4);
    // 4 and 3 do not add up to the 5 that are needed, since the goal is for a single trap.
    TrapController::onTrapExploded(3);
    EXPECT_EQ(SaveDataController::ActiveSaveSlot()->achProgress->trapKillCount, 3)
        << "the count of the latest trap, not of the best one";
    EXPECT_EQ(savedGame.TakeNewAchievements(), "");
    TrapController::onTrapExploded(5);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "011 ") << "one trap has killed 5 enemies";

    for (int i = 0; i < 19; ++i) HealController::onGhostHealed(1);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "");
    HealController::onGhostHealed(1);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "013 ") << "20 ghosts are healed";

    // The same hits count towards two achievements. The one for a single battle starts again each
    // time and never gets beyond 14, while the other goes on to 6 * 14 = 84.
    for (int battle = 0; battle < 6; ++battle) {
        manager->StartSession();
        StarfallController::onStarfallLanded(14);
        manager->EndSession();
    }
    EXPECT_EQ(savedGame.TakeNewAchievements(), "") << "84 enemies were hit, 14 in each battle";
    // The total is now 84 + 15 = 99, one short of the other achievement, so exactly one number is
    // returned here.
    StarfallController::onStarfallLanded(15);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "016 ") << "15 enemies were hit in one battle";
    StarfallController::onStarfallLanded(1);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "014 ") << "100 enemies were hit";

    // ---- levels and stars
    for (int level = 0; level < 2; ++level) savedGame.WinLevel(level, 3);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "");
    savedGame.WinLevel(2, 1);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "005 ") << "Level 2 is won";
    // Playing a level again replaces its stars by the better result: 3 + 3 + 1 = 7 becomes 3 + 3 +
    // 2 = 8.
    savedGame.WinLevel(2, 2);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "001 ") << "the player has 8 stars";

    // These are 14 victories but only seven different levels, one short of the eight that are
    // needed.
    for (int level = 0; level < 7; ++level) {
        savedGame.WinLevel(level, 1, Difficulty::Easy, Mode::Challenge);
        savedGame.WinLevel(level, 1, Difficulty::Hard, Mode::Challenge);
    }
    EXPECT_EQ(savedGame.TakeNewAchievements(), "") << "a level counts once, whatever the difficulty";
    savedGame.WinLevel(7, 1, Difficulty::Easy, Mode::Challenge);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "004 ") << "8 challenges are won";

    for (int level = 0; level < 9; ++level) savedGame.WinLevel(level, 3, Difficulty::Hard);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "003 ") << "the player has 30 stars";
    savedGame.WinLevel(9, 3, Difficulty::Hard);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "007 009 ") << "10 levels are won on Hard, and Level 9";
    // Level 12 is in both loops: the first wins its challenge and the second wins it with three
    // stars. Level 14 is left out of the second loop, so the achievements for 15 levels and 60
    // stars are not earned yet.
    for (int level = 8; level < 15; ++level) savedGame.WinLevel(level, 1, Difficulty::Easy, Mode::Challenge);
    for (int level = 10; level < 14; ++level) savedGame.WinLevel(level, 3, Difficulty::Hard);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "006 ") << "Level 12 is won with three stars, and its challenge";
    savedGame.WinLevel(14, 3, Difficulty::Hard);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "008 010 ")
        << "15 levels are won on Hard with three stars, and the player has 60 stars";

    // ---- quests and units
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);
    // `auto` makes a list of its own, so the indices below stay valid while quests are claimed.
    const auto quests = SaveDataController::UnlockedQuests();
    for (int i = 0; i < 10; ++i) {
        EXPECT_EQ(savedGame.TakeNewAchievements(), "") << i << " quests are claimed";
        SaveDataController::ClaimCompletedQuest(quests[i]->id);
        SaveDataController::ClaimCompletedQuest(quests[i]->id);  // must not count a second time
    }
    EXPECT_EQ(savedGame.TakeNewAchievements(), "012 ") << "10 quests are claimed";

    using enum PlayerClassType;
    int unitCount = 0;
    std::string newAchievements;
    const auto subscription =
        UiUnitCollectionController::onUnlockedUnit.Listen([&unitCount](int count) { unitCount = count; });
    // It does not matter which recruit brings the count to 20. The texts are collected over the
    // loop, so "015 " must appear in exactly that step and must not come again.
    for (const PlayerClassType recruit : {Paladin, Sentinel, Wizard, Dancer}) {
        SaveDataController::GetUnlockedUnitRecruit(recruit)->owned = true;
        SaveDataController::UpdateUnitEnemyCollection();
        newAchievements += savedGame.TakeNewAchievements();
        EXPECT_EQ(newAchievements, unitCount < 20 ? "" : "015 ") << "the player can use " << unitCount << " units";
    }
    EXPECT_GE(unitCount, 20);

    // ---- a level that was won before, now with Warriors only
    Object* summoner = Object::Create("Summoner");
    summoner->Active(false);
    SummonerController::summoner = summoner->Add<SummonerController>();
    // Each of these two victories breaks one condition: the first has no units, the second has too
    // few stars. The Warrior category is still set when Level 0 is won again, which meets both.
    savedGame.WinLevel(0, 3);  // without any unit
    SummonerController::AddSummonedCategory(UnitCategory::Warrior);
    savedGame.WinLevel(1, 2, Difficulty::Medium);  // with two stars, and three are needed
    EXPECT_EQ(savedGame.TakeNewAchievements(), "");
    savedGame.WinLevel(0, 3);
    EXPECT_EQ(savedGame.TakeNewAchievements(), "002 ");
    EXPECT_EQ(savedGame.reportedNames.size(), 16u);
}

TEST(Achievements, ACardFindsItsPartsByTheirNames) {
    World world({.contentFolder = CONTENT});
    Log::Quiet(true);
    auto* card = Templates::Load("Interface/AchievementCard")->Copy()->Get<AchievementCard>();
    // Pointers to the fields let one loop clear them and another compare them, in the same order.
    Ref<UISprite>* const parts[] = {&card->background,   &card->highlight,   &card->icon,
                                    &card->darkenSprite, &card->sealedLabel, &card->sealedGlow};
    std::vector<UISprite*> originalParts;
    // std::exchange saves the part and leaves the field null, so Reset has to find it again.
    for (Ref<UISprite>* part : parts) originalParts.push_back(std::exchange(*part, nullptr));
    // The text before the blank becomes the id of the card.
    card->object->name = "07 Traps";
    card->Reset();
    for (std::size_t i = 0; i < std::size(parts); ++i) EXPECT_EQ(*parts[i], originalParts[i]) << i;
    EXPECT_EQ(card->id, "07");
}
