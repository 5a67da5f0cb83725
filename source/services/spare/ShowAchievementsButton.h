#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

/// A button that opens the game service's achievements and leaderboards. Signs the player in first if necessary.
class ShowAchievementsButton : public CachedTransformObject, public Touchable {
public:
    void OnEnabled() override;
    void OnStarted() override;
    void OnClick() override;

private:
    Sequence SetCanClickToTrue();

    bool canClick = true;
    DESCRIBE(ShowAchievementsButton, (CachedTransformObject), canClick, OnClick)
};
