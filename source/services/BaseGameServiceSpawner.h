#pragma once

#include <functional>
#include <string>

#include "core/Singleton.h"
#include "services/BaseGameServiceManager.h"

/// Creates the game service manager when it is first needed.
class BaseGameServiceSpawner : public Singleton<BaseGameServiceSpawner> {
public:
    /// Signs the player in if the player has agreed to that before.
    void Init();
    /// Signs in, asking first if the player has not agreed yet.
    void Init(BaseGameServiceManager::OnInitComplete OnConnectComplete);
    /// Calls `then` at once if the player is signed in, otherwise after an attempt to sign in. Calls `noNetwork`
    /// instead if the device is offline.
    static void Connect(std::function<void()> then, const std::function<void()>& noNetwork);
    /// Signs in if necessary, then calls `view`, which shows a page of the service. If the device is offline, shows a
    /// message that names the page, such as "Leaderboards".
    static void Show(const std::string& what, std::function<void(BaseGameServiceManager&)> view);
    /// Shows a message that `what` needs a network connection, for example "Saved Games".
    static void TellOutOfReach(const std::string& what);

    template <class T>
    T* CustomGetComponent() {
        return object->GetOrAdd<T>();
    }

    DESCRIBE(BaseGameServiceSpawner, (CachedTransformObject), (void())Init)
};
