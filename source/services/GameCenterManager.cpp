#include "services/GameCenterManager.h"

#include "core/Helper.h"
#include "engine/device/Device.h"
#include "engine/device/GameServices.h"
#include "services/AchievementManager.h"

DESCRIBED_BEHAVIOUR(GameCenterManager);

void GameCenterManager::OnCreated() {
    if (Device::CurrentPlatform() != Device::Platform::IPhone) object->Destroy();
}

void GameCenterManager::OnStarted() { Start(TryRegisterListener()); }

void GameCenterManager::AuthUser() {
    if (GameServices::Current().IsSignedIn()) return;
    GameServices::Current().SignIn([manager = Ref(this)](bool success) {
        if (!success) return;
        GameServices::Current().LoadAchievements([manager](std::vector<std::string> loaded) {
            if (manager) manager->achs = std::move(loaded);
        });
    });
}

bool GameCenterManager::IsAchsExists(const std::string& achName) const { return Helper::Contains(achs, achName); }

Sequence GameCenterManager::TryRegisterListener() {
    // The root object creates the AchievementManager later. Instance() must not be called before, because it would
    // create a second one.
    while (!Scene::First<AchievementManager>()) co_await NextFrame();
    Helper::AddOnce(AchievementManager::Instance()->OnAchievementAchieved, this,
                    &GameCenterManager::OnAchievementAchieved);
}

void GameCenterManager::OnAchievementAchieved(const AchievementModel& achModel) {
    AchievementManager::Instance()->PushAchDataToServerForiOS(achModel);
}
