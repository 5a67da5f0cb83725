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
constexpr const char *OPEN = "Spell Book Open", *OPENED = "Spell Book Opened", *CLOSE = "Spell Book Close",
                     *CLOSED = "Spell Book Closed", *PARTICLES = "Spell Book Particles";
constexpr vec3 BOOK_HOVER_WAY{0, 10, 0};
constexpr float BOOK_HOVER_TIME = 1;
constexpr float NEXT_CARD_AFTER = 0.05f;
constexpr vec3 BEHIND_CARD{0, 0, -0.1f};

void Fade(Sprite* sprite, float from, float to, float seconds) {
    Tween::CancelAll(sprite->object);
    sprite->Alpha(from);
    Tween::Value(sprite->object, from, to, seconds, [sprite = Ref(sprite)](float alpha) { sprite->Alpha(alpha); });
}
void Fade(UISprite* sprite, float from, float to, float seconds) {
    Tween::CancelAll(sprite->object);
    sprite->Alpha(from);
    Helper::AlphaTween(sprite, from, to, seconds);
}
}  // namespace

void UiSpellBookController::OnCreated() {
    spellBook = this;
    moveDownPos = object->LocalPosition();
    moveUpPos = moveDownPos + BOOK_HOVER_WAY;
    spellBookSprite->SortingOrder(0);
    spellBookSprite->Play(CLOSED);
    if (effectSprite) effectSprite->object->Active(false);
    object->Get<UiButtonController>()->onButtonClick.Add(this, &UiSpellBookController::OnSpellBookClick);
    for (Sprite* glow : glowCardSprites) glow->object->Active(false);
}
void UiSpellBookController::OnDisabled() { Tween::CancelAll(object); }

// ---- taps

void UiSpellBookController::OnSpellBookClick() {
    if (!GameController::MoreThanReady()) return;
    if (IgnoresTaps()) {
        if (SpellBookPage::CurSpellBookState() == SpellBookState::Close)
            UiHintController::Answer("The book stays shut for a moment.", &UiSpellBookController::IgnoresTaps);
        return UiMainController::Refuse(object->Parent());
    }
    SpellBookPage::SwitchSpellBookState();
    if (SpellBookPage::CurSpellBookState() != SpellBookState::Close) GameController::CancelSummon();
}

bool UiSpellBookController::IgnoresTaps() {
    if (GameController::SkipCharAction()) return true;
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
    spellBook->Start(spellBook->TurnBook(isOpening, state));
}

Sequence UiSpellBookController::TurnBook(bool isOpening, SpellBookState state) {
    Rest();
    Start(ShowParticles());
    if (isOpened == isOpening) {
        co_await NextFrame();
        Hover(true);
        co_return;
    }
    co_await Seconds(isOpening ? BeginToOpen() : BeginToClose());
    Helper::PlayOnce(spellBookSprite, isOpening ? OPENED : CLOSED);
    if (isOpening) PointAtCards(state);
    if (isOpening && GameController::GameStarted())
        UiHintController::Tell("The book opens when you can call a friend. A tap opens it, too.");
    onSpellBookAnimDone();
    Hover(true);
}

float UiSpellBookController::BeginToOpen() {
    isOpened = true;
    MainController::PlayAudio_SoundEffect("SFX_Spellbook_Open");
    Helper::PlayOnce(spellBookSprite, OPEN);
    return Helper::ClipLength(spellBookSprite, OPEN);
}
float UiSpellBookController::BeginToClose() {
    isOpened = false;
    MainController::PlayAudio_SoundEffect("SFX_Spellbook_Close");
    Helper::PlayOnce(spellBookSprite, CLOSE);
    return Helper::ClipLength(spellBookSprite, CLOSE);
}

void UiSpellBookController::PointAtCards(SpellBookState state) {
    Tut0Controller::FlashSummonCard();
    Tut1Controller::FlashUpgradeCard();
    if (state == SpellBookState::ShowUpgradeCards && SummonerController::CanUpgrade())
        Tut1Controller::InitTut(Tut1Type::PointAtUpgradeCard);
}

Sequence UiSpellBookController::ShowParticles() {
    if (!effectSprite || !_showSprites) co_return;
    effectSprite->object->Active(true);
    effectSprite->Play(PARTICLES);  // restarts the clip, which may have been interrupted
    co_await Seconds(Helper::ClipLength(effectSprite, PARTICLES));
    effectSprite->object->Active(false);
}

float UiSpellBookController::OpenSpellBook() {
    spellBook->Hover(true);
    return spellBook->BeginToOpen();
}
float UiSpellBookController::CloseSpellBook() {
    Tween::CancelAll(spellBook->object);
    return spellBook->BeginToClose();
}

void UiSpellBookController::ForgetBattle() {
    if (!spellBook) return;
    spellBook->StopAll();
    spellBook->isOpened = false;
    spellBook->object->LocalPosition(spellBook->moveDownPos);
    spellBook->spellBookSprite->Play(CLOSED);
    for (Sprite* glow : spellBook->glowCardSprites) glow->object->Active(false);
}

// ---- hovering

void UiSpellBookController::Hover(bool up) {
    isMovingUp = up;
    Tween::CancelAll(object);
    TweenOptions options{TweenType::easeInOutSine};
    options.then = WhileAlive(this, &UiSpellBookController::Hover, !up);
    Tween::MoveLocalY(object, (up ? moveUpPos : moveDownPos).y, BOOK_HOVER_TIME, options);
}
void UiSpellBookController::Rest() {
    isMovingUp = false;
    Tween::MoveLocalY(object, moveDownPos.y, BOOK_HOVER_TIME);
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

int UiSpellBookController::Shown(SpellBookState state) {
    if (state != SpellBookState::ShowSummonCards) return 1;
    return static_cast<int>(UiUnitSelectionController::AllowedFollowers().size());
}

UiSpellBookController::Cards UiSpellBookController::CardsOf(SpellBookState state) const {
    Cards cards;
    for (SummonCard* card : SummonCardsPanel::ActiveCards(state)) cards.push_back(card);
    if (!cards.empty())
        for (Sprite* glow : glowCardSprites) glow->object->Active(false);
    cards.resize(glowCardSprites.size());
    return cards;
}

Sequence UiSpellBookController::RevealCards(SpellBookState state) {
    Hold animating(this, &UiSpellBookController::_isAnimating);
    const Cards cards = CardsOf(state);
    const int shown = Shown(state), last = static_cast<int>(glowCardSprites.size()) - 1;
    co_await Seconds(NEXT_CARD_AFTER);
    for (int i = 0; i < shown && i <= last; ++i) {
        // The last card appears together with the one before it.
        if (i < last) co_await Seconds(NEXT_CARD_AFTER);
        Start(RevealCard(glowCardSprites[i], cards[i]));
    }
}

Sequence UiSpellBookController::HideCards(SpellBookState state) {
    Hold animating(this, &UiSpellBookController::_isAnimating);
    const Cards cards = CardsOf(state);
    const int shown = Shown(state);
    const int last = shown > 0 ? Chance::IntBelow(0, shown) : 0;  // this card disappears a little later
    for (int i = 0; i < shown && i < static_cast<int>(cards.size()); ++i)
        if (i != last && cards[i]) Start(HideCard(glowCardSprites[i], cards[i]));
    co_await Seconds(NEXT_CARD_AFTER);
    if (last < static_cast<int>(cards.size()) && cards[last]) Start(HideCard(glowCardSprites[last], cards[last]));
}

void UiSpellBookController::GlowCardById(int id, SummonCard* card) {
    spellBook->Start(spellBook->RevealCard(spellBook->glowCardSprites.at(id), card));
}

Sequence UiSpellBookController::RevealCard(Ref<Sprite> glow, Ref<SummonCard> card) {
    BeginToGlow(glow, card, 1, 0.75f, 0.2f);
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

Sequence UiSpellBookController::HideCard(Ref<Sprite> glow, Ref<SummonCard> card) {
    BeginToGlow(glow, card, 0, 0.7f, 0.15f);
    co_await Seconds(0.15f);
    Fade(card->background, 1, 0, 0.2f);
    co_await Seconds(0.2f);
    card->object->Active(false);
    Fade(glow, 0.7f, 0, 0.2f);
    co_await Seconds(0.2f);
    glow->object->Active(false);
}

void UiSpellBookController::BeginToGlow(Sprite* glow, const SummonCard* card, float from, float to,
                                        float seconds) const {
    if (!_showSprites) return;
    if (card) {
        glow->object->LocalPosition(card->object->LocalPosition() + BEHIND_CARD);
        glow->object->LocalEulerAngles(card->object->LocalEulerAngles());
    }
    glow->object->Active(true);
    glow->Color({});
    Fade(glow, from, to, seconds);
}

// ---- queries

bool UiSpellBookController::IsAnimating() { return spellBook && spellBook->_isAnimating; }
float UiSpellBookController::AnimateTime() {
    return IsAnimating() && spellBook->isOpened ? Helper::ClipLength(spellBook->spellBookSprite, OPEN) : 0;
}
bool UiSpellBookController::ShowSprites() { return spellBook->_showSprites; }
void UiSpellBookController::ShowSprites(bool isShow) { spellBook->_showSprites = isShow; }

vec3 UiSpellBookController::LocalPos() {
    const Object* anchor = UiMainController::anchor_mana_spell_book()->object;
    const Object* page = SummonCardsPanel::panel->object;
    const Object* holder = spellBook->object->Parent();
    const vec3 inPage = spellBook->object->LocalPosition() + (holder == page ? vec3(0) : holder->LocalPosition());
    return anchor->LocalPosition() + page->LocalPosition() + inPage;
}
