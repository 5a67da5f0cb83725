#include "services/spare/GooglePlayLoginButton.h"

#include "engine/device/Device.h"
#include "engine/interface/UISprite.h"
#include "services/GooglePlayManager.h"

DESCRIBED_BEHAVIOUR(GooglePlayLoginButton);

void GooglePlayLoginButton::OnCreated() {
    GooglePlayManager::OnGooglePlayConnected.Add(this, &GooglePlayLoginButton::OnGooglePlayChangeState);
    GooglePlayManager::OnGooglePlayDisconnected.Add(this, &GooglePlayLoginButton::OnGooglePlayChangeState);
}

void GooglePlayLoginButton::OnGooglePlayChangeState() {
    const BaseGameServiceManager* service = BaseGameServiceManager::Instance();
    CurrentState(service && service->IsConnected() ? State::Loggedin : State::Logout);
}

/// Signs the player in or out. Ignores clicks while an earlier attempt is still running.
void GooglePlayLoginButton::OnClick() {
    if (!Device::IsOnline()) return;
    switch (CurrentState()) {
        case State::Logout:  // the player is signed out
            return CurrentState(State::TryToLogin);
        case State::Loggedin:
            return CurrentState(State::TryToLogout);
        case State::TryToLogin:
        case State::TryToLogout:
            return;
    }
}

GooglePlayLoginButton::State GooglePlayLoginButton::CurrentState() const {
    Log::Info("CUrrent state is {}", ToText(currentState));
    return currentState;
}

/// Changes the state and the button's colour. TryToLogin starts to sign the player in, and TryToLogout starts to sign
/// the player out.
void GooglePlayLoginButton::CurrentState(State state) {
    currentState = state;
    if (state == State::Logout) buttonSprite->color = logoutColor;
    if (state == State::Loggedin) buttonSprite->color = loginColor;
    if (state == State::Logout || state == State::Loggedin) return;

    BaseGameServiceManager* service = BaseGameServiceManager::Instance();
    if (!service) return OnGooglePlayChangeState();  // changes the state to Logout
    state == State::TryToLogin ? service->ManualLogin() : service->LogOut();
}
