#pragma once

#include <vector>

#include "battle_ui/SpellBookState.h"
#include "core/CachedTransformObject.h"

class AnimatedSprite;
class Sprite;
class SummonCard;

/// The summoner's book. A tap opens or closes it; then its cards appear or go one after another, in a glow. While
/// nothing happens it hovers.
class UiSpellBookController final : public CachedTransformObject {
public:
    inline static Ref<UiSpellBookController> spellBook;
    inline static Event<> onSpellBookAnimDone;

    /// Opens to a page, or closes from it. What it was doing ends.
    static void AnimateSpellBook(bool isOpening, SpellBookState state);
    /// The cards alone.
    static void AnimateGlowCard(bool isOpening, SpellBookState state);
    /// Reveals one card.
    static void GlowCardById(int id, SummonCard* card);
    // Without cards, for the deck selection. Both answer how long they take.
    static float OpenSpellBook();
    static float CloseSpellBook();
    /// The next battle begins with a closed book.
    static void ForgetBattle();
    /// Hovers on, the other way.
    static void Float();

    static bool IsAnimating();
    /// How long it takes to open, while it does.
    static float AnimateTime();
    static bool ShowSprites();
    static void ShowSprites(bool isShow);
    /// Its place in the design, for cards that fly into it.
    static vec3 LocalPos();

    void OnSpellBookClick();

    void OnCreated() override;
    void OnDisabled() override;

private:
    using Cards = std::vector<Ref<SummonCard>>;

    static bool IgnoresTaps();
    Sequence TurnBook(bool isOpening, SpellBookState state);
    // Both answer how long it takes.
    float BeginToOpen();
    float BeginToClose();
    static void PointAtCards(SpellBookState state);
    Sequence ShowParticles();
    /// Up and down, for as long as nothing else happens.
    void Hover(bool up);
    void Rest();

    Sequence RevealCards(SpellBookState state);
    Sequence HideCards(SpellBookState state);
    /// One for each place; none where the page has no card.
    Cards CardsOf(SpellBookState state) const;
    /// How many of them a page shows.
    static int Shown(SpellBookState state);
    Sequence RevealCard(Ref<Sprite> glow, Ref<SummonCard> card);
    Sequence HideCard(Ref<Sprite> glow, Ref<SummonCard> card);
    void BeginToGlow(Sprite* glow, const SummonCard* card, float from, float to, float seconds) const;

    Ref<AnimatedSprite> spellBookSprite, effectSprite;
    std::vector<Ref<Sprite>> glowCardSprites;  // one for each place of a card

    Flag _isAnimating;  // cards appear or go
    bool isOpened = false;
    bool isMovingUp = false;
    vec3 moveDownPos{0}, moveUpPos{0};
    bool _showSprites = true;
    DESCRIBE(UiSpellBookController, (CachedTransformObject), spellBookSprite, effectSprite, glowCardSprites, isOpened,
             _isAnimating)
};
