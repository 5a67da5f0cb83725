/*
 * Constructing the object shows an alert with three answers, each paired with its own callback.
 */
#include "menus/QMobileNativeRateUs.h"

#include "engine/device/Alert.h"

QMobileNativeRateUs::QMobileNativeRateUs(const std::string& titleId, const std::string& msgId, const std::string& yesId,
                                         const std::string& laterId, const std::string& noId, Callback declineCallback,
                                         Callback rateUsCallback, Callback remindCallback) {
    // The texts arrive in the order yes, later, no, but the callbacks as no, yes, later.
    Alert::Show(
        titleId, msgId,
        {{noId, std::move(declineCallback)}, {yesId, std::move(rateUsCallback)}, {laterId, std::move(remindCallback)}});
}
