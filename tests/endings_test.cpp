#include <gtest/gtest.h>

#include "WholeGame.h"
#include "battle_ui/UiGameOverController.h"
#include "battle_ui/UiVictoryController.h"
#include "battlefield/EndlessModeHandler.h"
#include "engine/device/Device.h"
#include "engine/sound/Sound.h"
#include "menus/MenuController.h"
#include "persistence/SaveDataController.h"

// What the game saves at the end of a battle, even if the player leaves before the result is shown.

namespace {
constexpr const char* ENDLESS_LEVEL = "Level 15";

/// Ways to leave a battle without waiting for its result.
const std::pair<const char*, void (*)()> WAYS_TO_LEAVE[] = {
    {"left", GameController::Quit}, {"restarted", GameController::Restart}, {"closed", Device::PauseForExit}};

/// A game in which the player has chosen a save slot. Only then does the game save when it is closed.
struct GameWithSaveSlot : WholeGame {
    GameWithSaveSlot() : WholeGame(CONTENT) { MenuController::IsLoaded(true); }
    ~GameWithSaveSlot() override { MenuController::IsLoaded(false); }
};
}  // namespace

TEST(Endings, StarsAreSavedBeforeTheyAreShown) {
    WholeGame game(CONTENT);
    SaveDataController::LoadGameData(/*slot=*/nullptr, 1);  // begins a new game in slot 1
    game.StartFight("Level 0");
    GameController::IncrementStarScores(2);
    SummonerController::InstantWin();
    while (!UiVictoryController::uiVictory->object->ActiveWithParents()) game.Frame();
    const auto slot = SaveDataController::GetLoadedGameData(1);
    ASSERT_TRUE(slot);
    EXPECT_GE(SaveSlot::GetSceneProgress(slot->sceneProgresses_medium, "Level 0")->stars, 2);
}

TEST(Endings, AHighScoreIsSavedBeforeItIsShown) {
    WholeGame game(CONTENT);
    SaveDataController::LoadGameData(/*slot=*/nullptr, 1);  // begins a new game in slot 1
    MainController::SwitchScene("Game");
    MainController::NextStageName(ENDLESS_LEVEL);
    game.RunUntil([] { return GameController::GameLoaded() && Sound::Music() == "BGM_Battle_Gate"; });
    EndlessModeHandler::Instance()->TotalScore(3850);
    UiGameOverController::Victory();
    const auto slot = SaveDataController::GetLoadedGameData(1);
    ASSERT_TRUE(slot);
    EXPECT_EQ(slot->scores_normal, 3850);

    EXPECT_EQ(Sound::Music(), "") << "the battle's music must stop when the result panel opens";
    EXPECT_TRUE(Sound::IsPlaying("SFX_Win_Panel"));
    UiGameOverController::uiGameOver->OnQuitBtnClick();
    EXPECT_FALSE(Sound::IsPlaying("SFX_Win_Panel")) << "the sound of the result panel must stop on the way to the map";
}

TEST(Endings, LeavingDuringTheVictoryClipsCountsAsOneWin) {
    GameWithSaveSlot game;
    for (int slot = 0; const auto& [wayName, leaveBattle] : WAYS_TO_LEAVE) {
        SCOPED_TRACE(wayName);
        SaveDataController::LoadGameData(/*slot=*/nullptr, ++slot);  // begins a new game
        int winCount = 0;
        const auto subscription =
            SaveDataController::onBattleWon.Listen([&](const SaveDataController::WonBattle&) { ++winCount; });
        game.StartFight("Level 0");
        GameController::IncrementStarScores(2);
        SummonerController::InstantWin();
        leaveBattle();
        const auto savedGame = SaveDataController::GetLoadedGameData(slot);
        ASSERT_TRUE(savedGame);
        EXPECT_GE(SaveSlot::GetSceneProgress(savedGame->sceneProgresses_medium, "Level 0")->stars, 2);

        // After `PauseForExit`, this test lets the same battle go on. Its victory panel then opens as usual.
        const bool doesBattleGoOn = Device::InBackground();
        Device::InBackground(false);
        game.Run(3);
        EXPECT_EQ(winCount, 1);
        EXPECT_EQ(UiVictoryController::uiVictory->object->ActiveWithParents(), doesBattleGoOn)
            << "the victory panel must not open over the next screen";
    }
}

TEST(Endings, AHighScoreIsSavedHoweverTheEndlessBattleIsLeft) {
    GameWithSaveSlot game;
    SaveDataController::LoadGameData(/*slot=*/nullptr, 1);  // begins a new game in slot 1
    for (int score = 1000; const auto& [wayName, leaveBattle] : WAYS_TO_LEAVE) {
        MainController::SwitchScene("Game");
        MainController::NextStageName(ENDLESS_LEVEL);
        game.RunUntil([] { return GameController::GameLoaded() && Sound::Music() == "BGM_Battle_Gate"; });
        EndlessModeHandler::Instance()->TotalScore(++score);
        MainController::PlayAudio_SoundEffect("SFX_Skill_EmberObelisk");
        leaveBattle();
        EXPECT_EQ(SaveDataController::GetLoadedGameData(1)->scores_normal, score) << wayName;
        game.Run(3);
        const bool doesBattleGoOn = leaveBattle == Device::PauseForExit;  // only in this test
        EXPECT_EQ(Sound::IsPlaying("SFX_Skill_EmberObelisk"), doesBattleGoOn)
            << wayName << ": the sounds of a battle must end with it";
    }
}
