#include <gtest/gtest.h>

#include "WholeGame.h"
#include "battle_ui/UiGameOverController.h"
#include "battle_ui/UiVictoryController.h"
#include "battlefield/EndlessModeHandler.h"
#include "engine/sound/Sound.h"
#include "persistence/SaveDataController.h"

// What stays of a battle, whatever the player does at its end.

TEST(Endings, WonStarsAreWrittenBeforeTheyShow) {
    WholeGame game(CONTENT);
    SaveDataController::LoadGameData(nullptr, 1);
    game.Fight("Level 0");
    GameController::IncrementStarScores(2);
    SummonerController::InstantWin();
    while (!UiVictoryController::uiVictory->object->ActiveWithParents()) game.Frame();
    const auto slot = SaveDataController::GetLoadedGameData(1);
    ASSERT_TRUE(slot);
    EXPECT_GE(SaveSlot::GetSceneProgress(slot->sceneProgresses_medium, "Level 0")->stars, 2);
}

TEST(Endings, ARecordIsWrittenBeforeItShows) {
    WholeGame game(CONTENT);
    SaveDataController::LoadGameData(nullptr, 1);
    MainController::SwitchScene("Game");
    MainController::NextStageName("Level 15");
    game.Until([] { return GameController::GameLoaded() && Sound::Music() == "BGM_Battle_Gate"; });
    EndlessModeHandler::Instance()->TotalScore(3850);
    UiGameOverController::Victory();
    const auto slot = SaveDataController::GetLoadedGameData(1);
    ASSERT_TRUE(slot);
    EXPECT_EQ(slot->scores_normal, 3850);
    EXPECT_EQ(Sound::Music(), "") << "the panel has a piece of its own";
}
