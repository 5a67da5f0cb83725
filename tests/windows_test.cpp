/*
 * Runs the whole game in steps and checks which windows are open after several are requested at
 * once, after a battle is won or left, and while a level loads. A table gives each battle window a
 * function that opens it and the button that closes it. Most tests loop over that table, let game
 * time pass with `Run`, and then ask the controllers what is open. The controllers are reached
 * through static members, so each test creates its game object before it calls them.
 */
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

/// A window that can open during a battle.
struct Window {
    PanelType type;
    // A plain function pointer, so the lambdas in `WINDOWS` cannot capture anything.
    void (*open)();
    const char* closeButton;  // the path below "Anchor" of the button that closes the window
};
// `IsAnyWindowOpen` and `TapCloseButtons` know only the panels listed here. `GameOver` is not
// among them, so a test can expect it to be open while `IsAnyWindowOpen` returns false.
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

/// A fight in which a test can close windows by touch.
struct FightWithTouch : WholeGame {
    FightWithTouch() : WholeGame(CONTENT) {
        SaveDataController::LoadGameData(/*slot=*/nullptr, 1);  // starts a new game
        StartFight("Level 3");
    }
    /// Taps the close button of each window that is visible.
    void TapCloseButtons() {
        // A button counts as visible only if its parents are active too, so closed windows are
        // skipped. The tap needs screen coordinates, hence the conversion of the collider's centre
        // with the camera of the UI.
        for (const Window& window : WINDOWS) {
            const Object* button = UiGameController::uiGame->object->Child(std::string("Anchor/") + window.closeButton);
            if (!button->ActiveWithParents()) continue;
            const vec3 center = button->Get<Collider>()->WorldCenter();
            Tap(vec2(UiGameController::UiCamera()->WorldToScreen(center)));
        }
    }
};

bool IsAnyWindowOpen() {
    return std::any_of(std::begin(WINDOWS), std::end(WINDOWS),
                       [](const Window& window) { return UiGameController::PanelIsOpen(window.type); });
}
}  // namespace

TEST(Windows, ABoughtUnitHasOneFanfare) {
    WholeGame game(CONTENT);
    SaveDataController::LoadGameData(/*slot=*/nullptr, 1);
    // Read before `ShowBought`, so that the check below can tell new sounds from those that
    // started earlier.
    const std::size_t soundCountBefore = Sound::StartedCount();
    UiCardUnlockController::ShowBought(PlayerClassType::Sentinel);
    game.Run(1);
    EXPECT_TRUE(UiGameController::PanelIsOpen(PanelType::CardUnlock));
    EXPECT_FALSE(Sound::HasStarted("SFX_Reward_CardUnlock", soundCountBefore))
        << "the fanfare has already been played with the purchase";
}

// Tries all 3 * 3 = 9 ordered pairs, including a window with itself. They share one game, so a
// window left open by one pair would disturb the next.
TEST(Windows, TwoWindowsThatOpenAtOnceCanBothBeClosedByTouch) {
    FightWithTouch game;
    for (const Window& first : WINDOWS)
        for (const Window& second : WINDOWS) {
            SCOPED_TRACE(ToText(first.type) + " and " + ToText(second.type));
            first.open();
            second.open();
            bool wasSecondOpen = false, wasFirstOpen = false;
            // At least three attempts, because the second window may open some time after the first has closed.
            for (int attempt = 0; attempt < 30 && (attempt < 3 || IsAnyWindowOpen()); ++attempt) {
                game.Run(0.5f);
                // Noted before the taps, which may close the window again. `|=` keeps a sighting
                // from an earlier attempt.
                wasFirstOpen |= UiGameController::PanelIsOpen(first.type);
                wasSecondOpen |= UiGameController::PanelIsOpen(second.type);
                game.TapCloseButtons();
            }
            EXPECT_FALSE(IsAnyWindowOpen());
            EXPECT_EQ(Time::Scale(), 1) << "the game must not stay paused";
            EXPECT_FALSE(GameController::IsRevealingCard());
            EXPECT_TRUE(wasFirstOpen);
            EXPECT_TRUE(wasSecondOpen || second.type == PanelType::Setting)
                << "the second window must open later, unless it is the pause menu";
        }
}

TEST(Windows, OnceABattleIsOverOnlyItsResultOpens) {
    FightWithTouch game;
    SummonerController::Mana(100);  // enough to take a card
    MainController::PauseGame();    // at the same moment as the win
    SummonerController::InstantWin();
    game.Run(1);
    EXPECT_FALSE(UiGameController::PanelIsOpen(PanelType::Setting)) << "otherwise the player can leave without the win";

    // From now on, nothing that the player does may have an effect.
    for (const Window& window : WINDOWS) window.open();
    UiSpellBookController::spellBook->OnSpellBookClick();
    // The card may be inactive at this point, so the search has to include inactive objects.
    Scene::First<SummonCard>(Inactive::Include)->OnCardPress(/*isPressed=*/true);
    game.Run(0.5f);
    EXPECT_FALSE(IsAnyWindowOpen());
    EXPECT_FALSE(Intent::Current().HoldsCard());

    // Gives requests that were merely postponed time to show up, as well as the result itself.
    game.Run(3);
    EXPECT_TRUE(UiGameController::PanelIsOpen(PanelType::GameOver));
    EXPECT_FALSE(IsAnyWindowOpen());
}

TEST(Windows, WindowsOpenedWhileABattleIsLeftDoNotAppear) {
    FightWithTouch game;
    GameController::Quit();
    // Repeats the requests in steps of 0.1 until the battle is no longer active, so that they fall
    // into every stage of leaving it.
    while (GameController::IsActive()) {
        for (const Window& window : WINDOWS) window.open();
        game.Run(0.1f);
    }
    game.Run(2);
    EXPECT_EQ(MainController::CurrentScene(), "Menu");
    EXPECT_FALSE(IsAnyWindowOpen());
}

TEST(Windows, APanelOpenedAfterALevelWasChosenDoesNotAppear) {
    WholeGame game(CONTENT);
    SaveDataController::LoadGameData(/*slot=*/nullptr, 1);
    MainController::SwitchScene("Game");
    MainController::NextStageName("Level 3");
    // The panel must be requested after the level is chosen but before the battle is ready, so
    // this test does not use `FightWithTouch`, which starts a fight at once.
    game.Run(0.1f);
    UiMenuController::OpenPanel(MenuPanel::Type::Achievement, /*shouldOpen=*/true, /*fadeDimScreen=*/true);
    game.RunUntil(&GameController::MoreThanReady);
    EXPECT_EQ(UiMenuController::OpenedPanelAmt(), 0);
}
