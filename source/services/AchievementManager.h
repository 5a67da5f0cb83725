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

    /// Loads the achievements of the save slot that has just been loaded. Reports those that the player has achieved to
    /// the game service again.
    void OnLoaded(SaveDataController* controller);
    /// Takes the achievements that a save slot has saved, and updates them from the game data: texts and goals may have
    /// changed, and there may be new achievements. `savedAchievements` is nullopt for a new slot.
    void Init(std::optional<Achievements> savedAchievements);

    // ---- counting
    /// Adds `amount` to the progress of an achievement. Some achievements keep the highest amount instead of the sum.
    /// Returns true if the goal is reached. For an achievement that the player already had, returns false, unless it
    /// keeps the highest amount.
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
