#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "records/GameData.h"

class UISprite;
class UiButtonController;

/// The card of an achievement. It is sealed until the achievement is achieved, and glows until it is claimed.
class AchievementCard : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Claimed, Available, NotAvailable)
    /// Opacity and duration in seconds of the white flash on a card that was just claimed.
    static constexpr float FLASH_ALPHA = 0.8f, FLASH_SECONDS = 1;

    std::string id;  // such as "ach_001"
    Ref<UISprite> sealedGlow, sealedLabel, darkenSprite, icon, highlight, background;
    Ref<UiButtonController> buttonCtrl;
    const GameData::Achievement* assignedAchievement = nullptr;  // points into the game data, which is never freed

    State CurrentState() const { return currentState; }
    /// Sets the state and updates the card's look.
    void CurrentState(State state);
    UISprite* Icon() const { return icon; }

    /// Makes the card glow, because it can be claimed.
    void CanClaim();
    void StopClaim();
    void Darken();
    void Whitten();
    void DisableDarkenSprite();
    void CancelTweens();

    // ---- for later, to set up new card layouts (spare/AchievementCard.cpp)
    /// Finds the card's parts by the names of their objects, and sets `id` to the first two characters of its own
    /// object's name.
    void Reset();

private:
    void ShowSealed(const std::string& labelSprite);

    State currentState = State::None;
    DESCRIBE(AchievementCard, (CachedTransformObject), id, sealedGlow, sealedLabel, darkenSprite, icon, highlight,
             background, buttonCtrl, currentState, DisableDarkenSprite, Reset)
};
