#pragma once

#include <functional>
#include <string>

#include "core/Singleton.h"
#include "services/BaseGameServiceManager.h"

/// Brings the game service's manager into being when somebody first needs it.
class BaseGameServiceSpawner : public Singleton<BaseGameServiceSpawner> {
public:
    /// Signs in a player who has agreed to that before.
    void Init();
    /// Signs in, asking first if the player has not agreed yet.
    void Init(BaseGameServiceManager::OnInitComplete OnConnectComplete);
    /// Goes on at once with a player who is signed in, and with anybody else when the attempt to sign in has ended.
    /// Without a network there is none.
    static void Connect(std::function<void()> then, const std::function<void()>& noNetwork);
    /// Shows the player something of the service, "Leaderboards", or tells that it is out of reach.
    static void Show(const std::string& what, std::function<void(BaseGameServiceManager&)> view);
    /// There is no network to reach something by: "Saved Games".
    static void TellOutOfReach(const std::string& what);

    template <class T>
    T* CustomGetComponent() {
        return object->GetOrAdd<T>();
    }

    DESCRIBE(BaseGameServiceSpawner, (CachedTransformObject), (void())Init)
};
