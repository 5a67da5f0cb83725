#include "core/QMobileNativeRateUs.h"

#include "engine/device/Alert.h"

QMobileNativeRateUs::QMobileNativeRateUs(const std::string& titleId, const std::string& msgId, const std::string& yesId,
                                         const std::string& laterId, const std::string& noId, Callback declineCallback,
                                         Callback rateUsCallback, Callback remindCallback) {
    using Alert::Look;
    Alert::Show(titleId, msgId,
                {{noId, std::move(declineCallback), Look::No},
                 {yesId, std::move(rateUsCallback), Look::Yes},
                 {laterId, std::move(remindCallback), Look::Other}});
}
