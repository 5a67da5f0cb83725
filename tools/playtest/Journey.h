#pragma once

#include <string>

#include "records/SceneInfoData.h"
#include "scenario/Commander.h"

/// Plays the whole game: from an empty slot through all levels and the ending to an hour of the endless level. The game
/// is closed after each level and started again for the next one. Prints what was won, bought and logged each time. If
/// `pictureFolder` names a folder, saves pictures of everything between the battles there. Returns true if there were
/// no errors.
bool PlayWholeGame(const std::string& playerName, int seed, const std::string& pictureFolder);

/// One session of the game: spends stars and coins, plays the next level until it is won, and returns to the map.
class Journey {
public:
    Journey(ScenarioPlayer& game, BattleBot::Character playerType, int seed)
        : game(game), playerType(playerType), seed(seed) {}
    /// Plays a session after a slot has been chosen. Returns false when the whole game has been played.
    bool PlayNextLevel();

private:
    // ---- battles
    void PlayStoryLevel(const std::string& level);
    void PlayEndlessLevel(const std::string& level);
    BattleBot::Outcome PlayBattle();
    /// Ends the present battle as won without a fight.
    void WinWithoutFight();
    void LeaveBattle();

    // ---- on the map
    void WaitForMap();
    void StartLevel(const std::string& level, SceneInfoData::Difficulty difficulty);
    void SpendStars();
    void BuySkills();
    void VisitTavern();
    void HireRecruits();
    void ClaimAchievements();
    void CloseScreen();

    /// Calls `condition` every half second until it returns true. Throws an error with the text `awaitedEvent` if it
    /// takes too long.
    template <class Condition>
    void WaitUntil(const char* awaitedEvent, float maxSeconds, Condition condition);

    ScenarioPlayer& game;
    BattleBot::Character playerType;
    int seed;
    std::string purchases;
};
