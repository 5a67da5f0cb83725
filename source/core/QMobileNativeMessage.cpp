/*
 * Passes the texts and the callback to an alert with a single button, moving the callback into it.
 */
#include "core/QMobileNativeMessage.h"

#include "engine/device/Alert.h"

QMobileNativeMessage::QMobileNativeMessage(const std::string& titleId, const std::string& msgId,
                                           const std::string& yesId, std::function<void()> callback) {
    Alert::Show(titleId, msgId, {{yesId, std::move(callback)}});
}
