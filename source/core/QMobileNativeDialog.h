#pragma once

#include <functional>
#include <string>

/// A question in front of everything, with two or three answers. Making one shows it; the answer comes later, to the
/// callback of the button. The texts are shown as they are given.
class QMobileNativeDialog {
public:
    using Callback = std::function<void()>;

    QMobileNativeDialog(const std::string& titleId, const std::string& msgId, const std::string& yesId,
                        const std::string& noId, Callback yesCallback, Callback noCallback);
    QMobileNativeDialog(const std::string& title, const std::string& message, const std::string& yes,
                        const std::string& no, const std::string& cancel, Callback yesCallback, Callback noCallback,
                        Callback cancelCallBack);
};
