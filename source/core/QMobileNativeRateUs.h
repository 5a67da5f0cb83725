#pragma once

#include <functional>
#include <string>

/// A question that can be declined, accepted, or left for later.
class QMobileNativeRateUs {
public:
    using Callback = std::function<void()>;

    QMobileNativeRateUs(const std::string& titleId, const std::string& msgId, const std::string& yesId,
                        const std::string& laterId, const std::string& noId, Callback declineCallback,
                        Callback rateUsCallback, Callback remindCallback);
};
