#pragma once

#include <string>

#include "records/SceneInfoData.h"
#include "scenario/BattleBot.h"

/// Plays the whole game: from an empty slot through all levels and the ending to an hour of the endless level. The game
/// is closed after each level and started again for the next one. Prints what was won, bought and logged each time.
/// Saves pictures of everything between the battles, unless the name of the folder for them is empty. Returns true if
/// the whole game was played without errors.
bool PlayWholeGame(const std::string& playerTypeName, int seed, const std::string& pictureFolder);

/// One session of the game: spends stars and coins, plays the next level until it is won, and returns to the map.
class Journey {
public:
    Journey(ScenarioPlayer& game, BattleBot::Character playerType, int seed)
        : game(game), playerType(playerType), seed(seed) {}
    /// Plays the next level that has not been won, once a slot has been chosen. Returns false if it was the last one.
    bool PlayNextLevel();

private:
    // ---- battles
    void PlayStoryLevel(const std::string& level);
    void PlayEndlessLevel(const std::string& level);
    BattleBot::Outcome PlayBattle();
    /// Ends the current battle as won.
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

    /// Calls the condition every half second until it returns true. After `maxSeconds`, throws an error that names the
    /// awaited event.
    template <class Condition>
    void WaitUntil(const char* awaitedEvent, float maxSeconds, Condition condition);

    ScenarioPlayer& game;
    BattleBot::Character playerType;
    int seed;               // increases with each battle
    std::string purchases;  // what the player has bought and claimed since the last battle, to be printed
};
