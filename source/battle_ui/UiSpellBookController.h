#pragma once

#include <vector>

#include "battle_ui/SpellBookState.h"
#include "core/CachedTransformObject.h"

class AnimatedSprite;
class Sprite;
class SummonCard;

/// The summoner's book. A tap opens or closes it, and then its cards appear or disappear one after another in a glow.
/// The book hovers while nothing else happens.
class UiSpellBookController final : public CachedTransformObject {
public:
    inline static Ref<UiSpellBookController> spellBook;
    /// Fires when the book has finished opening or closing.
    inline static Event<> onSpellBookAnimDone;

    /// Opens the book at a page, or closes it from that page. Stops the animation that is running.
    static void AnimateSpellBook(bool isOpening, SpellBookState state);
    /// Shows or hides only the cards of a page. The book itself does not open or close.
    static void AnimateGlowCard(bool isOpening, SpellBookState state);
    /// Reveals one card in a glow. `slotIndex` is the index of the card's slot beside the book.
    static void GlowCardById(int slotIndex, SummonCard* card);
    // Open and close the book without cards, for the deck selection. Both return the duration in seconds.
    static float OpenSpellBook();
    static float CloseSpellBook();
    /// Closes the book for the next battle.
    static void ForgetBattle();
    /// Makes the book hover again after its movement was stopped. The book moves down first if it was moving up, and up
    /// if it was moving down.
    static void Float();

    static bool IsAnimating();
    /// Returns the duration of the book's opening animation in seconds, or 0 if no cards are appearing at the moment.
    static float AnimateTime();
    /// Whether the particles of the book and the glows behind its cards are shown.
    static bool ShowSprites();
    static void ShowSprites(bool areVisible);
    /// Returns the book's position in design coordinates, for cards that fly into it.
    static vec3 LocalPos();

    void OnSpellBookClick();

    void OnCreated() override;
    void OnDisabled() override;

private:
    using Cards = std::vector<Ref<SummonCard>>;

    static bool IgnoresTaps();
    Sequence OpenOrCloseBook(bool isOpening, SpellBookState state);
    // Both return the duration of the animation in seconds.
    float StartOpeningClip();
    float StartClosingClip();
    static void ShowTutorialPointers(SpellBookState state);
    Sequence PlayParticles();
    /// Moves the book up and down until the next animation.
    void Hover(bool isUpward);
    /// Moves the book back to the position from which it hovers.
    void ReturnToRestPosition();

    Sequence RevealCards(SpellBookState state);
    Sequence HideCards(SpellBookState state);
    /// Returns the card in each slot, or null for a slot without a card.
    Cards HideGlowsAndGetCards(SpellBookState state) const;
    /// Returns how many cards a page shows.
    static int CardCount(SpellBookState state);
    Sequence RevealCard(Ref<Sprite> glow, Ref<SummonCard> card);
    Sequence HideCard(Ref<Sprite> glow, Ref<SummonCard> card);
    void StartGlow(Sprite* glow, const SummonCard* card, float fromAlpha, float toAlpha, float seconds) const;

    Ref<AnimatedSprite> spellBookSprite, effectSprite;
    std::vector<Ref<Sprite>> glowCardSprites;  // one for each slot of a card

    Flag _isAnimating;  // cards are appearing or disappearing
    bool isOpened = false;
    bool isMovingUp = false;
    vec3 moveDownPos{0}, moveUpPos{0};
    bool _showSprites = true;
    DESCRIBE(UiSpellBookController, (CachedTransformObject), spellBookSprite, effectSprite, glowCardSprites, isOpened,
             _isAnimating)
};
