#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/SelfCreatedSingleton.h"
#include "engine/data/SerializableDictionary.h"
#include "records/AchievementModel.h"
#include "records/GameData.h"

class SaveDataController;

/// The achievements of the active slot. Counts their progress, detects when one is achieved, and reports it to the game
/// service.
class AchievementManager : public SelfCreatedSingleton<AchievementManager> {
public:
    NESTED_ENUM(State, Idle, InSession)
    using Achievements = SerializableDictionary<std::string, AchievementModel>;

    Event<const AchievementModel&> OnAchievementAchieved;

    /// Called when a slot has been loaded. Loads its achievements, and reports them to the game service again.
    void OnLoaded(SaveDataController* controller);
    /// Takes the achievements that a slot has saved, and updates them from the game data: texts and goals may have
    /// changed, and there may be new ones. `savedAchievements` is empty for a new slot.
    void Init(std::optional<Achievements> savedAchievements);

    // ---- counting
    /// Adds to the count in the way that the achievement's type defines. Returns true if this reaches the goal.
    bool AddAchievementCount(const std::string& name, float amount);
    /// Called when a battle starts. Achievements that count within one battle start at 0.
    void StartSession();
    void EndSession();

    // ---- queries
    /// Returns null if the slot has no such achievement.
    AchievementModel* GetAchievementModel(const std::string& name);
    static const GameData::Achievement* GetGameDataAchievement(const std::string& name);
    const Achievements& GetAchievements() const { return achievements; }
    /// Returns the points of all achievements that have been achieved, or -1 if there are no achievements.
    int GetAchievementPoint() const;
    /// Returns the points of all achievements, or -1 if there are none.
    int GetAchievementMaxPoint() const;

    // ---- the game service
    /// Reports all achieved achievements again, since the player may have been offline when they were achieved.
    void PushCachedAchsToServer();
    void PushAchDataToServer(const AchievementModel& model) { PushAchDataToServerForAndroid(model); }
    void PushAchDataToServerForAndroid(const AchievementModel& model);
    void PushAchDataToServerForiOS(const AchievementModel& model);
    /// Does nothing, because the game does not support that store's game service.
    void PushAchDataToServerForAmazon(const AchievementModel&) {}
    /// Returns the game service's id of the achievement, or an empty text if it has none.
    static std::string GetAchievementId(const std::string& name);

    void OnDestroyed() override;

private:
    void ResetSession();

    Achievements achievements;
    State state = State::Idle;
    DESCRIBE(AchievementManager, (CachedTransformObject), achievements, state, GetAchievementPoint,
             GetAchievementMaxPoint)
};
