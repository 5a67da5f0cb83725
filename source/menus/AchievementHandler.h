#pragma once

#include <array>
#include <vector>

#include "core/CachedTransformObject.h"
#include "persistence/SaveSlot.h"

/// Turns what happens in the game into achievement counts. What each achievement hangs on stands in its record: one
/// condition, or several that must hold together when a level is won.
class AchievementHandler : public CachedTransformObject {
public:
    inline static Ref<AchievementHandler> handler;

    /// Counts what the slot's levels and stars show, but was never counted.
    static void Init();
    /// What the active slot has counted beside its achievements; none without one.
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
    /// A level that was won before counts only for what is achieved at once.
    void CountWin(int stars, bool isFirst);

    std::array<Records, 11> achievement_single;  // by the type of their only condition
    Records achievement_multiple;
    DESCRIBE(AchievementHandler, (CachedTransformObject))
};
