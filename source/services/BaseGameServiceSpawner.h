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
    void Init(BaseGameServiceManager::OnInitComplete onComplete);
    /// Calls `onConnected` at once if the player is signed in, otherwise after an attempt to sign in. Calls `onOffline`
    /// instead if the device is offline.
    static void Connect(std::function<void()> onConnected, const std::function<void()>& onOffline);
    /// Signs in if necessary, then calls `showPage`, which shows a page of the game service. If the device is offline,
    /// shows a message that names the page, such as "Leaderboards".
    static void ShowServicePage(const std::string& pageName, std::function<void(BaseGameServiceManager&)> showPage);
    /// Shows a message that a page, such as "Saved Games", needs a network connection.
    static void ShowOfflineMessage(const std::string& pageName);

    template <class T>
    T* CustomGetComponent() {
        return object->GetOrAdd<T>();
    }

    DESCRIBE(BaseGameServiceSpawner, (CachedTransformObject), (void())Init)
};
