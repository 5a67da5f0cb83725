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

void BaseGameServiceSpawner::Init(BaseGameServiceManager::OnInitComplete OnConnectComplete) {
    CustomGetComponent<GooglePlayManager>()->Init(std::move(OnConnectComplete));
}

void BaseGameServiceSpawner::Connect(std::function<void()> then, const std::function<void()>& noNetwork) {
    const BaseGameServiceManager* service = BaseGameServiceManager::Instance();
    if (service && service->IsConnected()) return then();
    if (!Device::IsOnline()) return noNetwork();
    if (Instance()) Instance()->Init(std::move(then));
}

void BaseGameServiceSpawner::Show(const std::string& what, std::function<void(BaseGameServiceManager&)> view) {
    Connect(
        [view] {
            if (BaseGameServiceManager* service = BaseGameServiceManager::Instance()) view(*service);
        },
        [&] { TellOutOfReach(what); });
}

void BaseGameServiceSpawner::TellOutOfReach(const std::string& what) {
    QMobileNativeMessage(Localized("Sync Failed"),
                         Localized("No internet connection detected.\nPlease make sure you have a stable internet "
                                   "connection when accessing " +
                                   what + "."),
                         Localized("OK"));
}
