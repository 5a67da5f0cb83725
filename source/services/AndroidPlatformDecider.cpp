/*
 * Splits Android builds into two exclusive cases by one flag; on other platforms both queries
 * return false.
 */
#include "services/AndroidPlatformDecider.h"

#include "engine/device/Device.h"

DESCRIBED_BEHAVIOUR(AndroidPlatformDecider);

void AndroidPlatformDecider::OnCreated() {
    // The condition also holds on other platforms than Android.
    if (!IsAmazonBuild() && gameCircleManagerObject) gameCircleManagerObject->Destroy();
}

bool AndroidPlatformDecider::IsAndroidBuild() const {
    return Device::CurrentPlatform() == Device::Platform::Android && !isAmazonBuild;
}

bool AndroidPlatformDecider::IsAmazonBuild() const {
    return Device::CurrentPlatform() == Device::Platform::Android && isAmazonBuild;
}
