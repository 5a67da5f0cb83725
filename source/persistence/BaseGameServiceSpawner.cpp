/*
 * Creates the Google Play manager on demand and routes sign-in through it. Show runs the view at
 * once when connected, shows a message when offline, and otherwise passes the view on as the
 * callback of Init.
 */
#include "persistence/BaseGameServiceSpawner.h"

#include "engine/device/Device.h"
#include "menus/QMobileNativeMessage.h"
#include "persistence/GooglePlayManager.h"
#include "persistence/LocalizationManager.h"

DESCRIBED_BEHAVIOUR(BaseGameServiceSpawner);

void BaseGameServiceSpawner::Init() {
    // Added even when automatic sign-in is off.
    auto* manager = CustomGetComponent<GooglePlayManager>();
    if (BaseGameServiceManager::ShouldAutoSignIn()) manager->Init();
}

void BaseGameServiceSpawner::Init(BaseGameServiceManager::OnInitComplete OnConnectComplete) {
    CustomGetComponent<GooglePlayManager>()->Init(std::move(OnConnectComplete));
}

void BaseGameServiceSpawner::Show(std::function<void(BaseGameServiceManager&)> view, std::string_view noNetwork) {
    // Holds a copy of the view and looks the manager up when run, since none may exist yet.
    const auto show = [view] {
        if (BaseGameServiceManager* service = BaseGameServiceManager::Instance()) view(*service);
    };
    const BaseGameServiceManager* service = BaseGameServiceManager::Instance();
    if (service && service->IsConnected()) return show();
    if (!Device::IsOnline()) {
        QMobileNativeMessage(Localized("Sync Failed"), Localized(noNetwork), Localized("OK"));
    } else if (Instance()) {
        Instance()->Init(show);
    }
}
