#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "units/PlayerController.h"

class ItemController;
class ParticleHandler;
class UILabel;
class UISprite;
class UITexture;
class UiButtonController;
class UiFadeController;

/// Reveals a card that the player wins during a battle: it floats face down, turns at a tap, and flies into the book at
/// the next. The characters hold still meanwhile. A card that was bought turns by itself, and goes at a tap.
class UiCardUnlockController final : public CachedTransformObject {
public:
    /// The card's back shows, or its face.
    NESTED_ENUM(State, Hide, Show, Fly)

    inline static Ref<UiCardUnlockController> uiCardUnlock;

    /// Something happened on the stage that may bring a card.
    static void CheckTrigger(const std::string& _triggerName);
    static void Open(PlayerClassType _classType);
    /// In front of the menu where it was bought.
    static void ShowBought(PlayerClassType _classType);
    /// The next of the cards that had to wait, if it may come now.
    static void CheckQueue();
    /// None waits in the next battle.
    static void ForgetBattle();

    void OnButtonClick();

    void OnCreated() override;
    void OnFrame() override;

private:
    void OnTrigger(const std::string& name) { CheckTrigger(name); }
    void OnItemTaken(ItemController* item);
    void Reveal(PlayerClassType classType);
    Sequence Celebrate(PlayerClassType classType);
    void Show();
    void InitTween();
    void Float(Ref<Object> part);
    void Flash();
    void ShowNewCard();
    void StopFlashing();
    void EndShow();
    void PutAway();
    Sequence Leave();
    Sequence Fly();
    void FlyToBook(vec3 book);
    void Sparkle(vec3 book) const;
    void Close();
    void JoinDeck() const;
    void CancelTweenAll();
    void ShowSparkles(bool isShown);

    Ref<UITexture> card;
    Ref<UISprite> cardBack, flash;
    Ref<Object> banner;  // tells who it is
    Ref<UILabel> className;
    Ref<UiButtonController> uiButton;
    Ref<ParticleHandler> unlockParticles;
    Ref<UiFadeController> light;  // it shines from behind the card

    PlayerClassType activeClassToUnlock{};
    std::vector<PlayerClassType> queues;
    State state = State::Hide;
    bool isFlashing = false;  // and ignores taps
    bool isBought = false;
    vec3 cardSize{1};  // the picture is larger than its card
    DESCRIBE(UiCardUnlockController, (CachedTransformObject), card, cardBack, flash, banner, className, uiButton,
             unlockParticles, light, state, isFlashing, activeClassToUnlock, Open)
};
