#pragma once

#include <stdexcept>

#include "battlefield/GameController.h"
#include "core/MainController.h"
#include "core/UiMenuController.h"
#include "engine/World.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "records/PlayerClassType.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"

/// Runs the whole game with its baked content: the title screen and battles.
class WholeGame {
public:
    static constexpr int LONGEST_WAIT = 400;  // seconds
    World world;

    explicit WholeGame(const char* content) : world(HostEnvironment{.contentFolder = content}) {
        Log::Quiet(true);
        if (!Scene::Load("Scenes/init")) throw std::runtime_error("there is no game");
        Until([] { return UiMenuController::PanelIsOpen(MenuPanel::Type::MainMenu); });
    }
    virtual ~WholeGame() = default;
    virtual void Frame() { world.Frame(); }
    void Run(float seconds) {
        for (const float end = Time::RealNow() + seconds; Time::RealNow() < end;) Frame();
    }
    template <class Condition>
    void Until(Condition condition) {
        for (int seconds = 0; !condition(); ++seconds) {
            if (seconds > LONGEST_WAIT) throw std::runtime_error("the game does not go on");
            Run(1);
        }
    }
    void Touch(vec2 place) {
        Input::Press(place);
        Run(0.05f);
        Input::Release();
        Run(0.05f);
    }
    /// Starts the fight of a level, with a Knight in each slot. Works from any screen.
    void Fight(const char* level) {
        MainController::SwitchScene("Game");
        MainController::NextStageName(level);
        Until([this] {
            Touch(vec2(Screen::Width(), Screen::Height()) * 0.5f);  // skips the story
            return GameController::MoreThanReady();
        });
        for (const auto& slot : SummonerController::GetSummonSlots()) {
            PlayerController::SummonFollower(PlayerClassType::Knight, slot.get(), nullptr);
            Run(2);
        }
        GameController::StartGame();
    }
};
