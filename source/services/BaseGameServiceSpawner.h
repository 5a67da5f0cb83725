#pragma once

#include <functional>
#include <string>

#include "core/Singleton.h"
#include "services/BaseGameServiceManager.h"

/// Creates the game service manager when it is first needed. The game service is the platform's online service with
/// achievements and leaderboards.
class BaseGameServiceSpawner : public Singleton<BaseGameServiceSpawner> {
public:
    /// Signs the player in to the game service, but only if the player has agreed to that before.
    void Init();
    /// Signs the player in to the game service. Asks first if the player has not agreed yet.
    void Init(BaseGameServiceManager::OnInitComplete onComplete);
    /// Signs the player in to the game service if necessary, then calls `onConnected`, even if signing in has failed.
    /// If the player is not signed in and the device is offline, only calls `onOffline`. If the player refuses to be
    /// signed in, calls neither of them.
    static void Connect(std::function<void()> onConnected, const std::function<void()>& onOffline);
    /// Signs the player in if necessary, then calls `showPage`, which opens a page of the game service. If the device
    /// is offline, shows a message instead. The message contains the page's name `pageName`, such as "Leaderboards".
    static void ShowServicePage(const std::string& pageName, std::function<void(BaseGameServiceManager&)> showPage);
    /// Tells the player that a page, such as "Saved Games", needs a network connection.
    static void ShowOfflineMessage(const std::string& pageName);

    template <class T>
    T* CustomGetComponent() {
        return object->GetOrAdd<T>();
    }

    DESCRIBE(BaseGameServiceSpawner, (CachedTransformObject), (void())Init)
};
