#include <gtest/gtest.h>

#include "WholeGame.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/TutorialPopups.h"
#include "battle_ui/UiCardUnlockController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiSettingController.h"
#include "battle_ui/UiSpellBookController.h"
#include "battlefield/Intent.h"
#include "engine/draw/Camera.h"
#include "engine/input/Collider.h"
#include "engine/sound/Sound.h"
#include "persistence/SaveDataController.h"
#include "records/PlayerClassType.h"
#include "records/Tutorial.h"

namespace {
using PanelType = Panel::PanelType;

struct Window {
    PanelType type;
    void (*open)();
    const char* wayOut;  // the button that closes the window
};
const Window WINDOWS[] = {
    {PanelType::CardUnlock, [] { UiCardUnlockController::Open(PlayerClassType::Cleric); }, "CardUnlock/Touch"},
    {PanelType::Tutorial,
     [] {
         auto popup = std::make_shared<Tutorial>();
         popup->type = TutorialType::Info;
         popup->tutDetails.emplace_back();
         TutorialPopups::OpenTutorial(popup);
     },
     "Tutorial/Info/Close"},
    {PanelType::Setting, &MainController::PauseGame, "Setting/Container/Resume"}};

/// A fight in which the test closes all visible windows by touch.
struct Fingers : WholeGame {
    Fingers() : WholeGame(CONTENT) {
        SaveDataController::LoadGameData(nullptr, 1);
        Fight("Level 3");
    }
    void CloseWhatIsSeen() {
        for (const Window& window : WINDOWS) {
            const Object* button = UiGameController::uiGame->object->Child(std::string("Anchor/") + window.wayOut);
            if (!button->ActiveWithParents()) continue;
            const vec3 middle = button->Get<Collider>()->WorldCenter();
            Touch(vec2(UiGameController::UiCamera()->WorldToScreen(middle)));
        }
    }
};

bool AnyIsOpen() {
    return std::any_of(std::begin(WINDOWS), std::end(WINDOWS),
                       [](const Window& window) { return UiGameController::PanelIsOpen(window.type); });
}
}  // namespace

TEST(Windows, ABoughtUnitHasOneFanfare) {
    WholeGame game(CONTENT);
    SaveDataController::LoadGameData(nullptr, 1);
    const std::size_t before = Sound::StartedCount();
    UiCardUnlockController::ShowBought(PlayerClassType::Sentinel);
    game.Run(1);
    EXPECT_TRUE(UiGameController::PanelIsOpen(PanelType::CardUnlock));
    EXPECT_FALSE(Sound::HasStarted("SFX_Reward_CardUnlock", before))
        << "the fanfare has already played with the purchase";
}

TEST(Windows, TwoWindowsThatOpenAtOnceCanBothBeClosedByTouch) {
    Fingers game;
    for (const Window& first : WINDOWS)
        for (const Window& second : WINDOWS) {
            SCOPED_TRACE(ToText(first.type) + " and " + ToText(second.type));
            first.open();
            second.open();
            bool sawBoth = false, sawFirst = false;
            for (int tries = 0; tries < 30 && (tries < 3 || AnyIsOpen()); ++tries) {
                game.Run(0.5f);
                sawFirst |= UiGameController::PanelIsOpen(first.type);
                sawBoth |= UiGameController::PanelIsOpen(second.type);
                game.CloseWhatIsSeen();
            }
            EXPECT_FALSE(AnyIsOpen());
            EXPECT_EQ(Time::Scale(), 1);
            EXPECT_FALSE(GameController::IsRevealingCard());
            EXPECT_TRUE(sawFirst);
            EXPECT_TRUE(sawBoth || second.type == PanelType::Setting)
                << "the second window must open later, unless it is the pause menu";
        }
}

TEST(Windows, OnceABattleIsOverOnlyItsResultOpens) {
    Fingers game;
    SummonerController::Mana(100);
    MainController::PauseGame();  // at the same moment as the win
    SummonerController::InstantWin();
    game.Run(1);
    EXPECT_FALSE(UiGameController::PanelIsOpen(PanelType::Setting)) << "the player could leave without the win";

    for (const Window& window : WINDOWS) window.open();
    UiSpellBookController::spellBook->OnSpellBookClick();
    Scene::First<SummonCard>(Inactive::Include)->OnCardPress(true);
    game.Run(0.5f);
    EXPECT_FALSE(AnyIsOpen());
    EXPECT_FALSE(Intent::Current().HoldsCard());
    game.Run(3);
    EXPECT_TRUE(UiGameController::PanelIsOpen(PanelType::GameOver));
    EXPECT_FALSE(AnyIsOpen());
}

TEST(Windows, WindowsOpenedWhileABattleIsLeftDoNotAppear) {
    Fingers game;
    GameController::Quit();
    while (GameController::IsActive()) {
        for (const Window& window : WINDOWS) window.open();
        game.Run(0.1f);
    }
    game.Run(2);
    EXPECT_EQ(MainController::CurrentScene(), "Menu");
    EXPECT_FALSE(AnyIsOpen());
}

TEST(Windows, APanelOpenedAfterALevelWasChosenDoesNotAppear) {
    WholeGame game(CONTENT);
    SaveDataController::LoadGameData(nullptr, 1);
    MainController::SwitchScene("Game");
    MainController::NextStageName("Level 3");
    game.Run(0.1f);
    UiMenuController::OpenPanel(MenuPanel::Type::Achievement, true, true);
    game.Until(&GameController::MoreThanReady);
    EXPECT_EQ(UiMenuController::OpenedPanelAmt(), 0);
}
