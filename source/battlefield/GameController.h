#pragma once

#include <string>

#include "engine/Engine.h"

/// Runs the logical scene "Game", one battle. There is no stage to play yet: it says so and goes back to the menu.
class GameController : public Behaviour {
public:
    NESTED_ENUM(State, Fade, Prepare, Ready, Start, End, Closed)

    static Ref<GameController> gameController;

    void Init();
    static void Setup() {}

    static bool IsActive() { return gameController; }
    static State GameState() { return gameController ? gameController->_state : State::Fade; }
    /// The player did something: the wait for a hint begins anew.
    static void HasActivity() {}

    /// The stars of this battle, 3 at most.
    static void IncrementStarScores(int amount);
    /// The battle is won: the slot learns of it.
    static void SubmitStarScores();
    /// Notes when the stars of the stage were counted.
    static void AddStarScoresOrder(const std::string&) {}

    /// The ground in units: none before there is a stage.
    float TerrainWidth() const { return 0; }
    float TerrainHeight() const { return 0; }
    float TopLeftX() const { return -TerrainWidth() / 2; }
    float TopLeftZ() const { return TerrainHeight() / 2; }

private:
    State _state = State::Fade;
    int _starScores = 0;
    DESCRIBE(GameController, (), _state, _starScores, IncrementStarScores, SubmitStarScores)
};
