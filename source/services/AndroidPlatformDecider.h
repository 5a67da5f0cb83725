#pragma once

#include "core/Singleton.h"

/// Tells an ordinary Android build from one for the Amazon store, which has a game service of its own.
class AndroidPlatformDecider : public Singleton<AndroidPlatformDecider> {
public:
    bool IsAndroidBuild() const;
    bool IsAmazonBuild() const;

    void OnCreated() override;

private:
    Ref<Object> gameCircleManagerObject;  // needed by that store alone
    bool isAmazonBuild = false;
    DESCRIBE(AndroidPlatformDecider, (CachedTransformObject), gameCircleManagerObject, isAmazonBuild, IsAndroidBuild,
             IsAmazonBuild)
};
