#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "records/GameData.h"

class UISprite;
class UiButtonController;

/// The card of an achievement on the achievement screen. The card is dark until the player claims the achievement. It
/// glows when the achievement can be claimed.
class AchievementCard : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Claimed, Available, NotAvailable)
    static constexpr float FLASH_ALPHA = 0.8f;  // opacity at which the white flash begins when a card is claimed
    static constexpr float FLASH_SECONDS = 1;   // time in which the flash fades away

    std::string id;  // the achievement's name, such as "ach_001"
    Ref<UISprite> sealedGlow, sealedLabel, darkenSprite, icon, highlight, background;
    Ref<UiButtonController> buttonCtrl;
    /// The achievement's record in the game data. Null until the achievement screen opens.
    const GameData::Achievement* assignedAchievement = nullptr;

    State CurrentState() const { return currentState; }
    /// Sets the state and updates the card's look.
    void CurrentState(State state);
    UISprite* Icon() const { return icon; }

    /// Makes the card glow, because its achievement can be claimed.
    void CanClaim();
    /// Ends the glow that `CanClaim` has started.
    void StopClaim();
    void Darken();
    void Whitten();
    void DisableDarkenSprite();
    void CancelTweens();

    // ---- for later, to set up new card layouts (spare/AchievementCard.cpp)
    /// Finds the card's sprites by the names of their objects. Only developers use this, when they make a new card.
    void Reset();

private:
    void ShowSealed(const std::string& labelSprite);

    State currentState = State::None;
    DESCRIBE(AchievementCard, (CachedTransformObject), id, sealedGlow, sealedLabel, darkenSprite, icon, highlight,
             background, buttonCtrl, currentState, DisableDarkenSprite, Reset)
};
