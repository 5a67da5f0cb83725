#include "battle_ui/UiSpellBookController.h"

#include <algorithm>

#include "battle_ui/SpellBookPage.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiHintController.h"
#include "battle_ui/UiMainController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/GameController.h"
#include "battlefield/Permit.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiButtonController.h"
#include "engine/draw/Animator.h"
#include "engine/interface/Interface.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(UiSpellBookController);

namespace {
constexpr const char *BOOK_OPENING_CLIP = "Spell Book Open", *OPEN_BOOK_CLIP = "Spell Book Opened",
                     *BOOK_CLOSING_CLIP = "Spell Book Close", *CLOSED_BOOK_CLIP = "Spell Book Closed",
                     *BOOK_PARTICLES_CLIP = "Spell Book Particles";
constexpr vec3 BOOK_HOVER_OFFSET{0, 10, 0};
constexpr float BOOK_HOVER_SECONDS = 1;
constexpr float SECONDS_BETWEEN_CARDS = 0.05f;
constexpr vec3 GLOW_OFFSET_FROM_CARD{0, 0, -0.1f};
constexpr float REVEAL_GLOW_ALPHA = 0.75f, HIDE_GLOW_ALPHA = 0.7f;  // while the card appears or disappears
constexpr float SECONDS_FROM_GLOW_TO_CARD = 0.15f, CARD_FADE_SECONDS = 0.2f;
constexpr float REVEAL_GLOW_FADE_SECONDS = 0.3f, HIDE_GLOW_FADE_SECONDS = 0.2f;

void Fade(Sprite* sprite, float fromAlpha, float toAlpha, float seconds) {
    Tween::CancelAll(sprite->object);
    sprite->Alpha(fromAlpha);
    Tween::Value(sprite->object, fromAlpha, toAlpha, seconds,
                 [sprite = Ref(sprite)](float alpha) { sprite->Alpha(alpha); });
}
void Fade(UISprite* sprite, float fromAlpha, float toAlpha, float seconds) {
    Tween::CancelAll(sprite->object);
    sprite->Alpha(fromAlpha);
    Helper::AlphaTween(sprite, fromAlpha, toAlpha, seconds);
}
}  // namespace

/// Prepares the closed book, which hovers between `moveDownPos` and `moveUpPos`.
void UiSpellBookController::OnCreated() {
    spellBook = this;
    moveDownPos = object->LocalPosition();
    moveUpPos = moveDownPos + BOOK_HOVER_OFFSET;
    spellBookSprite->SortingOrder(0);
    spellBookSprite->Play(CLOSED_BOOK_CLIP);
    if (effectSprite) effectSprite->object->Active(false);  // hides the particles of the book
    object->Get<UiButtonController>()->onButtonClick.Add(this, &UiSpellBookController::OnSpellBookClick);

    // Each place for a card beside the book has a glow. The glow is only visible while a card appears or disappears.
    for (Sprite* cardGlow : glowCardSprites) cardGlow->object->Active(false);
}
void UiSpellBookController::OnDisabled() { Tween::CancelAll(object); }

// ---- taps

/// Called when the player taps the book. Opens the closed book, or closes the open one. If the book ignores taps at the
/// moment, only shakes it.
void UiSpellBookController::OnSpellBookClick() {
    const bool isBattleReady = GameController::MoreThanReady();
    if (!isBattleReady) return;

    if (IgnoresTaps()) {
        const bool isShut = SpellBookPage::CurSpellBookState() == SpellBookState::Close;
        if (isShut)
            UiHintController::ShowNow("The book stays shut for a moment.",
                                      /*stillApplies=*/&UiSpellBookController::IgnoresTaps);
        // ShakeButton does not shake objects that are moving already, and the book always moves up and down. So the
        // object that contains the book is shaken.
        Object* parentOfBook = object->Parent();
        return UiMainController::ShakeButton(parentOfBook);
    }

    SpellBookPage::SwitchSpellBookState();  // opens or closes the book

    // If the player has already tapped a unit's card, the card waits for a tap on the battlefield. When the book opens,
    // the card stops waiting, because the player can now choose again.
    const bool isOpenNow = SpellBookPage::CurSpellBookState() != SpellBookState::Close;
    if (isOpenNow) GameController::CancelSummon();
}

/// Whether the book ignores taps, so that the player can neither open nor close the book. The book ignores taps while
/// all characters stand still, for example during a level-up. In the first two levels, the book also ignores taps while
/// the tutorial wants the player to do something else.
bool UiSpellBookController::IgnoresTaps() {
    const bool charactersStandStill = GameController::SkipCharAction();
    if (charactersStandStill) return true;

    const bool isFirstTutorialLevel = Tut0Controller::CanOpen(), isSecondTutorialLevel = Tut1Controller::CanOpen();

    // The first level: before the fight, the player learns how to drag cards out of the open book.
    const bool hasFightBegun = GameController::AfterEqualState(GameController::State::Start);
    if (isFirstTutorialLevel && !hasFightBegun) return true;

    // The second level: for a while, the player cannot summon units during the fight.
    if (!isSecondTutorialLevel) return false;
    const bool isSummoningForbidden = GameController::GameStarted() && !Permit::Allows(Permit::Action::SummonInFight);
    if (isSummoningForbidden) return true;

    // The tutorial of the second level has several steps.
    switch (Tut1Controller::CurrentOpenTut()) {
        // The player must summon a unit. He needs a card of the open book for this.
        case Tut1Type::PointAtDragCardToSlot:
        case Tut1Type::PointAtSummonSlot:
            return true;

        // The player must buy the summoner's second level. He needs a card of the open book for this, too.
        case Tut1Type::PointAtUpgradeCard:
        case Tut1Type::PointAtSummoner: {
            const bool canBuySecondLevel = SummonerController::CanUpgrade() && SummonerController::Level() < 2;
            return canBuySecondLevel;
        }

        // The player must buy the second level of his only unit. He does not need the book for this.
        case Tut1Type::PointAtAvailableUnit:
        case Tut1Type::PointAtLevelUpCard: {
            const auto& units = PlayerController::enabledFollowers;
            const bool isSecondLevelMissing = units.Count() == 1 && units.First()->Level() <= 1;
            return isSecondLevelMissing;
        }

        default:
            return false;
    }
}

// ---- the book

/// Opens the book at a page, or closes it. At the same time the cards of the page appear or disappear.
void UiSpellBookController::AnimateSpellBook(bool isOpening, SpellBookState page) {
    if (!spellBook) return;
    // Stops all that the book is still doing: hovering, opening or closing.
    Tween::CancelAll(spellBook->object);
    spellBook->StopAll();
    spellBook->spellBookSprite->Stop();
    AnimateGlowCard(isOpening, page);  // the cards
    spellBook->Start(spellBook->OpenOrCloseBook(isOpening, page));
}

/// Opens or closes the book, and then lets the book hover. If the book is already as wanted, it only hovers and
/// gives off particles.
Sequence UiSpellBookController::OpenOrCloseBook(bool isOpening, SpellBookState page) {
    ReturnToRestPosition();
    Start(PlayParticles());

    const bool isAlreadyAsWanted = isOpened == isOpening;
    if (isAlreadyAsWanted) {
        co_await NextFrame();
        Hover(/*isUpward=*/true);
        co_return;
    }

    const float clipSeconds = isOpening ? StartOpeningClip() : StartClosingClip();
    co_await Seconds(clipSeconds);
    Helper::PlayOnce(spellBookSprite, isOpening ? OPEN_BOOK_CLIP : CLOSED_BOOK_CLIP);
    if (isOpening) ShowTutorialPointers(page);
    if (isOpening && GameController::GameStarted())
        UiHintController::ShowOnceToBeginners("The book opens when you can call a friend. A tap opens it, too.");
    onSpellBookAnimDone();
    Hover(/*isUpward=*/true);
}

/// Returns how many seconds the book takes to open.
float UiSpellBookController::StartOpeningClip() {
    isOpened = true;
    MainController::PlayAudio_SoundEffect("SFX_Spellbook_Open");
    Helper::PlayOnce(spellBookSprite, BOOK_OPENING_CLIP);
    return Helper::ClipLength(spellBookSprite, BOOK_OPENING_CLIP);
}
/// Returns how many seconds the book takes to close.
float UiSpellBookController::StartClosingClip() {
    isOpened = false;
    MainController::PlayAudio_SoundEffect("SFX_Spellbook_Close");
    Helper::PlayOnce(spellBookSprite, BOOK_CLOSING_CLIP);
    return Helper::ClipLength(spellBookSprite, BOOK_CLOSING_CLIP);
}

/// Points at the cards that the current lesson is about, now that the book is open.
void UiSpellBookController::ShowTutorialPointers(SpellBookState page) {
    Tut0Controller::FlashSummonCard();
    Tut1Controller::FlashUpgradeCard();
    if (page == SpellBookState::ShowUpgradeCards && SummonerController::CanUpgrade())
        Tut1Controller::InitTut(Tut1Type::PointAtUpgradeCard);
}

/// Lets particles rise from the book once, unless a developer has hidden the interface.
Sequence UiSpellBookController::PlayParticles() {
    const bool areParticlesSwitchedOn = effectSprite && _showSprites;
    if (!areParticlesSwitchedOn) co_return;
    effectSprite->object->Active(true);
    effectSprite->Play(BOOK_PARTICLES_CLIP);  // restarts the clip, which may have been interrupted
    co_await Seconds(Helper::ClipLength(effectSprite, BOOK_PARTICLES_CLIP));
    effectSprite->object->Active(false);
}

float UiSpellBookController::OpenSpellBook() {
    spellBook->Hover(/*isUpward=*/true);
    return spellBook->StartOpeningClip();
}
float UiSpellBookController::CloseSpellBook() {
    Tween::CancelAll(spellBook->object);
    return spellBook->StartClosingClip();
}

/// Closes the book at once when the battle is over, so that the next battle begins with a closed book.
void UiSpellBookController::ForgetBattle() {
    if (!spellBook) return;
    spellBook->StopAll();
    spellBook->isOpened = false;
    spellBook->object->LocalPosition(spellBook->moveDownPos);
    spellBook->spellBookSprite->Play(CLOSED_BOOK_CLIP);
    for (Sprite* cardGlow : spellBook->glowCardSprites) cardGlow->object->Active(false);
}

// ---- hovering

/// Moves the book up or down. Each movement starts the next one in the other direction.
void UiSpellBookController::Hover(bool isUpward) {
    isMovingUp = isUpward;  // remembered for Float(), which reverses the direction
    Tween::CancelAll(object);
    TweenOptions options{TweenType::easeInOutSine};
    options.then = WhileAlive(this, &UiSpellBookController::Hover, !isUpward);
    const float targetY = isUpward ? moveUpPos.y : moveDownPos.y;
    Tween::MoveLocalY(object, targetY, BOOK_HOVER_SECONDS, options);
}
void UiSpellBookController::ReturnToRestPosition() {
    isMovingUp = false;
    Tween::MoveLocalY(object, moveDownPos.y, BOOK_HOVER_SECONDS);
}
void UiSpellBookController::Float() {
    if (spellBook) spellBook->Hover(!spellBook->isMovingUp);
}

// ---- cards

/// Lets the cards of a page appear or disappear.
void UiSpellBookController::AnimateGlowCard(bool isOpening, SpellBookState page) {
    if (!spellBook) return;
    // Cards of the previous page that have not appeared yet must not appear any more.
    spellBook->Stop(&UiSpellBookController::RevealPage);
    spellBook->Stop(&UiSpellBookController::RevealCard);
    spellBook->Start(isOpening ? spellBook->RevealPage(page) : spellBook->HidePage(page));
}

int UiSpellBookController::CardCount(SpellBookState page) {
    if (page != SpellBookState::ShowSummonCards) return 1;  // the card for the summoner's next level
    return static_cast<int>(UiUnitSelectionController::AllowedFollowers().size());
}

/// Returns one entry for each place beside the book: the card of this page that lies there, or null. If the page has
/// cards, also hides the glows of all places.
UiSpellBookController::Cards UiSpellBookController::HideGlowsAndGetCards(SpellBookState page) const {
    const std::vector<SummonCard*> cardsOfPage = SummonCardsPanel::ActiveCards(page);
    Cards cardOfPlace(cardsOfPage.begin(), cardsOfPage.end());

    // An animation that was interrupted may have left some glows visible.
    if (!cardOfPlace.empty())
        for (Sprite* cardGlow : glowCardSprites) cardGlow->object->Active(false);

    const std::size_t placeCount = glowCardSprites.size();  // each place has a glow
    cardOfPlace.resize(placeCount);                         // null for each place without a card
    return cardOfPlace;
}

/// Lets the cards of a page appear one after another in their places beside the book. The first card appears after two
/// pauses, each other card after one. But if all places are filled, the last two cards appear together.
Sequence UiSpellBookController::RevealPage(SpellBookState page) {
    Hold animating(this, &UiSpellBookController::_isAnimating);  // true until this sequence ends
    const Cards cards = HideGlowsAndGetCards(page);              // one entry for each place
    const int cardCount = CardCount(page), placeCount = static_cast<int>(glowCardSprites.size());

    co_await Seconds(SECONDS_BETWEEN_CARDS);
    for (int i = 0; i < std::min(cardCount, placeCount); ++i) {
        const bool appearsWithPreviousCard = i == placeCount - 1;
        if (!appearsWithPreviousCard) co_await Seconds(SECONDS_BETWEEN_CARDS);
        Start(RevealCard(glowCardSprites[i], cards[i]));
    }
}

/// Lets the cards of a page disappear. One card, chosen at random, disappears a little later than the others.
Sequence UiSpellBookController::HidePage(SpellBookState page) {
    Hold animating(this, &UiSpellBookController::_isAnimating);  // true until this sequence ends
    const Cards cardOfPlace = HideGlowsAndGetCards(page);        // for each place beside the book: its card, or null
    const int cardCount = CardCount(page), placeCount = static_cast<int>(cardOfPlace.size());
    const int lateIndex = cardCount > 0 ? Chance::IntBelow(0, cardCount) : 0;

    for (int i = 0; i < std::min(cardCount, placeCount); ++i) {
        const bool disappearsNow = cardOfPlace[i] && i != lateIndex;
        if (disappearsNow) Start(HideCard(glowCardSprites[i], cardOfPlace[i]));
    }

    co_await Seconds(SECONDS_BETWEEN_CARDS);
    const bool hasLateCard = lateIndex < placeCount && cardOfPlace[lateIndex];
    if (hasLateCard) Start(HideCard(glowCardSprites[lateIndex], cardOfPlace[lateIndex]));
}

void UiSpellBookController::GlowCardById(int slotIndex, SummonCard* card) {
    spellBook->Start(spellBook->RevealCard(spellBook->glowCardSprites.at(slotIndex), card));
}

/// Shows a glow, lets the card appear in it, and then fades the glow out. If `card` is null, only shows the glow.
Sequence UiSpellBookController::RevealCard(Ref<Sprite> glow, Ref<SummonCard> card) {
    StartGlow(glow, card, /*fromAlpha=*/1, REVEAL_GLOW_ALPHA, /*seconds=*/0.2f);
    co_await Seconds(SECONDS_FROM_GLOW_TO_CARD);

    if (card) {
        card->object->Active(true);
        Fade(card->background, /*fromAlpha=*/0, /*toAlpha=*/1, CARD_FADE_SECONDS);
        const bool isSummonerLevelCard = card == SummonCardsPanel::UpgradeCard();
        if (isSummonerLevelCard) Tut1Controller::FlashUpgradeCard();  // the card flashes in the second tutorial
    }
    co_await Seconds(CARD_FADE_SECONDS);

    Fade(glow, REVEAL_GLOW_ALPHA, /*toAlpha=*/0, REVEAL_GLOW_FADE_SECONDS);
    co_await Seconds(REVEAL_GLOW_FADE_SECONDS);
    glow->object->Active(false);
}

/// Shows a glow, lets the card disappear in it, and then fades the glow out.
Sequence UiSpellBookController::HideCard(Ref<Sprite> glow, Ref<SummonCard> card) {
    StartGlow(glow, card, /*fromAlpha=*/0, HIDE_GLOW_ALPHA, SECONDS_FROM_GLOW_TO_CARD);
    co_await Seconds(SECONDS_FROM_GLOW_TO_CARD);
    Fade(card->background, /*fromAlpha=*/1, /*toAlpha=*/0, CARD_FADE_SECONDS);
    co_await Seconds(CARD_FADE_SECONDS);
    card->object->Active(false);
    Fade(glow, HIDE_GLOW_ALPHA, /*toAlpha=*/0, HIDE_GLOW_FADE_SECONDS);
    co_await Seconds(HIDE_GLOW_FADE_SECONDS);
    glow->object->Active(false);
}

/// Places the glow in front of its card and fades it to `toAlpha`. Does nothing while a developer has hidden the
/// interface, and the glows with it.
void UiSpellBookController::StartGlow(Sprite* glow, const SummonCard* card, float fromAlpha, float toAlpha,
                                      float seconds) const {
    const bool areGlowsSwitchedOn = _showSprites;
    if (!areGlowsSwitchedOn) return;
    if (card) {
        glow->object->LocalPosition(card->object->LocalPosition() + GLOW_OFFSET_FROM_CARD);
        glow->object->LocalEulerAngles(card->object->LocalEulerAngles());
    }
    glow->object->Active(true);
    glow->Color({});  // white
    Fade(glow, fromAlpha, toAlpha, seconds);
}

// ---- queries

bool UiSpellBookController::IsAnimating() { return spellBook && spellBook->_isAnimating; }
float UiSpellBookController::AnimateTime() {
    return IsAnimating() && spellBook->isOpened ? Helper::ClipLength(spellBook->spellBookSprite, BOOK_OPENING_CLIP) : 0;
}
/// Whether the particles of the book and the glow of its cards are switched on.
bool UiSpellBookController::ShowSprites() { return spellBook->_showSprites; }
void UiSpellBookController::ShowSprites(bool areVisible) { spellBook->_showSprites = areVisible; }

/// Returns where the book is on the screen, in design coordinates (1024 x 768).
vec3 UiSpellBookController::LocalPos() {
    const Object* anchor = UiMainController::anchor_mana_spell_book()->object;
    const Object* cardsPanel = SummonCardsPanel::panel->object;
    const Object* parentOfBook = spellBook->object->Parent();

    // Each object's position is relative to its parent, so the positions are added up. The book lies directly in the
    // panel with the cards, or in another object that lies in this panel.
    vec3 positionInPanel = spellBook->object->LocalPosition();
    const bool isDirectlyInPanel = parentOfBook == cardsPanel;
    if (!isDirectlyInPanel) positionInPanel += parentOfBook->LocalPosition();
    return anchor->LocalPosition() + cardsPanel->LocalPosition() + positionInPanel;
}
