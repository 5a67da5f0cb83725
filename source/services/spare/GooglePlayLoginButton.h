#pragma once

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class UISprite;

/// A button that signs the player in to the game service or out of it. Its colour shows whether the player is signed
/// in.
class GooglePlayLoginButton : public Behaviour, public Touchable {
public:
    /// Logout: the player is signed out. Loggedin: the player is signed in. TryToLogin and TryToLogout: an attempt to
    /// sign in or out is running.
    NESTED_ENUM(State, Logout, Loggedin, TryToLogin, TryToLogout)

    State CurrentState() const;
    void CurrentState(State state);
    void OnGooglePlayChangeState();

    void OnCreated() override;
    void OnClick() override;

private:
    Color loginColor, logoutColor;
    Ref<UISprite> buttonSprite;
    State currentState = State::Logout;
    DESCRIBE(GooglePlayLoginButton, (), loginColor, logoutColor, buttonSprite, currentState, OnClick)
};
