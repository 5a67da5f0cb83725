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

/// Reveals a card that the player wins during a battle. The card floats face down, turns over at the first tap, and
/// flies into the book at the second. The characters stand still meanwhile. A card that was bought turns over by itself
/// and disappears at a tap.
class UiCardUnlockController final : public CachedTransformObject {
public:
    /// Hide: the card lies face down. Show: it lies face up. Fly: a bought card is fading out. A won card keeps the
    /// state Show while it flies into the book.
    NESTED_ENUM(State, Hide, Show, Fly)

    inline static Ref<UiCardUnlockController> uiCardUnlock;

    /// Reveals the card that the stage gives to the player when this trigger fires, if there is one.
    static void CheckTrigger(const std::string& _triggerName);
    /// Reveals a card that was won, or adds it to the queue if another window is open.
    static void Open(PlayerClassType _classType);
    /// Reveals a bought card in front of the menu.
    static void ShowBought(PlayerClassType _classType);
    /// Reveals the next card in the queue if no other window is open.
    static void CheckQueue();
    /// Clears the queue, so that no card is revealed in the next battle.
    static void ForgetBattle();

    void OnButtonClick();

    void OnCreated() override;
    void OnFrame() override;

private:
    void OnTrigger(const std::string& name) { CheckTrigger(name); }
    void OnItemTaken(ItemController* item);
    void Reveal(PlayerClassType classType);
    Sequence RevealBoughtCard(PlayerClassType classType);
    void Show();
    void InitTween();
    void Float(Ref<Object> part);
    void Flash();
    void ShowNewCard();
    void StopFlashing();
    void HideAllButCard();
    void EndReveal();
    Sequence FadeOutBoughtCard();
    Sequence MoveWonCardToBook();
    void AnimateFlightToBook(vec3 bookPosition);
    void EmitSparkles(vec3 bookPosition) const;
    void Close();
    void AddCardToDeck() const;
    void CancelTweenAll();
    void ShowSparkles(bool isVisible);

    Ref<UITexture> card;
    Ref<UISprite> cardBack, flash;
    Ref<Object> banner;  // shows the name of the class
    Ref<UILabel> className;
    Ref<UiButtonController> uiButton;
    Ref<ParticleHandler> unlockParticles;
    Ref<UiFadeController> light;  // behind the card

    PlayerClassType activeClassToUnlock{};
    std::vector<PlayerClassType> queues;
    State state = State::Hide;
    bool isFlashing = false;  // an animation is running; taps are ignored
    bool isBought = false;
    vec3 cardTextureScale{1};  // scale of `card`, whose texture has a margin around the card
    DESCRIBE(UiCardUnlockController, (CachedTransformObject), card, cardBack, flash, banner, className, uiButton,
             unlockParticles, light, state, isFlashing, activeClassToUnlock, Open)
};
