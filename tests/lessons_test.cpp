#include <gtest/gtest.h>

#include "WholeGame.h"
#include "battle_ui/Lessons.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiGameController.h"
#include "persistence/SaveDataController.h"
#include "things/ItemController.h"

namespace {
struct Hasty {
    Tut1Type step;
    Deed deed;
};
constexpr Hasty HASTY[] = {{Tut1Type::PointAtUpgradeCard, Deed::ClosedBook},
                           {Tut1Type::PointAtDisguisedEnemy, Deed::FoundDisguised},
                           {Tut1Type::PointAtProvidedTarget, Deed::TrapLetGo}};

struct SecondLevel : WholeGame {
    SecondLevel() : WholeGame(CONTENT) {
        SaveDataController::LoadGameData(nullptr, 1);
        Fight("Level 1");
    }
    void LookAway() {
        GameController::CameraFocusTo({GameController::gameController->TerrainWidth() / 2, 0, 0}, 0.1f);
        Run(0.2f);
    }
};
}  // namespace

TEST(Lessons, MayBeDoneBeforeTheCameraHasCome) {
    SecondLevel game;
    for (const Hasty& hasty : HASTY) {
        SCOPED_TRACE(ToText(hasty.step));
        game.LookAway();
        Tut1Controller::InitTut(hasty.step);
        EXPECT_FALSE(Tut1Controller::TutIsOpen(hasty.step)) << "the camera was there";
        Lessons::Did(hasty.deed);
        game.Run(2);
        EXPECT_FALSE(Tut1Controller::TutIsOpen(hasty.step)) << "she would stand there for ever";
    }
}

TEST(Lessons, TheEtherMayBeTakenBeforeTheCameraHasCome) {
    SecondLevel game;
    ItemController* ether = ItemController::Spawn({}, ItemType::Ether, ItemDropDirection::Right);
    while (!ether->canPickUp) game.LookAway();
    EXPECT_TRUE(ether->UseItem());
    game.Run(2);
    EXPECT_FALSE(Tut1Controller::TutIsOpen(Tut1Type::PointAtEther)) << "there is none any more";
    EXPECT_TRUE(UiGameController::PanelIsOpen(Panel::PanelType::Tutorial)) << "it is explained what the mana is for";
}
