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

    /// Makes the card glow, because its achievement can be claimed. `StopClaim` ends the glow.
    void CanClaim();
    void StopClaim();
    void Darken();
    void Whitten();
    void DisableDarkenSprite();
    void CancelTweens();

    // ---- for later, to set up new card layouts (spare/AchievementCard.cpp)
    /// Sets up the card in a new layout: finds its parts by the names of their objects, and sets `id` to the first two
    /// characters of the card's object name, such as "01".
    void Reset();

private:
    void ShowSealed(const std::string& labelSprite);

    State currentState = State::None;
    DESCRIBE(AchievementCard, (CachedTransformObject), id, sealedGlow, sealedLabel, darkenSprite, icon, highlight,
             background, buttonCtrl, currentState, DisableDarkenSprite, Reset)
};
