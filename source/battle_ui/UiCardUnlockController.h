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

/// Reveals the card of a new unit. A card that the player wins in a battle floats face down, turns over at the first
/// tap, and flies into the spell book at the second. A card that was bought in a menu turns over by itself, and fades
/// out at a tap. All characters stand still meanwhile.
class UiCardUnlockController final : public CachedTransformObject {
public:
    /// What the player sees of the card.
    /// - Hide: its back.
    /// - Show: its face.
    /// - Fly: a card that was bought is fading out. Despite the name, not used for a card that flies into the spell
    ///   book.
    NESTED_ENUM(State, Hide, Show, Fly)

    inline static Ref<UiCardUnlockController> uiCardUnlock;

    /// Called when a trigger fires. A trigger is a named event of the battle. If the player gets the card of a new unit
    /// for this event, reveals the card. A card that he has to pick up first is revealed later.
    static void CheckTrigger(const std::string& _triggerName);
    /// Reveals a card that the player has won. If the panel cannot open now, the card waits in a queue.
    static void Open(PlayerClassType _classType);
    /// Reveals a card that the player has bought, in front of the menu.
    static void ShowBought(PlayerClassType _classType);
    /// Reveals the next waiting card, if there is one and the panel can open now (see UiGameController::CanOpenPanel).
    static void CheckQueue();
    /// Removes the waiting cards when a battle ends, so that they do not appear in the next one.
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
    void SetSparklesVisible(bool isVisible);

    Ref<UITexture> card;
    Ref<UISprite> cardBack, flash;
    Ref<Object> banner;  // the ribbon with the name of the unit's class
    Ref<UILabel> className;
    Ref<UiButtonController> uiButton;
    Ref<ParticleHandler> unlockParticles;
    Ref<UiFadeController> light;  // shines behind the card

    PlayerClassType activeClassToUnlock{};
    std::vector<PlayerClassType> queues;
    State state = State::Hide;
    bool isFlashing = false;  // true while the card turns over or disappears; taps are ignored then
    bool isBought = false;
    vec3 cardFaceScale{1};  // the scale of `card` in the layout
    DESCRIBE(UiCardUnlockController, (CachedTransformObject), card, cardBack, flash, banner, className, uiButton,
             unlockParticles, light, state, isFlashing, activeClassToUnlock, Open)
};
