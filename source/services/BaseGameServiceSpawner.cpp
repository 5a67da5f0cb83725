#include "services/BaseGameServiceSpawner.h"

#include "core/LocalizationManager.h"
#include "core/QMobileNativeMessage.h"
#include "engine/device/Device.h"
#include "services/GooglePlayManager.h"

DESCRIBED_BEHAVIOUR(BaseGameServiceSpawner);

void BaseGameServiceSpawner::Init() {
    auto* manager = CustomGetComponent<GooglePlayManager>();
    if (BaseGameServiceManager::ShouldAutoSignIn()) manager->Init();
}

void BaseGameServiceSpawner::Init(BaseGameServiceManager::OnInitComplete onComplete) {
    CustomGetComponent<GooglePlayManager>()->Init(std::move(onComplete));
}

/// Signs the player in to the game service if necessary, then calls `onConnected`, even if signing in has failed. If
/// the device is offline, calls `onOffline` instead.
void BaseGameServiceSpawner::Connect(std::function<void()> onConnected, const std::function<void()>& onOffline) {
    const BaseGameServiceManager* service = BaseGameServiceManager::Instance();
    if (service && service->IsConnected()) return onConnected();
    if (!Device::IsOnline()) return onOffline();
    if (Instance()) Instance()->Init(std::move(onConnected));
}

/// Signs the player in if necessary, then opens a page of the game service. If the device is offline, shows a message.
void BaseGameServiceSpawner::ShowServicePage(const std::string& pageName,
                                             std::function<void(BaseGameServiceManager&)> showPage) {
    const auto onConnected = [showPage] {
        if (BaseGameServiceManager* service = BaseGameServiceManager::Instance()) showPage(*service);
    };
    const auto onOffline = [pageName] { ShowOfflineMessage(pageName); };
    Connect(onConnected, onOffline);
}

void BaseGameServiceSpawner::ShowOfflineMessage(const std::string& pageName) {
    QMobileNativeMessage(Localized("Sync Failed"),
                         Localized("No internet connection detected.\nPlease make sure you have a stable internet "
                                   "connection when accessing " +
                                   pageName + "."),
                         Localized("OK"));
}
