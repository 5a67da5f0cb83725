#pragma once

#include <functional>
#include <string>

/// A question with two or three answers, in front of everything. The constructor shows the question and returns at
/// once. When the player chooses an answer, the callback of this answer is called. The texts are not translated.
class QMobileNativeDialog {
public:
    using Callback = std::function<void()>;

    QMobileNativeDialog(const std::string& titleId, const std::string& msgId, const std::string& yesId,
                        const std::string& noId, Callback yesCallback, Callback noCallback);
    QMobileNativeDialog(const std::string& title, const std::string& message, const std::string& yes,
                        const std::string& no, const std::string& cancel, Callback yesCallback, Callback noCallback,
                        Callback cancelCallBack);
};
