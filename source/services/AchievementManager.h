#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/SelfCreatedSingleton.h"
#include "engine/data/SerializableDictionary.h"
#include "records/AchievementModel.h"
#include "records/GameData.h"

class SaveDataController;

/// The achievements of the active slot: counts them, notices when one is achieved, and tells the game service.
class AchievementManager : public SelfCreatedSingleton<AchievementManager> {
public:
    NESTED_ENUM(State, Idle, InSession)
    using Achievements = SerializableDictionary<std::string, AchievementModel>;

    Event<const AchievementModel&> OnAchievementAchieved;

    /// A slot has been loaded.
    void OnLoaded(SaveDataController* controller);
    /// Takes what a slot has saved and brings it up to date with the game: texts and goals may have changed, and there
    /// may be new ones. A new slot has saved nothing.
    void Init(std::optional<Achievements> saved);

    // ---- counting
    /// Counts by the achievement's own rule. True if its goal is reached.
    bool AddAchievementCount(const std::string& name, float amount);
    /// A battle: what counts within one begins at 0.
    void StartSession();
    void EndSession();

    // ---- what there is
    /// None if the slot has no such achievement.
    AchievementModel* GetAchievementModel(const std::string& name);
    static const GameData::Achievement* GetGameDataAchievement(const std::string& name);
    const Achievements& GetAchievements() const { return achievements; }
    /// Of the achieved ones, and of all; -1 if there are none.
    int GetAchievementPoint() const;
    int GetAchievementMaxPoint() const;

    // ---- the game service
    /// Reports everything that has been achieved: the player may have been offline then.
    void PushCachedAchsToServer();
    void PushAchDataToServer(const AchievementModel& model) { PushAchDataToServerForAndroid(model); }
    void PushAchDataToServerForAndroid(const AchievementModel& model);
    void PushAchDataToServerForiOS(const AchievementModel& model);
    /// That store's game service is not known to the game.
    void PushAchDataToServerForAmazon(const AchievementModel&) {}
    /// How the game service calls the achievement; empty if it does not know it.
    static std::string GetAchievementId(const std::string& name);

    void OnDestroyed() override;

private:
    void ResetSession();

    Achievements achievements;
    State state = State::Idle;
    DESCRIBE(AchievementManager, (CachedTransformObject), achievements, state, GetAchievementPoint,
             GetAchievementMaxPoint)
};
