#pragma once

#include <functional>
#include <string>

/// A message in front of everything, with one button.
class QMobileNativeMessage {
public:
    QMobileNativeMessage(const std::string& titleId, const std::string& msgId, const std::string& yesId,
                         std::function<void()> callback = nullptr);
};
