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
/// A lesson, and the event that reports that the player has done its task.
struct LessonTask {
    Tut1Type lesson;
    LessonEvent doneEvent;
};
constexpr LessonTask LESSON_TASKS[] = {{Tut1Type::PointAtUpgradeCard, LessonEvent::SpellBookClosed},
                                       {Tut1Type::PointAtDisguisedEnemy, LessonEvent::DisguisedEnemyFound},
                                       {Tut1Type::PointAtProvidedTarget, LessonEvent::TrapReleasedUnits}};

/// The fight of a level that has lessons.
struct LevelWithLessons : WholeGame {
    explicit LevelWithLessons(const char* level) : WholeGame(CONTENT) {
        SaveDataController::LoadGameData(nullptr, 1);
        StartFight(level);
    }
};
struct SecondLevel : LevelWithLessons {
    SecondLevel() : LevelWithLessons("Level 1") {}
    void MoveCameraAway() {
        GameController::CameraFocusTo({GameController::gameController->TerrainWidth() / 2, 0, 0}, 0.1f);
        Run(0.2f);
    }
};
}  // namespace

TEST(Lessons, CloseIfTheirTaskIsDoneBeforeTheCameraArrives) {
    SecondLevel game;
    for (const LessonTask& task : LESSON_TASKS) {
        SCOPED_TRACE(ToText(task.lesson));
        game.MoveCameraAway();
        Tut1Controller::InitTut(task.lesson);
        EXPECT_FALSE(Tut1Controller::TutIsOpen(task.lesson)) << "the lesson must wait for the camera";
        Lessons::Report(task.doneEvent);
        game.Run(2);
        EXPECT_FALSE(Tut1Controller::TutIsOpen(task.lesson)) << "the lesson would stay open forever";
    }
}

TEST(Lessons, StartAgainInAnotherSavedGame) {
    SecondLevel game;
    Tut1Controller::InitTut(Tut1Type::PointAtLevelUpCard);
    game.Run(2);
    EXPECT_TRUE(Tut1Controller::CanSummonUnit()) << "units can be summoned from this lesson on";
    SaveDataController::LoadGameData(nullptr, 2);
    EXPECT_FALSE(Tut1Controller::CanSummonUnit()) << "no lesson has been given in this saved game yet";
}

TEST(Lessons, TheEtherCanBeTakenBeforeTheCameraArrives) {
    SecondLevel game;
    ItemController* ether = ItemController::Spawn({}, ItemType::Ether, ItemDropDirection::Right);
    while (!ether->canPickUp) game.MoveCameraAway();
    EXPECT_TRUE(ether->UseItem());
    game.Run(2);
    EXPECT_FALSE(Tut1Controller::TutIsOpen(Tut1Type::PointAtEther)) << "the ether has already been taken";
    EXPECT_TRUE(UiGameController::PanelIsOpen(Panel::PanelType::Tutorial))
        << "the next lesson must explain what mana is for";
}

TEST(Lessons, CanEndBeforeAPopupHasPausedTheBattle) {
    LevelWithLessons game("Level 0");
    const auto closePopup = [&game] {
        Input::PressBack();
        game.Run(1);
    };
    closePopup();  // the popup that explains the spell book
    const Tutorial popup = SceneInfoController::ActiveSceneInfo().tutorials.back();
    const auto finishMoveLesson = [] { SummonerController::onWalkResumed(); };
    const auto finishCountdownLesson = [] { Lessons::Report(LessonEvent::WaitingGroupAttacked); };
    for (const auto& [lesson, finishLesson] :
         {std::pair<Tut0Type, void (*)()>{Tut0Type::PointAtDragToMovePoint, finishMoveLesson},
          {Tut0Type::PointAtEnemyWaveWithTimer, finishCountdownLesson}}) {
        SCOPED_TRACE(ToText(lesson));
        Tut0Controller::InitTut(lesson, "Group 3_convert");
        TutorialPopups::OpenTutorial(std::make_shared<Tutorial>(popup));
        game.Run(0.1f);
        finishLesson();
        game.Run(1);
        closePopup();
        EXPECT_FALSE(UiGameController::PanelIsOpen(Panel::PanelType::Tut0)) << "the lesson would stay open forever";
    }
}
