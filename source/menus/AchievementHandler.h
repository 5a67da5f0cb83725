#pragma once

#include <array>
#include <vector>

#include "core/CachedTransformObject.h"
#include "persistence/SaveSlot.h"

/// Counts the progress of achievements, for example when a level is won or a trap kills enemies. If an achievement has
/// several conditions, a won level must meet all of them.
class AchievementHandler : public CachedTransformObject {
public:
    inline static Ref<AchievementHandler> handler;

    /// Corrects the counts of achievements when the map opens. If the active saved game contains more won levels or
    /// stars than an achievement has counted, raises the achievement's count.
    static void Init();
    /// Returns the part of the active saved game that stores counts for achievements, such as the kills of a trap.
    /// Returns null if there is no such part, or if no saved game is active.
    static SaveSlot::AchievementProgress* AchProgress();

    void OnCreated() override;
    void OnEnabled() override { Listen(true); }
    void OnDisabled() override { Listen(false); }

private:
    using Achievement = GameData::Achievement;
    using Condition = Achievement::Condition;
    using Achievements = std::vector<const Achievement*>;

    void Listen(bool shouldListen);
    void OnSubmitStarScores();
    void OnLevelComplete(int stars);
    void OnLevelCompleteAgain(int stars);
    void OnTrap(int killsOfThisTrap);
    void OnRegen(int ghostCount);
    void OnStarfall(int count);
    void OnUnlockedUnit(int unlockedCount);

    Achievements& WithSingleCondition(Condition::Type type) { return achievement_single[static_cast<int>(type)]; }
    void AddToCounts(Condition::Type type, int amount);
    /// Counts a won level for the achievements whose conditions it meets. `isFirstWin` is false if the player has won
    /// the level before, in this mode and difficulty. Such a repeated win does not count for achievements that need
    /// several wins.
    void CountWonLevel(int stars, bool isFirstWin);

    std::array<Achievements, 11> achievement_single;  // achievements with one condition; index: the condition's type
    Achievements achievement_multiple;                // achievements with several conditions
    DESCRIBE(AchievementHandler, (CachedTransformObject))
};
