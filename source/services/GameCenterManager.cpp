#include "services/GameCenterManager.h"

#include "core/Helper.h"
#include "engine/device/Device.h"
#include "engine/device/GameServices.h"
#include "services/AchievementManager.h"

DESCRIBED_BEHAVIOUR(GameCenterManager);

void GameCenterManager::OnCreated() {
    if (Device::CurrentPlatform() != Device::Platform::IPhone) object->Destroy();
}

/// Waits until the AchievementManager exists. From then on, reports the achievements that the player achieves.
void GameCenterManager::OnStarted() { Start(TryRegisterListener()); }

/// Signs the player in to the game service, and then loads the ids of the achievements that the service knows.
void GameCenterManager::AuthUser() {
    if (GameServices::Current().IsSignedIn()) return;
    GameServices::Current().SignIn([manager = Ref(this)](bool success) {
        if (!success) return;
        GameServices::Current().LoadAchievements([manager](std::vector<std::string> achievementIds) {
            if (manager) manager->achs = std::move(achievementIds);
        });
    });
}

bool GameCenterManager::IsAchsExists(const std::string& achievementName) const {
    return Helper::Contains(achs, achievementName);
}

Sequence GameCenterManager::TryRegisterListener() {
    // The root object creates the AchievementManager later. Instance() must not be called before, because it would
    // create a second one.
    while (!Scene::First<AchievementManager>()) co_await NextFrame();
    Helper::AddOnce(AchievementManager::Instance()->OnAchievementAchieved, this,
                    &GameCenterManager::OnAchievementAchieved);
}

void GameCenterManager::OnAchievementAchieved(const AchievementModel& achievement) {
    AchievementManager::Instance()->PushAchDataToServerForiOS(achievement);
}
