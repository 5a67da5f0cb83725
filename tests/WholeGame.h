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
    static constexpr int MAX_WAIT_SECONDS = 400;
    World world;

    explicit WholeGame(const char* content) : world(HostEnvironment{.contentFolder = content}) {
        Log::Quiet(true);
        if (!Scene::Load("Scenes/init")) throw std::runtime_error("there is no scene Scenes/init");
        RunUntil([] { return UiMenuController::PanelIsOpen(MenuPanel::Type::MainMenu); });
    }
    virtual ~WholeGame() = default;
    virtual void Frame() { world.Frame(); }
    void Run(float seconds) {
        for (const float end = Time::RealNow() + seconds; Time::RealNow() < end;) Frame();
    }
    template <class Condition>
    void RunUntil(Condition condition) {
        for (int secondsWaited = 0; !condition(); ++secondsWaited) {
            if (secondsWaited > MAX_WAIT_SECONDS)
                throw std::runtime_error("the expected state was not reached in time");
            Run(1);
        }
    }
    /// Taps the screen at this pixel.
    void Tap(vec2 position) {
        Input::Press(position);
        Run(0.05f);
        Input::Release();
        Run(0.05f);
    }
    /// Starts the fight of a level, with a Knight in each slot. Works from any screen.
    void StartFight(const char* level) {
        MainController::SwitchScene("Game");
        MainController::NextStageName(level);
        RunUntil([this] {
            Tap(vec2(Screen::Width(), Screen::Height()) * 0.5f);  // skips the story
            return GameController::MoreThanReady();
        });
        for (const auto& slot : SummonerController::GetSummonSlots()) {
            PlayerController::SummonFollower(PlayerClassType::Knight, slot.get(), nullptr);
            Run(2);
        }
        GameController::StartGame();
    }
};
