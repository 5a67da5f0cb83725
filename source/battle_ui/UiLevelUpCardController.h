#pragma once

#include "core/CachedTransformObject.h"
#include "engine/scene/Registry.h"
#include "units/PlayerController.h"

class UIPanel;
class UISprite;
class UITexture;

/// Shows the card of a unit that gains a level, while the battle is paused. Afterwards the unit gets the level. The
/// animation runs in real time, because of the pause.
class UiLevelUpCardController final : public CachedTransformObject {
public:
    inline static Ref<UiLevelUpCardController> uiLevelupCard;

    static void LevelUp(PlayerController* _player, int _level);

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
    Ref<UISprite> cardWhite, cardWhite2, whiteFlash;
    Ref<UIPanel> light;  // behind the cards

    vec3 initCardSpriteScale{1};
    Ref<PlayerController> chosenPlayer;
    Registry<PlayerController> waitingUnits;  // units whose cards are shown next
    bool isLevellingUp = false;
    DESCRIBE(UiLevelUpCardController, (CachedTransformObject), cardSprite, cardWhite, cardWhite2, whiteFlash, light,
             isLevellingUp)
};

/// An empty behaviour. It only marks the object in the layout that contains the level-up card.
class UiLevelUpCardHandler final : public Behaviour {
    DESCRIBE(UiLevelUpCardHandler, ())
};
