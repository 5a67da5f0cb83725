#pragma once

#include <functional>
#include <string>

/// A question with three answers, in front of everything: accept, decline, or decide later. The constructor shows it
/// and returns at once.
class QMobileNativeRateUs {
public:
    using Callback = std::function<void()>;

    QMobileNativeRateUs(const std::string& titleId, const std::string& msgId, const std::string& yesId,
                        const std::string& laterId, const std::string& noId, Callback declineCallback,
                        Callback rateUsCallback, Callback remindCallback);
};
