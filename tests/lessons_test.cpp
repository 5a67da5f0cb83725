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
struct Hasty {
    Tut1Type step;
    LessonEvent deed;
};
constexpr Hasty HASTY[] = {{Tut1Type::PointAtUpgradeCard, LessonEvent::SpellBookClosed},
                           {Tut1Type::PointAtDisguisedEnemy, LessonEvent::DisguisedEnemyFound},
                           {Tut1Type::PointAtProvidedTarget, LessonEvent::TrapReleasedUnits}};

struct TaughtLevel : WholeGame {
    explicit TaughtLevel(const char* level) : WholeGame(CONTENT) {
        SaveDataController::LoadGameData(nullptr, 1);
        Fight(level);
    }
};
struct SecondLevel : TaughtLevel {
    SecondLevel() : TaughtLevel("Level 1") {}
    void LookAway() {
        GameController::CameraFocusTo({GameController::gameController->TerrainWidth() / 2, 0, 0}, 0.1f);
        Run(0.2f);
    }
};
}  // namespace

TEST(Lessons, CloseIfTheirTaskIsDoneBeforeTheCameraArrives) {
    SecondLevel game;
    for (const Hasty& hasty : HASTY) {
        SCOPED_TRACE(ToText(hasty.step));
        game.LookAway();
        Tut1Controller::InitTut(hasty.step);
        EXPECT_FALSE(Tut1Controller::TutIsOpen(hasty.step)) << "the lesson must wait for the camera";
        Lessons::Report(hasty.deed);
        game.Run(2);
        EXPECT_FALSE(Tut1Controller::TutIsOpen(hasty.step)) << "the lesson would stay open forever";
    }
}

TEST(Lessons, StartAgainInAnotherSavedGame) {
    SecondLevel game;
    Tut1Controller::InitTut(Tut1Type::PointAtLevelUpCard);
    game.Run(2);
    EXPECT_TRUE(Tut1Controller::CanSummonUnit());
    SaveDataController::LoadGameData(nullptr, 2);
    EXPECT_FALSE(Tut1Controller::CanSummonUnit()) << "no lesson has been given in this saved game yet";
}

TEST(Lessons, TheEtherCanBeTakenBeforeTheCameraArrives) {
    SecondLevel game;
    ItemController* ether = ItemController::Spawn({}, ItemType::Ether, ItemDropDirection::Right);
    while (!ether->canPickUp) game.LookAway();
    EXPECT_TRUE(ether->UseItem());
    game.Run(2);
    EXPECT_FALSE(Tut1Controller::TutIsOpen(Tut1Type::PointAtEther)) << "the ether has already been taken";
    EXPECT_TRUE(UiGameController::PanelIsOpen(Panel::PanelType::Tutorial))
        << "the next lesson must explain what mana is for";
}

TEST(Lessons, CanEndBeforeAPopupHasPausedTheBattle) {
    TaughtLevel game("Level 0");
    const auto closePopup = [&game] {
        Input::PressBack();
        game.Run(1);
    };
    closePopup();  // the popup that explains the book
    const Tutorial notice = SceneInfoController::ActiveSceneInfo().tutorials.back();
    const auto endsMove = [] { SummonerController::onWalkResumed(); };
    const auto endsRing = [] { Lessons::Report(LessonEvent::WaitingGroupAttacked); };
    for (const auto& [step, end] : {std::pair<Tut0Type, void (*)()>{Tut0Type::PointAtDragToMovePoint, endsMove},
                                    {Tut0Type::PointAtEnemyWaveWithTimer, endsRing}}) {
        SCOPED_TRACE(ToText(step));
        Tut0Controller::InitTut(step, "Group 3_convert");
        TutorialPopups::OpenTutorial(std::make_shared<Tutorial>(notice));
        game.Run(0.1f);
        end();
        game.Run(1);
        closePopup();
        EXPECT_FALSE(UiGameController::PanelIsOpen(Panel::PanelType::Tut0)) << "the lesson would stay open forever";
    }
}
