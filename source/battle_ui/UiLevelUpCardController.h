#pragma once

#include "core/CachedTransformObject.h"
#include "engine/scene/Registry.h"
#include "units/PlayerController.h"

class UIPanel;
class UISprite;
class UITexture;

/// Shows the card of a unit whose next level the player has bought, and then gives the unit that level. The battle is
/// paused while the card is visible.
class UiLevelUpCardController final : public CachedTransformObject {
public:
    inline static Ref<UiLevelUpCardController> uiLevelupCard;

    static void LevelUp(PlayerController* unit, int currentLevel);

    void OnCreated() override;

private:
    void OnLevelUp(PlayerController* unit, PlayerController::LevelUpStep step);
    Sequence DarkenAndShowCard(Ref<PlayerController> unit);
    void DrawStart();
    void FadeLight(float fromAlpha, float toAlpha, float seconds) const;
    void AnimateStreak();
    void AnimateGlint();
    void AnimateCard();
    void DrawEnd();
    void PostLevelUp();
    void HideAndReset();

    Ref<UITexture> cardSprite;
    Ref<UISprite> cardWhite;   // a white copy of the card, which fades out
    Ref<UISprite> cardWhite2;  // a white flash that shrinks to the size of the card
    Ref<UISprite> whiteFlash;  // a streak of light across the screen
    Ref<UIPanel> light;        // shines behind the card

    vec3 initCardSpriteScale{1};
    Ref<PlayerController> chosenPlayer;
    Registry<PlayerController> waitingUnits;  // units whose cards are still to be shown
    bool isLevellingUp = false;
    DESCRIBE(UiLevelUpCardController, (CachedTransformObject), cardSprite, cardWhite, cardWhite2, whiteFlash, light,
             isLevellingUp)
};

/// A component that does nothing. The layout of the level-up card contains it.
class UiLevelUpCardHandler final : public Behaviour {
    DESCRIBE(UiLevelUpCardHandler, ())
};
