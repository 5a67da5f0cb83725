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

    /// Counts what follows from the slot's levels and stars, but has not been counted yet.
    static void Init();
    /// Returns the additional counts of the active slot, or null if there are none.
    static SaveSlot::AchievementProgress* AchProgress();

    void OnCreated() override;
    void OnEnabled() override { Listen(true); }
    void OnDisabled() override { Listen(false); }

private:
    using Record = GameData::Achievement;
    using Condition = Record::Condition;
    using Records = std::vector<const Record*>;

    void Listen(bool listens);
    void OnSubmitStarScores();
    void OnLevelComplete(int stars);
    void OnLevelCompleteAgain(int stars);
    void OnTrap(int count);
    void OnRegen(int count);
    void OnStarfall(int count);
    void OnUnlockedUnit(int count);

    Records& Single(Condition::Type type) { return achievement_single[static_cast<int>(type)]; }
    void CountAll(Condition::Type type, int amount);
    /// Counts a won level. If it was won before, it only counts for achievements of type One_time.
    void CountWin(int stars, bool isFirst);

    std::array<Records, 11> achievement_single;  // by the type of their only condition
    Records achievement_multiple;
    DESCRIBE(AchievementHandler, (CachedTransformObject))
};
