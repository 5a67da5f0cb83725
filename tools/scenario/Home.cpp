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
constexpr float MAX_SECONDS_TO_MAP = 120, MAX_PAUSE_SECONDS = 60;
constexpr float MAP_MESSAGE_SECONDS = 3;  // for this time after a battle the map may still open a message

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
    return fmt::format("battle {}, title {}, {} panels open, time scale {}, in front {}",
                       GameController::IsActive() ? ToText(GameController::GameState()) : "none",
                       ToText(MainMenuPanel::CurrentStateStatic()), UiMenuController::OpenedPanelAmt(), Time::Scale(),
                       frontObject ? frontObject->Path() : "nothing");
}

/// Does one thing that may close whatever is open: answers an alert, taps the first of these buttons that can be
/// touched, or else tries the back key and a touch at the left edge in turn.
template <class Buttons>
void TryToLeaveScreen(ScenarioPlayer& game, const Buttons& buttons, int attempt) {
    if (Alert::IsOpen()) {
        Alert::Press(Alert::Unanswered().front().buttons.back());
        return;
    }
    for (const char* button : buttons)
        if (game.Tap(button)) return;
    // Twice in a row, because the touch may have opened a dialog.
    if (attempt % 4 == 1 || attempt % 4 == 2) Input::PressBack();
    if (attempt % 4 == 3) game.Tap(vec2(Screen::Width() / 20.0f, Screen::Height() / 2.0f));
}

/// If there is a battle, closes all panels over it and checks that it continues.
void CheckBattleContinues(ScenarioPlayer& game) {
    const float startTime = Time::RealNow();
    for (int attempt = 0; GameController::MoreThanReady(); ++attempt) {
        const float previousTime = Time::Now();
        game.Wait(0.5f);
        if (Time::Now() > previousTime) return;
        if (Time::RealNow() - startTime > MAX_PAUSE_SECONDS)
            throw std::runtime_error("the battle stands still: " + DescribeGameState());
        TryToLeaveScreen(game, BUTTONS_BACK_TO_BATTLE, attempt);
    }
}

/// Checks that a level's card on the map can be opened and closed again.
void CheckMapResponds(ScenarioPlayer& game) {
    const float startTime = Time::Now();
    game.Wait(1.5f);
    if (Time::Now() - startTime < 1) throw std::runtime_error("time stands still on the map: " + DescribeGameState());
    for (const int expectedPanels : {2, 1}) {
        if (expectedPanels == 1)
            Input::PressBack();
        else if (!game.Tap("Cards/Level 0"))
            throw std::runtime_error("something lies over the map's cards: " + DescribeGameState());
        game.Wait(1.5f);
        if (UiMenuController::OpenedPanelAmt() != expectedPanels)
            throw std::runtime_error("the map does not answer: " + DescribeGameState());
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
            throw std::runtime_error("no way to the map: " + DescribeGameState());
        TryToLeaveScreen(game, BUTTONS_TO_MAP, attempt);
        game.Wait(0.5f);
    }
    CheckMapResponds(game);
}
