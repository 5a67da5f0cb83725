#pragma once

#include <string>

#include "records/SceneInfoData.h"
#include "scenario/Commander.h"

/// The whole game as one person plays it: from an empty slot through every level and the ending to an hour at the
/// endless gate. It is left after each level and started again for the next one. Tells of each evening what was won,
/// bought and logged; true if nothing went wrong. What lies between the battles can be kept in pictures.
bool PlayWhole(const std::string& player, int seed, const std::string& pictures);

/// One evening with the game: some shopping, the next level until it is won, and home.
class Journey {
public:
    Journey(Player& hands, Commander::Character player, int seed) : hands(hands), player(player), seed(seed) {}
    /// From the chosen slot on. False when there is nothing more to play.
    bool Play();

private:
    // ---- battles
    void PlayStory(const std::string& level);
    void PlayEndless(const std::string& level);
    Commander::Outcome Fight();
    /// Wins the running battle without a fight.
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

    /// Taps again and again until it is so. Throws what it was meant for if that never happens.
    template <class Condition>
    void Until(const char* wish, float within, Condition isSo);

    Player& hands;
    Commander::Character player;
    int seed;
    std::string bought;
};
