#include "core/QMobileNativeRateUs.h"

#include "engine/device/Alert.h"

/// Asks the player to rate the game. The buttons appear in this order: no, yes, later.
QMobileNativeRateUs::QMobileNativeRateUs(const std::string& titleId, const std::string& msgId, const std::string& yesId,
                                         const std::string& laterId, const std::string& noId, Callback declineCallback,
                                         Callback rateUsCallback, Callback remindCallback) {
    using Alert::Look;  // the meaning of a button, which decides its colour
    Alert::Show(titleId, msgId,
                {{noId, std::move(declineCallback), Look::No},
                 {yesId, std::move(rateUsCallback), Look::Yes},
                 {laterId, std::move(remindCallback), Look::Other}});
}
