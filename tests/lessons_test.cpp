#include <gtest/gtest.h>

#include "WholeGame.h"
#include "battle_ui/Lessons.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiGameController.h"
#include "battlefield/SceneInfoController.h"
#include "persistence/SaveDataController.h"
#include "things/ItemController.h"

namespace {
/// A step of the second level's lesson, and the event that ends the step, because the player has done its task.
struct LessonTask {
    Tut1Type step;
    LessonEvent doneEvent;
};
constexpr LessonTask LESSON_TASKS[] = {{Tut1Type::PointAtUpgradeCard, LessonEvent::SpellBookClosed},
                                       {Tut1Type::PointAtDisguisedEnemy, LessonEvent::DisguisedEnemyFound},
                                       {Tut1Type::PointAtProvidedTarget, LessonEvent::TrapReleasedUnits}};

/// The fight of a level that has lessons.
struct LevelWithLessons : WholeGame {
    explicit LevelWithLessons(const char* level) : WholeGame(CONTENT) {
        SaveDataController::LoadGameData(/*slot=*/nullptr, /*slotIndex=*/1);  // begins a new game
        StartFight(level);
    }
};
struct SecondLevel : LevelWithLessons {
    SecondLevel() : LevelWithLessons("Level 1") {}  // the first level is "Level 0"
    /// Moves the camera away from the summoner. A lesson that opens first moves the camera back to her.
    void MoveCameraAway() {
        GameController::CameraFocusTo({GameController::gameController->TerrainWidth() / 2, 0, 0}, 0.1f);
        Run(0.2f);
    }
};
}  // namespace

TEST(Lessons, CloseIfTheirTaskIsDoneBeforeTheCameraArrives) {
    SecondLevel game;
    for (const LessonTask& task : LESSON_TASKS) {
        SCOPED_TRACE(ToText(task.step));
        game.MoveCameraAway();
        Tut1Controller::InitTut(task.step);
        EXPECT_FALSE(Tut1Controller::TutIsOpen(task.step)) << "the lesson must wait for the camera";
        Lessons::Report(task.doneEvent);
        game.Run(2);
        EXPECT_FALSE(Tut1Controller::TutIsOpen(task.step)) << "the lesson would stay open forever";
    }
}

TEST(Lessons, StartAgainInAnotherSavedGame) {
    SecondLevel game;
    Tut1Controller::InitTut(Tut1Type::PointAtLevelUpCard);
    game.Run(2);
    EXPECT_TRUE(Tut1Controller::CanSummonUnit()) << "units can be summoned from this step on";
    SaveDataController::LoadGameData(/*slot=*/nullptr, /*slotIndex=*/2);
    EXPECT_FALSE(Tut1Controller::CanSummonUnit()) << "no lesson has been given in this saved game yet";
}

// An ether is an item that gives mana.
TEST(Lessons, TheEtherCanBeTakenBeforeTheCameraArrives) {
    SecondLevel game;
    ItemController* ether = ItemController::Spawn({}, ItemType::Ether, ItemDropDirection::Right);
    while (!ether->canPickUp) game.MoveCameraAway();  // until the ether has landed
    EXPECT_TRUE(ether->UseItem());
    game.Run(2);
    EXPECT_FALSE(Tut1Controller::TutIsOpen(Tut1Type::PointAtEther)) << "the ether has already been taken";
    EXPECT_TRUE(UiGameController::PanelIsOpen(Panel::PanelType::Tutorial))
        << "the next lesson must explain what mana is for";
}

// A popup hides the open lesson. If the lesson ends before the popup is closed, the lesson must not appear again.
TEST(Lessons, CanEndBeforeAPopupHasPausedTheBattle) {
    LevelWithLessons game("Level 0");
    const auto closePopup = [&game] {
        Input::PressBack();
        game.Run(1);
    };
    closePopup();  // the popup that explains the spell book
    const Tutorial anyPopup = SceneInfoController::ActiveSceneInfo().tutorials.back();
    const auto finishMoveLesson = [] { SummonerController::onWalkResumed(); };
    const auto finishCountdownLesson = [] { Lessons::Report(LessonEvent::WaitingGroupAttacked); };
    for (const auto& [step, finishLesson] :
         {std::pair<Tut0Type, void (*)()>{Tut0Type::PointAtDragToMovePoint, finishMoveLesson},
          {Tut0Type::PointAtEnemyWaveWithTimer, finishCountdownLesson}}) {
        SCOPED_TRACE(ToText(step));
        Tut0Controller::InitTut(step, /*groupName=*/"Group 3_convert");
        TutorialPopups::OpenTutorial(std::make_shared<Tutorial>(anyPopup));
        game.Run(0.1f);
        finishLesson();
        game.Run(1);
        closePopup();
        EXPECT_FALSE(UiGameController::PanelIsOpen(Panel::PanelType::Tut0)) << "the lesson would stay open forever";
    }
}
