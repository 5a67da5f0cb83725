#pragma once

#include <vector>

#include "battle_ui/SpellBookState.h"
#include "core/CachedTransformObject.h"

class AnimatedSprite;
class Sprite;
class SummonCard;

/// The spell book on the battle screen. It contains the cards with which the player summons units. A tap opens or
/// closes the book, and its cards appear or disappear in a glow. Afterwards the book moves slowly up and down.
class UiSpellBookController final : public CachedTransformObject {
public:
    inline static Ref<UiSpellBookController> spellBook;
    /// Fires when the book has finished opening or closing. Nothing listens to this event yet.
    inline static Event<> onSpellBookAnimDone;

    /// Opens or closes the book, and shows or hides its cards. `page` tells which cards: those that summon units, or
    /// the one that upgrades the summoner.
    static void AnimateSpellBook(bool isOpening, SpellBookState page);
    /// Shows or hides the cards of one page of the book. The book itself does not open or close.
    static void AnimateGlowCard(bool isOpening, SpellBookState page);
    /// Shows one card of the book in a glow. `slotIndex` is the index of the card's place beside the book.
    static void GlowCardById(int slotIndex, SummonCard* card);
    /// Opens the book without its cards, while the player chooses his units for the battle. Returns how many seconds
    /// this takes.
    static float OpenSpellBook();
    /// Closes the book when the player has chosen his units for the battle. Returns how many seconds this takes.
    static float CloseSpellBook();
    /// Closes the book at once when the battle is over, so that the next battle begins with a closed book.
    static void ForgetBattle();
    /// Makes the book hover again after a popup has closed.
    static void Float();

    /// Whether cards are appearing or disappearing at the moment.
    static bool IsAnimating();
    /// Returns how many seconds the book takes to open, or 0 if it is not opening. Not used yet.
    static float AnimateTime();
    /// Whether the particles of the book and the glow of its cards are switched on.
    static bool ShowSprites();
    /// Switches the particles of the book and the glow of its cards on or off.
    static void ShowSprites(bool areVisible);
    /// Returns the position of the book on the screen, in design coordinates (1024 x 768). Cards that the player wins
    /// fly to this position.
    static vec3 LocalPos();

    /// Called when the player taps the book. Opens or closes it. If it cannot be used at the moment, shakes it instead.
    void OnSpellBookClick();

    void OnCreated() override;
    void OnDisabled() override;

private:
    /// The card in each slot beside the book, or null for a slot without a card.
    using Cards = std::vector<Ref<SummonCard>>;

    /// Returns true while taps cannot open or close the book, for example because a tutorial asks the player to do
    /// something else.
    static bool IgnoresTaps();
    Sequence OpenOrCloseBook(bool isOpening, SpellBookState page);
    /// Starts to open the book. Returns how many seconds this takes.
    float StartOpeningClip();
    /// Starts to close the book. Returns how many seconds this takes.
    float StartClosingClip();
    static void ShowTutorialPointers(SpellBookState page);
    Sequence PlayParticles();
    /// Moves the book up and down, again and again. `isUpward` is the direction of the first movement.
    void Hover(bool isUpward);
    /// Moves the book down to its lowest position, without hovering.
    void ReturnToRestPosition();

    /// Lets the cards of a page appear one after another.
    Sequence RevealPage(SpellBookState page);
    /// Lets the cards of a page disappear.
    Sequence HidePage(SpellBookState page);
    /// Hides the glows around the cards. Returns the cards of this page of the book.
    Cards HideGlowsAndGetCards(SpellBookState page) const;
    /// Returns how many cards a page of the book has: one for each unit that the player can summon, or only the card
    /// that upgrades the summoner.
    static int CardCount(SpellBookState page);
    Sequence RevealCard(Ref<Sprite> glow, Ref<SummonCard> card);
    Sequence HideCard(Ref<Sprite> glow, Ref<SummonCard> card);
    void StartGlow(Sprite* glow, const SummonCard* card, float fromAlpha, float toAlpha, float seconds) const;

    Ref<AnimatedSprite> spellBookSprite;
    Ref<AnimatedSprite> effectSprite;          // the particles of the book; null if it has none
    std::vector<Ref<Sprite>> glowCardSprites;  // the glow of each slot beside the book

    Flag _isAnimating;
    bool isOpened = false;
    bool isMovingUp = false;
    vec3 moveDownPos{0};       // lowest position of the hovering book
    vec3 moveUpPos{0};         // highest position of the hovering book
    bool _showSprites = true;  // whether the book's particles and the glow of its cards are switched on
    DESCRIBE(UiSpellBookController, (CachedTransformObject), spellBookSprite, effectSprite, glowCardSprites, isOpened,
             _isAnimating)
};
