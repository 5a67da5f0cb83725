#pragma once

#include <functional>
#include <string>

/// Asks the player to rate the game. He can accept, decline, or decide later. The constructor shows the question in
/// front of everything and returns at once.
class QMobileNativeRateUs {
public:
    using Callback = std::function<void()>;

    QMobileNativeRateUs(const std::string& titleId, const std::string& msgId, const std::string& yesId,
                        const std::string& laterId, const std::string& noId, Callback declineCallback,
                        Callback rateUsCallback, Callback remindCallback);
};
