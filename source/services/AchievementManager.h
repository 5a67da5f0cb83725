#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/SelfCreatedSingleton.h"
#include "engine/data/SerializableDictionary.h"
#include "records/AchievementModel.h"
#include "records/GameData.h"

class SaveDataController;

/// The achievements of the active save slot. Counts their progress, detects when one is achieved, and reports this to
/// the game service, the platform's online service.
class AchievementManager : public SelfCreatedSingleton<AchievementManager> {
public:
    NESTED_ENUM(State, Idle, InSession)
    using Achievements = SerializableDictionary<std::string, AchievementModel>;

    Event<const AchievementModel&> OnAchievementAchieved;

    /// Called when a save slot has been loaded. Takes the achievements from this slot, and reports the achieved ones
    /// again to the game service, the platform's online service.
    void OnLoaded(SaveDataController* controller);
    /// Takes the player's progress from `savedAchievements`, which is nullopt for a new save slot. Takes the texts,
    /// goals and points from the game data, because a new version of the game may have changed them.
    void Init(std::optional<Achievements> savedAchievements);

    // ---- counting
    /// Adds `amount` to the progress of an achievement. Returns true if the player has achieved it with this call.
    ///
    /// Achievements of the type AlwaysTakeHighest keep the highest amount instead of the sum. For these, returns true
    /// whenever the highest amount has reached the goal, not only the first time.
    bool AddAchievementCount(const std::string& name, float amount);
    /// Called when a battle starts. Achievements that count within one battle start at 0.
    void StartSession();
    void EndSession();

    // ---- queries
    /// Returns an achievement with the player's progress, or null if the save slot has none with this name.
    AchievementModel* GetAchievementModel(const std::string& name);
    static const GameData::Achievement* GetGameDataAchievement(const std::string& name);
    const Achievements& GetAchievements() const { return achievements; }
    /// Returns the sum of the points of the achievements that the player has achieved. Returns -1 if the save slot has
    /// no achievements.
    int GetAchievementPoint() const;
    /// Returns the sum of the points of all achievements, or -1 if the save slot has none.
    int GetAchievementMaxPoint() const;

    // ---- the game service
    /// Reports all achieved achievements to the game service again, since the player may have been offline before.
    void PushCachedAchsToServer();
    void PushAchDataToServer(const AchievementModel& model) { PushAchDataToServerForAndroid(model); }
    void PushAchDataToServerForAndroid(const AchievementModel& model);
    void PushAchDataToServerForiOS(const AchievementModel& model);
    /// Does nothing, because the game does not support the Amazon store's game service.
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
