#include "services/AchievementManager.h"

#include <algorithm>

#include "core/MainController.h"
#include "engine/device/GameServices.h"
#include "persistence/SaveDataController.h"
#include "services/AndroidPlatformDecider.h"
#include "services/BaseGameServiceManager.h"

DESCRIBED_BEHAVIOUR(AchievementManager);

namespace {
const std::vector<GameData::Achievement>& GlobalList() {
    static const std::vector<GameData::Achievement> none;
    const ::GameData* data = MainController::GameData();
    return data ? data->achievements : none;
}
}  // namespace

void AchievementManager::OnLoaded(SaveDataController* controller) {
    Init(controller->ActiveSaveSlot()->achievements);
    ResetSession();  // the slot may have been written in the middle of a battle
    PushCachedAchsToServer();
}

void AchievementManager::Init(std::optional<Achievements> saved) {
    achievements = saved ? std::move(*saved) : Achievements();
    for (const GameData::Achievement& record : GlobalList()) {
        const AchievementModel& global = record.model;
        AchievementModel* model = GetAchievementModel(global.achievementName);
        if (!model) {
            achievements.Add(global.achievementName, global);
            continue;
        }
        model->achievementDisplayName = global.achievementDisplayName;
        model->achievementDescription = global.achievementDescription;
        model->achievementGoalCount = global.achievementGoalCount;
        model->achievementPoint = global.achievementPoint;
        model->type = global.type;
    }
}

void AchievementManager::OnDestroyed() {
    SelfCreatedSingleton::OnDestroyed();
    OnAchievementAchieved.Clear();
}

// ---- counting

bool AchievementManager::AddAchievementCount(const std::string& name, float amount) {
    AchievementModel* model = GetAchievementModel(name);
    if (!model) return false;
    // Achievements that keep the highest value go on counting, and are achieved again each time.
    if (model->isAchieved && model->type != AchievementType::AlwaysTakeHighest) return false;

    float& count = model->achievementCount;
    switch (model->type) {
        case AchievementType::One_time:
            count = 1;
            break;
        case AchievementType::Session:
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
        Log::Error("Action invoking for achievement {}", model->achievementDisplayName);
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
    for (const GameData::Achievement& record : GlobalList())
        if (record.model.achievementName == name) return &record;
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
    const GameData::Achievement* record = GetGameDataAchievement(name);
    return record ? record->model.androidAchId : "";
}
