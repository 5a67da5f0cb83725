#include "Home.h"

#include <stdexcept>

#include <fmt/format.h>

#include "Player.h"
#include "Seeing.h"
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
constexpr float LONGEST_WAY = 120, LONGEST_PAUSE = 60;  // seconds
constexpr float MAP_ASKS_WITHIN = 3;                    // seconds in which the map may still open a message after a win

constexpr const char* WAYS_BACK[] = {"Setting/Container/Resume", "Okay", "Touch", "Right", "Close"};
constexpr const char* WAYS_HOME[] = {"Victory/Scrolls/Continue",
                                     "Defeat/Scrolls/Continue",
                                     "Setting/Container/Quit",
                                     "Main Panel/Start",
                                     "Deletion/No",
                                     "Slots Panel/1"};

bool IsOnMap() { return MapIsAtRest() && !GameController::IsActive() && UiMenuController::OpenedPanelAmt() == 1; }

/// Whether the map is open and shows no more messages about the last battles.
bool RestsOnMap(Player& hands) {
    if (!IsOnMap()) return false;
    hands.Wait(MAP_ASKS_WITHIN);
    return IsOnMap();
}

std::string Whereabouts() {
    const Object* front = Seeing::Front(vec2(Screen::Width(), Screen::Height()) / 2.0f);
    return fmt::format("battle {}, title {}, {} panels open, time scale {}, in front {}",
                       GameController::IsActive() ? ToText(GameController::GameState()) : "none",
                       ToText(MainMenuPanel::CurrentStateStatic()), UiMenuController::OpenedPanelAmt(), Time::Scale(),
                       front ? front->Path() : "nothing");
}

template <class Buttons>
void TryOn(Player& hands, const Buttons& buttons, int tries) {
    if (Alert::IsOpen()) {
        Alert::Press(Alert::Unanswered().front().buttons.back());
        return;
    }
    for (const char* button : buttons)
        if (hands.Tap(button)) return;
    // Twice in a row, because the touch may have opened a dialog.
    if (tries % 4 == 1 || tries % 4 == 2) Input::PressBack();
    if (tries % 4 == 3) hands.Tap(vec2(Screen::Width() / 20.0f, Screen::Height() / 2.0f));
}

/// Checks that a battle continues after all panels over it have been closed.
void ProveBattle(Player& hands) {
    const float began = Time::RealNow();
    for (int tries = 0; GameController::MoreThanReady(); ++tries) {
        const float before = Time::Now();
        hands.Wait(0.5f);
        if (Time::Now() > before) return;
        if (Time::RealNow() - began > LONGEST_PAUSE)
            throw std::runtime_error("the battle stands still: " + Whereabouts());
        TryOn(hands, WAYS_BACK, tries);
    }
}

/// Checks that a level's card on the map can be opened and closed again.
void ProveMap(Player& hands) {
    const float began = Time::Now();
    hands.Wait(1.5f);
    if (Time::Now() - began < 1) throw std::runtime_error("time stands still on the map: " + Whereabouts());
    for (const int panels : {2, 1}) {
        if (panels == 1)
            Input::PressBack();
        else if (!hands.Tap("Cards/Level 0"))
            throw std::runtime_error("something lies over the map's cards: " + Whereabouts());
        hands.Wait(1.5f);
        if (UiMenuController::OpenedPanelAmt() != panels)
            throw std::runtime_error("the map does not answer: " + Whereabouts());
    }
}
}  // namespace

bool MapIsAtRest() {
    const auto* map = UiLevelSelectController::uiLevelSelect.Get();
    return map && map->CanOpenNewUI() && UiLevelSelectController::CanShowBackBtn() &&
           !UiLevelSelectController::IsPlayingCardAnim() && !UiLevelSelectController::IsPlayingStarAnim();
}

void GoHome(Player& hands) {
    Device::InBackground(false);
    for (const int finger : {0, 1}) Input::Release(finger);
    ProveBattle(hands);
    const float began = Time::RealNow();
    for (int tries = 0; !RestsOnMap(hands); ++tries) {
        if (Time::RealNow() - began > LONGEST_WAY) throw std::runtime_error("no way to the map: " + Whereabouts());
        TryOn(hands, WAYS_HOME, tries);
        hands.Wait(0.5f);
    }
    ProveMap(hands);
}
