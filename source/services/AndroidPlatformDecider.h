#pragma once

#include "core/Singleton.h"

/// Tells whether this is an ordinary Android build or one for the Amazon store, which has a game service of its own.
class AndroidPlatformDecider : public Singleton<AndroidPlatformDecider> {
public:
    bool IsAndroidBuild() const;
    bool IsAmazonBuild() const;

    void OnCreated() override;

private:
    Ref<Object> gameCircleManagerObject;  // object of the Amazon store's game service; destroyed in other builds
    bool isAmazonBuild = false;
    DESCRIBE(AndroidPlatformDecider, (CachedTransformObject), gameCircleManagerObject, isAmazonBuild, IsAndroidBuild,
             IsAmazonBuild)
};
