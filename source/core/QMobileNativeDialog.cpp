/*
 * Shows an alert with two or three buttons. The constructors do all the work: they hand the texts
 * to `Alert::Show` and pair each button with its callback.
 */
#include "core/QMobileNativeDialog.h"

#include "engine/device/Alert.h"

QMobileNativeDialog::QMobileNativeDialog(const std::string& titleId, const std::string& msgId, const std::string& yesId,
                                         const std::string& noId, Callback yesCallback, Callback noCallback) {
    // No lookup happens here: the ids reach the alert unchanged, just as the texts do in the other
    // constructor.
    Alert::Show(titleId, msgId, {{yesId, std::move(yesCallback)}, {noId, std::move(noCallback)}});
}

QMobileNativeDialog::QMobileNativeDialog(const std::string& title, const std::string& message, const std::string& yes,
                                         const std::string& no, const std::string& cancel, Callback yesCallback,
                                         Callback noCallback, Callback cancelCallBack) {
    Alert::Show(title, message,
                {{yes, std::move(yesCallback)}, {no, std::move(noCallback)}, {cancel, std::move(cancelCallBack)}});
}
