#include "Home.h"

#include <stdexcept>

#include <fmt/format.h>

#include "GameQuery.h"
#include "ScenarioPlayer.h"
#include "battlefield/GameController.h"
#include "core/UiMenuController.h"
#include "engine/data/Text.h"
#include "engine/device/Alert.h"
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/time/Time.h"
#include "menus/MainMenuPanel.h"
#include "menus/UiLevelSelectController.h"

namespace {
constexpr float MAX_SECONDS_TO_MAP = 120;
constexpr float MAX_PAUSE_SECONDS = 60;   // a battle that stays paused for longer counts as a fault
constexpr float MAP_MESSAGE_SECONDS = 3;  // for this time after a battle the map may still open a message
constexpr float MAP_CARD_SECONDS = 1.5f;  // until a level's card on the map is open or closed

// The buttons that are tried, in this order.
constexpr const char* BUTTONS_BACK_TO_BATTLE[] = {"Setting/Container/Resume", "Okay", "Touch", "Right", "Close"};
constexpr const char* BUTTONS_TO_MAP[] = {"Victory/Scrolls/Continue",
                                          "Defeat/Scrolls/Continue",
                                          "Setting/Container/Quit",
                                          "Main Panel/Start",
                                          "Deletion/No",
                                          "Slots Panel/1"};

bool IsOnMap() { return IsMapReady() && !GameController::IsActive() && UiMenuController::OpenedPanelAmt() == 1; }

/// Whether the map is open and stays open, with no more messages about the last battles.
bool StaysOnMap(ScenarioPlayer& game) {
    if (!IsOnMap()) return false;
    game.Wait(MAP_MESSAGE_SECONDS);
    return IsOnMap();
}

/// Returns a text for error messages that tells what the game shows.
std::string DescribeGameState() {
    const Object* frontObject = GameQuery::ObjectAt(vec2(Screen::Width(), Screen::Height()) / 2.0f);
    return fmt::format("battle: {}; title screen: {}; open panels: {}; time scale: {}; in the middle of the screen: {}",
                       GameController::IsActive() ? ToText(GameController::GameState()) : "none",
                       ToText(MainMenuPanel::CurrentStateStatic()), UiMenuController::OpenedPanelAmt(), Time::Scale(),
                       frontObject ? frontObject->Path() : "nothing");
}

/// Does one thing that may close the open screen or panel: answers an alert, or taps the first of these buttons that
/// can be touched. If there is neither, tries the back key and a touch at the left edge in turn.
template <class Buttons>
void TryToLeaveScreen(ScenarioPlayer& game, const Buttons& buttons, int attempt) {
    if (Alert::IsOpen()) {  // the last button declines, or is the only one
        Alert::Press(Alert::Unanswered().front().buttons.back());
        return;
    }
    for (const char* button : buttons)
        if (game.Tap(button)) return;
    // The back key is pressed twice in a row, because the touch may have opened a dialog. Every fourth attempt waits.
    const int turn = attempt % 4;
    const vec2 leftEdge(Screen::Width() / 20.0f, Screen::Height() / 2.0f);
    if (turn == 1 || turn == 2) Input::PressBack();
    if (turn == 3) game.Tap(leftEdge);
}

/// If there is a battle, closes the panels that pause it, and checks that it continues.
void CheckBattleContinues(ScenarioPlayer& game) {
    const float startTime = Time::RealNow();
    for (int attempt = 0; GameController::MoreThanReady(); ++attempt) {
        const float previousTime = Time::Now();
        game.Wait(0.5f);
        if (Time::Now() > previousTime) return;  // game time passes, so the battle is not paused
        if (Time::RealNow() - startTime > MAX_PAUSE_SECONDS)
            throw std::runtime_error("the battle stands still: " + DescribeGameState());
        TryToLeaveScreen(game, BUTTONS_BACK_TO_BATTLE, attempt);
    }
}

/// Checks that a level's card on the map can be opened and closed again.
void CheckMapResponds(ScenarioPlayer& game) {
    const float startTime = Time::Now();
    game.Wait(MAP_CARD_SECONDS);
    if (Time::Now() - startTime < 1) throw std::runtime_error("time stands still on the map: " + DescribeGameState());
    // The map is a panel itself. A tap on a card opens a second panel, and the back key closes that panel.
    for (const int expectedPanels : {2, 1}) {
        if (expectedPanels == 1)
            Input::PressBack();
        else if (!game.Tap("Cards/Level 0"))
            throw std::runtime_error("the card of Level 0 on the map cannot be touched: " + DescribeGameState());
        game.Wait(MAP_CARD_SECONDS);
        if (UiMenuController::OpenedPanelAmt() != expectedPanels)
            throw std::runtime_error("the card of Level 0 on the map does not open or close: " + DescribeGameState());
    }
}
}  // namespace

bool IsMapReady() {
    const auto* map = UiLevelSelectController::uiLevelSelect.Get();
    return map && map->CanOpenNewUI() && UiLevelSelectController::CanShowBackBtn() &&
           !UiLevelSelectController::IsPlayingCardAnim() && !UiLevelSelectController::IsPlayingStarAnim();
}

/// Goes to the world map from any state of the game. Also checks that a running battle continues, and that the map
/// responds.
void GoToMap(ScenarioPlayer& game) {
    Device::InBackground(false);
    for (const int finger : {0, 1}) Input::Release(finger);
    CheckBattleContinues(game);
    const float startTime = Time::RealNow();
    for (int attempt = 0; !StaysOnMap(game); ++attempt) {
        if (Time::RealNow() - startTime > MAX_SECONDS_TO_MAP)
            throw std::runtime_error("no button or key leads to the map: " + DescribeGameState());
        TryToLeaveScreen(game, BUTTONS_TO_MAP, attempt);
        game.Wait(0.5f);
    }
    CheckMapResponds(game);
}
