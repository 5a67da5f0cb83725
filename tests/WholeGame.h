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

    explicit WholeGame(const char* contentFolder) : world(HostEnvironment{.contentFolder = contentFolder}) {
        Log::Quiet(true);
        if (!Scene::Load("Scenes/init"))
            throw std::runtime_error(std::string("there is no Scenes/init.xml in ") + contentFolder);
        RunUntil([] { return UiMenuController::PanelIsOpen(MenuPanel::Type::MainMenu); });
    }
    virtual ~WholeGame() = default;
    virtual void Frame() { world.Frame(); }
    void Run(float seconds) {
        for (const float endTime = Time::RealNow() + seconds; Time::RealNow() < endTime;) Frame();
    }
    /// Runs the game until the condition is true. Throws if this takes too long.
    template <class Condition>
    void RunUntil(Condition condition) {
        for (int secondsWaited = 0; !condition(); ++secondsWaited) {
            if (secondsWaited > MAX_WAIT_SECONDS)
                throw std::runtime_error("the game has not reached the expected state within " +
                                         std::to_string(MAX_WAIT_SECONDS) + " seconds");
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
            PlayerController::SummonFollower(PlayerClassType::Knight, slot.get(), /*battlePoint=*/nullptr);
            Run(2);
        }
        GameController::StartGame();
    }
};
