#include "persistence/BaseGameServiceSpawner.h"

#include "engine/data/DescribedBehaviour.h"
#include "persistence/GooglePlayManager.h"

DESCRIBED_BEHAVIOUR(BaseGameServiceSpawner);

void BaseGameServiceSpawner::Init() {
    auto* manager = CustomGetComponent<GooglePlayManager>();
    if (BaseGameServiceManager::ShouldAutoSignIn()) manager->Init();
}

void BaseGameServiceSpawner::Init(BaseGameServiceManager::OnInitComplete OnConnectComplete) {
    CustomGetComponent<GooglePlayManager>()->Init(std::move(OnConnectComplete));
}
