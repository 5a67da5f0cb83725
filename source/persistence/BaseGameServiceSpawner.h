#pragma once

#include <functional>
#include <string_view>

#include "core/Singleton.h"
#include "persistence/BaseGameServiceManager.h"

/// Brings the game service's manager into being when somebody first needs it.
class BaseGameServiceSpawner : public Singleton<BaseGameServiceSpawner> {
public:
    /// Signs in a player who has agreed to that before.
    void Init();
    /// Signs in, asking first if the player has not agreed yet.
    void Init(BaseGameServiceManager::OnInitComplete OnConnectComplete);
    /// Shows the player something of the service, and signs them in first if need be. Without a network there is only
    /// a message, which is translated.
    static void Show(std::function<void(BaseGameServiceManager&)> view, std::string_view noNetwork);

    template <class T>
    T* CustomGetComponent() {
        return object->GetOrAdd<T>();
    }

    DESCRIBE(BaseGameServiceSpawner, (CachedTransformObject), (void())Init)
};
