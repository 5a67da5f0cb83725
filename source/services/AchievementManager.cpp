#include "services/AchievementManager.h"

#include <algorithm>

#include "core/MainController.h"
#include "engine/device/GameServices.h"
#include "persistence/SaveDataController.h"
#include "services/AndroidPlatformDecider.h"
#include "services/BaseGameServiceManager.h"

DESCRIBED_BEHAVIOUR(AchievementManager);

namespace {
const std::vector<GameData::Achievement>& GameAchievements() {
    static const std::vector<GameData::Achievement> noAchievements;
    const ::GameData* data = MainController::GameData();
    return data ? data->achievements : noAchievements;
}
}  // namespace

void AchievementManager::OnLoaded(SaveDataController* controller) {
    Init(controller->ActiveSaveSlot()->achievements);
    ResetSession();  // the slot may have been written in the middle of a battle
    PushCachedAchsToServer();
}

/// Takes the achievements that a save slot has saved. Only the player's progress comes from there. Everything else is
/// taken from the game data, because a new version of the game may have changed it.
void AchievementManager::Init(std::optional<Achievements> savedAchievements) {
    achievements = savedAchievements ? std::move(*savedAchievements) : Achievements();
    for (const GameData::Achievement& gameAchievement : GameAchievements()) {
        const AchievementModel& gameModel = gameAchievement.model;
        AchievementModel* model = GetAchievementModel(gameModel.achievementName);
        if (!model) {  // new since the slot was saved
            achievements.Add(gameModel.achievementName, gameModel);
            continue;
        }
        model->achievementDisplayName = gameModel.achievementDisplayName;
        model->achievementDescription = gameModel.achievementDescription;
        model->achievementGoalCount = gameModel.achievementGoalCount;
        model->achievementPoint = gameModel.achievementPoint;
        model->type = gameModel.type;
    }
}

void AchievementManager::OnDestroyed() {
    SelfCreatedSingleton::OnDestroyed();
    OnAchievementAchieved.Clear();
}

// ---- counting

/// Counts `amount` for an achievement. Fires OnAchievementAchieved if the count has reached the goal.
bool AchievementManager::AddAchievementCount(const std::string& name, float amount) {
    AchievementModel* model = GetAchievementModel(name);
    if (!model) return false;
    // An achievement that keeps the highest value is reported again at each call, as long as its goal is reached.
    const bool isReportedOnce = model->type != AchievementType::AlwaysTakeHighest;
    if (model->isAchieved && isReportedOnce) return false;

    float& count = model->achievementCount;
    switch (model->type) {
        case AchievementType::One_time:
            count = 1;
            break;
        case AchievementType::Session:  // `ResetSession` sets this count back to 0
        case AchievementType::Accumulative:
            count += amount;
            break;
        case AchievementType::AlwaysTakeHighest:
            count = std::max(count, amount);
            break;
    }
    if (count < model->achievementGoalCount) return false;

    model->isAchieved = true;
    model->achievedTime = Time::Calendar();
    if (OnAchievementAchieved.HasHandlers()) {
        Log::Error("Action invoking for achievement {}", model->achievementDisplayName);  // only a note
        OnAchievementAchieved(*model);
    }
    return true;
}

void AchievementManager::StartSession() {
    state = State::InSession;
    ResetSession();
}

void AchievementManager::EndSession() {
    state = State::Idle;
    ResetSession();
}

void AchievementManager::ResetSession() {
    for (auto& [name, model] : achievements)
        if (model.type == AchievementType::Session && !model.isAchieved) model.achievementCount = 0;
}

// ---- queries

AchievementModel* AchievementManager::GetAchievementModel(const std::string& name) { return achievements.Find(name); }

const GameData::Achievement* AchievementManager::GetGameDataAchievement(const std::string& name) {
    for (const GameData::Achievement& gameAchievement : GameAchievements())
        if (gameAchievement.model.achievementName == name) return &gameAchievement;
    return nullptr;
}

int AchievementManager::GetAchievementPoint() const {
    if (achievements.Count() == 0) return -1;
    int points = 0;
    for (const auto& [name, model] : achievements)
        if (model.isAchieved) points += model.achievementPoint;
    return points;
}

int AchievementManager::GetAchievementMaxPoint() const {
    if (achievements.Count() == 0) return -1;
    int points = 0;
    for (const auto& [name, model] : achievements) points += model.achievementPoint;
    return points;
}

// ---- the game service

void AchievementManager::PushCachedAchsToServer() {
    for (const auto& [name, model] : achievements)
        if (model.isAchieved) PushAchDataToServerForAndroid(model);
}

/// Reports an achievement to the game service. Does nothing in builds for other platforms than Android, or if the
/// player has not achieved it yet.
void AchievementManager::PushAchDataToServerForAndroid(const AchievementModel& model) {
    const AndroidPlatformDecider* platform = AndroidPlatformDecider::Instance();
    if (!platform || !platform->IsAndroidBuild() || !model.isAchieved) return;

    const std::string id = GetAchievementId(model.achievementName);
    if (id.empty()) return Log::Error("Achievement id is null or empty");
    if (BaseGameServiceManager* service = BaseGameServiceManager::Instance()) service->SubmitAchievement(id);
}

void AchievementManager::PushAchDataToServerForiOS(const AchievementModel& model) {
    GameServices& services = GameServices::Current();
    if (services.IsSignedIn() && model.isAchieved) services.ReportProgress(model.achievementName, 100);
}

std::string AchievementManager::GetAchievementId(const std::string& name) {
    const GameData::Achievement* gameAchievement = GetGameDataAchievement(name);
    return gameAchievement ? gameAchievement->model.androidAchId : "";
}
