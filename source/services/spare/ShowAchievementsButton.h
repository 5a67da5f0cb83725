#pragma once

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

/// Opens the game service's achievements and leaderboards, and signs the player in first if need be.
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
