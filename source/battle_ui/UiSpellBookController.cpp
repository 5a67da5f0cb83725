#include "battle_ui/UiSpellBookController.h"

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

void UiSpellBookController::OnCreated() {
    spellBook = this;
    moveDownPos = object->LocalPosition();
    moveUpPos = moveDownPos + BOOK_HOVER_OFFSET;
    spellBookSprite->SortingOrder(0);
    spellBookSprite->Play(CLOSED_BOOK_CLIP);
    if (effectSprite) effectSprite->object->Active(false);
    object->Get<UiButtonController>()->onButtonClick.Add(this, &UiSpellBookController::OnSpellBookClick);
    for (Sprite* glow : glowCardSprites) glow->object->Active(false);
}
void UiSpellBookController::OnDisabled() { Tween::CancelAll(object); }

// ---- taps

void UiSpellBookController::OnSpellBookClick() {
    if (!GameController::MoreThanReady()) return;  // the battle is still being prepared
    if (IgnoresTaps()) {
        // The hint disappears as soon as the book accepts taps again.
        if (SpellBookPage::CurSpellBookState() == SpellBookState::Close)
            UiHintController::ShowNow("The book stays shut for a moment.", &UiSpellBookController::IgnoresTaps);
        return UiMainController::ShakeButton(object->Parent());
    }
    SpellBookPage::SwitchSpellBookState();
    if (SpellBookPage::CurSpellBookState() != SpellBookState::Close) GameController::CancelSummon();
}

/// Whether taps on the book have no effect now, because the characters stand still or a lesson expects something else.
bool UiSpellBookController::IgnoresTaps() {
    if (GameController::SkipCharAction()) return true;
    // In the first lesson the book ignores taps until the fight starts.
    if (!GameController::AfterEqualState(GameController::State::Start) && Tut0Controller::CanOpen()) return true;
    if (!Tut1Controller::CanOpen()) return false;
    if (GameController::GameStarted() && !Permit::Allows(Permit::Action::SummonInFight)) return true;

    // In the second lesson the book ignores taps until the player has done what the step shows.
    const Tut1Type step = Tut1Controller::CurrentOpenTut();
    if (step == Tut1Type::PointAtAvailableUnit || step == Tut1Type::PointAtLevelUpCard) {
        const auto& followers = PlayerController::enabledFollowers;
        return followers.Count() == 1 && followers.First()->Level() <= 1;
    }
    if (step == Tut1Type::PointAtUpgradeCard || step == Tut1Type::PointAtSummoner)
        return SummonerController::CanUpgrade() && SummonerController::Level() < 2;
    return step == Tut1Type::PointAtDragCardToSlot || step == Tut1Type::PointAtSummonSlot;
}

// ---- the book

void UiSpellBookController::AnimateSpellBook(bool isOpening, SpellBookState state) {
    if (!spellBook) return;
    Tween::CancelAll(spellBook->object);
    spellBook->StopAll();
    spellBook->spellBookSprite->Stop();
    AnimateGlowCard(isOpening, state);
    spellBook->Start(spellBook->OpenOrCloseBook(isOpening, state));
}

/// Opens or closes the book, and lets it hover afterwards. A book that is already open or closed only hovers.
Sequence UiSpellBookController::OpenOrCloseBook(bool isOpening, SpellBookState state) {
    ReturnToRestPosition();
    Start(PlayParticles());
    if (isOpened == isOpening) {
        co_await NextFrame();
        Hover(/*isUpward=*/true);
        co_return;
    }
    const float clipSeconds = isOpening ? StartOpeningClip() : StartClosingClip();
    co_await Seconds(clipSeconds);
    Helper::PlayOnce(spellBookSprite, isOpening ? OPEN_BOOK_CLIP : CLOSED_BOOK_CLIP);
    if (isOpening) ShowTutorialPointers(state);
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

void UiSpellBookController::ShowTutorialPointers(SpellBookState state) {
    Tut0Controller::FlashSummonCard();
    Tut1Controller::FlashUpgradeCard();
    if (state == SpellBookState::ShowUpgradeCards && SummonerController::CanUpgrade())
        Tut1Controller::InitTut(Tut1Type::PointAtUpgradeCard);
}

Sequence UiSpellBookController::PlayParticles() {
    if (!effectSprite || !_showSprites) co_return;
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

void UiSpellBookController::ForgetBattle() {
    if (!spellBook) return;
    spellBook->StopAll();
    spellBook->isOpened = false;
    spellBook->object->LocalPosition(spellBook->moveDownPos);
    spellBook->spellBookSprite->Play(CLOSED_BOOK_CLIP);
    for (Sprite* glow : spellBook->glowCardSprites) glow->object->Active(false);
}

// ---- hovering

/// Moves the book up or down. Each movement starts the next one in the other direction.
void UiSpellBookController::Hover(bool isUpward) {
    isMovingUp = isUpward;
    Tween::CancelAll(object);
    TweenOptions options{TweenType::easeInOutSine};
    options.then = WhileAlive(this, &UiSpellBookController::Hover, !isUpward);
    Tween::MoveLocalY(object, (isUpward ? moveUpPos : moveDownPos).y, BOOK_HOVER_SECONDS, options);
}
void UiSpellBookController::ReturnToRestPosition() {
    isMovingUp = false;
    Tween::MoveLocalY(object, moveDownPos.y, BOOK_HOVER_SECONDS);
}
void UiSpellBookController::Float() {
    if (spellBook) spellBook->Hover(!spellBook->isMovingUp);
}

// ---- cards

void UiSpellBookController::AnimateGlowCard(bool isOpening, SpellBookState state) {
    if (!spellBook) return;
    // Cards that the previous page was about to show must not appear any more.
    spellBook->Stop(&UiSpellBookController::RevealCards);
    spellBook->Stop(&UiSpellBookController::RevealCard);
    spellBook->Start(isOpening ? spellBook->RevealCards(state) : spellBook->HideCards(state));
}

int UiSpellBookController::CardCount(SpellBookState state) {
    if (state != SpellBookState::ShowSummonCards) return 1;
    return static_cast<int>(UiUnitSelectionController::AllowedFollowers().size());
}

/// Returns the card in each slot, or null for a slot without a card.
UiSpellBookController::Cards UiSpellBookController::HideGlowsAndGetCards(SpellBookState state) const {
    Cards cards;
    for (SummonCard* card : SummonCardsPanel::ActiveCards(state)) cards.push_back(card);
    if (!cards.empty())
        for (Sprite* glow : glowCardSprites) glow->object->Active(false);
    cards.resize(glowCardSprites.size());
    return cards;
}

/// Lets the cards of a page appear one after another.
Sequence UiSpellBookController::RevealCards(SpellBookState state) {
    Hold animating(this, &UiSpellBookController::_isAnimating);  // true until this sequence ends
    const Cards cards = HideGlowsAndGetCards(state);
    const int shownCount = CardCount(state), lastIndex = static_cast<int>(glowCardSprites.size()) - 1;
    co_await Seconds(SECONDS_BETWEEN_CARDS);
    for (int i = 0; i < shownCount && i <= lastIndex; ++i) {
        // The last card appears together with the one before it.
        if (i < lastIndex) co_await Seconds(SECONDS_BETWEEN_CARDS);
        Start(RevealCard(glowCardSprites[i], cards[i]));
    }
}

/// Lets the cards of a page disappear together, except for one random card, which follows a little later.
Sequence UiSpellBookController::HideCards(SpellBookState state) {
    Hold animating(this, &UiSpellBookController::_isAnimating);  // true until this sequence ends
    const Cards cards = HideGlowsAndGetCards(state);
    const int shownCount = CardCount(state);
    const int delayedIndex = shownCount > 0 ? Chance::IntBelow(0, shownCount) : 0;
    for (int i = 0; i < shownCount && i < static_cast<int>(cards.size()); ++i)
        if (i != delayedIndex && cards[i]) Start(HideCard(glowCardSprites[i], cards[i]));
    co_await Seconds(SECONDS_BETWEEN_CARDS);
    if (delayedIndex < static_cast<int>(cards.size()) && cards[delayedIndex])
        Start(HideCard(glowCardSprites[delayedIndex], cards[delayedIndex]));
}

void UiSpellBookController::GlowCardById(int slotIndex, SummonCard* card) {
    spellBook->Start(spellBook->RevealCard(spellBook->glowCardSprites.at(slotIndex), card));
}

/// Shows a glow, lets the card appear in it, and then fades the glow out.
Sequence UiSpellBookController::RevealCard(Ref<Sprite> glow, Ref<SummonCard> card) {
    StartGlow(glow, card, 1, 0.75f, 0.2f);
    co_await Seconds(0.15f);
    if (card) {
        card->object->Active(true);
        Fade(card->background, 0, 1, 0.2f);
        if (card == SummonCardsPanel::UpgradeCard()) Tut1Controller::FlashUpgradeCard();
    }
    co_await Seconds(0.2f);
    Fade(glow, 0.75f, 0, 0.3f);
    co_await Seconds(0.3f);
    glow->object->Active(false);
}

/// Shows a glow, lets the card disappear in it, and then fades the glow out.
Sequence UiSpellBookController::HideCard(Ref<Sprite> glow, Ref<SummonCard> card) {
    StartGlow(glow, card, 0, 0.7f, 0.15f);
    co_await Seconds(0.15f);
    Fade(card->background, 1, 0, 0.2f);
    co_await Seconds(0.2f);
    card->object->Active(false);
    Fade(glow, 0.7f, 0, 0.2f);
    co_await Seconds(0.2f);
    glow->object->Active(false);
}

void UiSpellBookController::StartGlow(Sprite* glow, const SummonCard* card, float fromAlpha, float toAlpha,
                                      float seconds) const {
    if (!_showSprites) return;
    if (card) {
        glow->object->LocalPosition(card->object->LocalPosition() + GLOW_OFFSET_FROM_CARD);
        glow->object->LocalEulerAngles(card->object->LocalEulerAngles());
    }
    glow->object->Active(true);
    glow->Color({});
    Fade(glow, fromAlpha, toAlpha, seconds);
}

// ---- queries

bool UiSpellBookController::IsAnimating() { return spellBook && spellBook->_isAnimating; }
float UiSpellBookController::AnimateTime() {
    return IsAnimating() && spellBook->isOpened ? Helper::ClipLength(spellBook->spellBookSprite, BOOK_OPENING_CLIP) : 0;
}
bool UiSpellBookController::ShowSprites() { return spellBook->_showSprites; }
void UiSpellBookController::ShowSprites(bool areVisible) { spellBook->_showSprites = areVisible; }

/// Returns where the book is on the screen, in design coordinates, for cards that fly into it.
vec3 UiSpellBookController::LocalPos() {
    const Object* anchor = UiMainController::anchor_mana_spell_book()->object;
    const Object* cardsPanel = SummonCardsPanel::panel->object;
    const Object* parent = spellBook->object->Parent();
    const vec3 positionInPanel =
        spellBook->object->LocalPosition() + (parent == cardsPanel ? vec3(0) : parent->LocalPosition());
    return anchor->LocalPosition() + cardsPanel->LocalPosition() + positionInPanel;
}
