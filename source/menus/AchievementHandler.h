#pragma once

#include <array>
#include <vector>

#include "core/CachedTransformObject.h"
#include "persistence/SaveSlot.h"

/// Counts achievements when something happens in the game. The record of each achievement lists its conditions: one, or
/// several that must all be true when a level is won.
class AchievementHandler : public CachedTransformObject {
public:
    inline static Ref<AchievementHandler> handler;

    /// Corrects the counts of achievements that lag behind the levels and stars in the active slot. Called when the map
    /// opens.
    static void Init();
    /// Returns the active slot's counts for achievements about healing and traps, or null if there are none.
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
    void OnTrap(int killCount);
    void OnRegen(int healCount);
    void OnStarfall(int count);
    void OnUnlockedUnit(int unlockedCount);

    Achievements& WithSingleCondition(Condition::Type type) { return achievement_single[static_cast<int>(type)]; }
    void AddToCounts(Condition::Type type, int amount);
    /// Counts a won level for all achievements whose conditions it meets. Winning the level again only counts for those
    /// of type One_time, which are complete after a single win.
    void CountWonLevel(int stars, bool isFirstWin);

    std::array<Achievements, 11> achievement_single;  // achievements with one condition, by its type
    Achievements achievement_multiple;                // achievements with several conditions
    DESCRIBE(AchievementHandler, (CachedTransformObject))
};
