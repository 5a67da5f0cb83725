#include <gtest/gtest.h>

#include "WholeGame.h"
#include "battle_ui/UiGameOverController.h"
#include "battle_ui/UiVictoryController.h"
#include "battlefield/EndlessModeHandler.h"
#include "engine/device/Device.h"
#include "engine/sound/Sound.h"
#include "menus/MenuController.h"
#include "persistence/SaveDataController.h"

// What is saved of a battle, whatever the player does at its end.

namespace {
/// Ways to leave a battle without waiting for its result.
const std::pair<const char*, void (*)()> WAYS_TO_LEAVE[] = {
    {"left", GameController::Quit}, {"restarted", GameController::Restart}, {"closed", Device::PauseForExit}};

/// A game in which the player has chosen a saved game.
struct PlayedGame : WholeGame {
    PlayedGame() : WholeGame(CONTENT) { MenuController::IsLoaded(true); }
    ~PlayedGame() override { MenuController::IsLoaded(false); }
};
}  // namespace

TEST(Endings, StarsAreSavedBeforeTheyAreShown) {
    WholeGame game(CONTENT);
    SaveDataController::LoadGameData(nullptr, 1);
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
    SaveDataController::LoadGameData(nullptr, 1);
    MainController::SwitchScene("Game");
    MainController::NextStageName("Level 15");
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
    PlayedGame game;
    for (int slot = 0; const auto& [wayName, leaveBattle] : WAYS_TO_LEAVE) {
        SCOPED_TRACE(wayName);
        SaveDataController::LoadGameData(nullptr, ++slot);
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
        const bool isClosed = Device::InBackground();
        Device::InBackground(false);
        game.Run(3);
        EXPECT_EQ(winCount, 1);
        EXPECT_EQ(UiVictoryController::uiVictory->object->ActiveWithParents(), isClosed)
            << "the victory panel must not open over the next screen";
    }
}

TEST(Endings, AHighScoreIsSavedHoweverTheEndlessBattleIsLeft) {
    PlayedGame game;
    SaveDataController::LoadGameData(nullptr, 1);
    for (int score = 1000; const auto& [wayName, leaveBattle] : WAYS_TO_LEAVE) {
        MainController::SwitchScene("Game");
        MainController::NextStageName("Level 15");
        game.RunUntil([] { return GameController::GameLoaded() && Sound::Music() == "BGM_Battle_Gate"; });
        EndlessModeHandler::Instance()->TotalScore(++score);
        MainController::PlayAudio_SoundEffect("SFX_Skill_EmberObelisk");
        leaveBattle();
        EXPECT_EQ(SaveDataController::GetLoadedGameData(1)->scores_normal, score) << wayName;
        game.Run(3);
        EXPECT_EQ(Sound::IsPlaying("SFX_Skill_EmberObelisk"), leaveBattle == Device::PauseForExit) << wayName;
    }
}
