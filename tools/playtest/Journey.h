#pragma once

#include <string>

#include "records/SceneInfoData.h"
#include "scenario/Commander.h"

/// Plays the whole game: from an empty slot through all levels and the ending to an hour of the endless level. The game
/// is closed after each level and started again for the next one. Prints what was won, bought and logged each time. If
/// `pictures` names a folder, saves pictures of everything between the battles there. Returns true if there were no
/// errors.
bool PlayWhole(const std::string& player, int seed, const std::string& pictures);

/// One session of the game: spends stars and coins, plays the next level until it is won, and returns to the map.
class Journey {
public:
    Journey(Player& hands, Commander::Character player, int seed) : hands(hands), player(player), seed(seed) {}
    /// Plays a session after a slot has been chosen. Returns false when the whole game has been played.
    bool Play();

private:
    // ---- battles
    void PlayStory(const std::string& level);
    void PlayEndless(const std::string& level);
    Commander::Outcome Fight();
    /// Ends the present battle as won without a fight.
    void Win();
    void LeaveBattle();

    // ---- on the map
    void ComeToMap();
    void OpenLevel(const std::string& level, SceneInfoData::Difficulty difficulty);
    void SpendStars();
    void BuySkills();
    void VisitTavern();
    void HireFriends();
    void ClaimAchievements();
    void CloseScreen();

    /// Calls `isSo` every half second until it returns true. Throws an error with the text `wish` if it takes too long.
    template <class Condition>
    void Until(const char* wish, float within, Condition isSo);

    Player& hands;
    Commander::Character player;
    int seed;
    std::string bought;
};
