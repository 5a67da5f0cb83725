#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "records/GameData.h"

class UISprite;
class UiButtonController;

/// One achievement on the achievement panel: sealed until it is achieved, glowing until it is claimed.
class AchievementCard : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Claimed, Available, NotAvailable)
    static constexpr float WHITE_ALPHA = 0.8f, WHITE_TIME = 1;  // the light of one that was just claimed

    std::string id;  // "ach_001"
    Ref<UISprite> sealedGlow, sealedLabel, darkenSprite, icon, highlight, background;
    Ref<UiButtonController> buttonCtrl;
    const GameData::Achievement* assignedAchievement = nullptr;  // the global record; it stays for the whole run

    State CurrentState() const { return currentState; }
    /// Changes the look with it.
    void CurrentState(State state);
    UISprite* Icon() const { return icon; }

    /// Lets the card glow: there is something to claim.
    void CanClaim();
    void StopClaim();
    void Darken();
    void Whitten();
    void DisableDarkenSprite();
    void CancelTweens();

    // ---- for later, when somebody lays out a card anew (spare/AchievementCard.cpp)
    /// Takes its number and its parts from the names of the objects.
    void Reset();

private:
    void Seal(const std::string& label);

    State currentState = State::None;
    DESCRIBE(AchievementCard, (CachedTransformObject), id, sealedGlow, sealedLabel, darkenSprite, icon, highlight,
             background, buttonCtrl, currentState, DisableDarkenSprite, Reset)
};
