#include "battle_ui/UiCardUnlockController.h"

#include "battle_ui/SpellBookPage.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiSpellBookController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battle_ui/UnitCard.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/UiAtlasManager.h"
#include "core/UiButtonController.h"
#include "core/UiFadeController.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "things/ItemController.h"
#include "things/ParticleController.h"

DESCRIBED_BEHAVIOUR(UiCardUnlockController);

using PanelType = Panel::PanelType;

namespace {
constexpr AtlasPath CARD_REVEAL_ATLASES[] = {UiAtlasManager::Zem_PATH};             // never released
constexpr vec3 cardInitScale{190, 280, 0};                                          // size of the back and of the flash
constexpr vec3 centralPos{512, -384, 0};                                            // middle of the screen
constexpr vec3 FLOAT_OFFSETS[] = {{-4, -4, 0}, {0, -8, 0}, {4, -4, 0}, {0, 0, 0}};  // from the middle of the screen
constexpr float SECONDS_PER_FLOAT_STEP = 1;
constexpr float REVEAL_MUSIC_VOLUME = 0.5f;
constexpr float CARD_ANIMATION_SECONDS = 0.2f, CARD_FLASH_FADE_SECONDS = 1;
constexpr float SMALL_CARD_FACTOR = 0.2f;  // the card shrinks to this share of its size before it flies into the book
constexpr int MAX_CARDS_IN_BOOK = 5;
constexpr float REVEAL_DELAY_SECONDS = 0.5f;  // after the card was picked up
}  // namespace

/// Listens to the two events with which the player can win a card: a trigger of the stage, and an item that he picks
/// up.
void UiCardUnlockController::OnCreated() {
    uiCardUnlock = this;
    PathPointController::onTrigger.Add(this, &UiCardUnlockController::OnTrigger);
    ItemController::onTaken.Add(this, &UiCardUnlockController::OnItemTaken);
    cardFaceScale = card->object->LocalScale();
    SetSparklesVisible(false);
    uiButton->onButtonClick.Add(this, &UiCardUnlockController::OnButtonClick);
}
/// Closes a bought card when the back key is pressed.
void UiCardUnlockController::OnFrame() {
    if (isBought && state != State::Fly && Input::BackDown()) Start(FadeOutBoughtCard());
}

// ---- winning a card

void UiCardUnlockController::OnItemTaken(ItemController* item) {
    if (item->itemType != ItemType::CardUnlock || item->effect < 0) return;
    const auto classType = static_cast<PlayerClassType>(item->effect);
    GameController::gameController->CallLater([classType] { Open(classType); }, REVEAL_DELAY_SECONDS);
}

void UiCardUnlockController::CheckTrigger(const std::string& _triggerName) {
    const SceneInfoData::CardUnlock* unlock = SceneInfoController::GetCardUnlock(_triggerName);
    // Other cards lie on the field until the player picks them up.
    if (unlock && unlock->spawnType == SceneInfoData::CardUnlock::SpawnType::Direct) Open(unlock->classType);
}

void UiCardUnlockController::Open(PlayerClassType _classType) {
    // If the player has just left the battle, the card would appear on the map.
    if (!uiCardUnlock || GameController::GameState() == GameController::State::Closed) return;
    if (UiGameController::CanOpenPanel(PanelType::CardUnlock))
        uiCardUnlock->Reveal(_classType);
    else
        uiCardUnlock->queues.push_back(_classType);
}

void UiCardUnlockController::ShowBought(PlayerClassType _classType) {
    // The card's own object is still disabled, so the sequence runs on the atlas manager.
    UiAtlasManager* atlasManager = UiAtlasManager::Instance();
    if (uiCardUnlock && atlasManager) atlasManager->Start(uiCardUnlock->RevealBoughtCard(_classType));
}

/// Shows a bought card in front of the menu. Unlike a won card, it turns over at once, without a tap.
Sequence UiCardUnlockController::RevealBoughtCard(PlayerClassType classType) {
    co_await UiAtlasManager::LoadAtlases(CARD_REVEAL_ATLASES);
    // If another panel is open, the player only misses the animation: the card is his already.
    if (!UiGameController::CanOpenPanel(PanelType::CardUnlock)) co_return;
    isBought = true;
    UiGameController::DrawInFrontOfMenus(/*shouldBeInFront=*/true);
    Reveal(classType);
    Flash();  // turns the card over
}

void UiCardUnlockController::CheckQueue() {
    if (!uiCardUnlock || uiCardUnlock->queues.empty() || !UiGameController::CanOpenPanel(PanelType::CardUnlock)) return;
    const PlayerClassType next = uiCardUnlock->queues.front();
    uiCardUnlock->queues.erase(uiCardUnlock->queues.begin());
    uiCardUnlock->Reveal(next);
}

void UiCardUnlockController::ForgetBattle() {
    if (!uiCardUnlock) return;
    uiCardUnlock->queues.clear();
    uiCardUnlock->isFlashing = uiCardUnlock->isBought = false;
    uiCardUnlock->CancelTweenAll();
}

// ---- face down

/// Darkens the battle, freezes all characters, and shows the card of this class face down.
void UiCardUnlockController::Reveal(PlayerClassType classType) {
    MainController::VolumeCrossFadeTo(REVEAL_MUSIC_VOLUME);
    activeClassToUnlock = classType;
    auto firstCard = UnitCard::LoadTexture(classType, /*level=*/0);  // the card for level 1: cards count from 0
    if (firstCard) card->texture = std::move(firstCard);
    const std::string nameWithoutNumber = PlayerController::ClassNameFix(classType);  // "Knight" for the class Knight2
    className->text = Localized(nameWithoutNumber);
    GameController::AllowCameraMove(false);
    UiGameController::BlackScreenFadeIn();
    UiGameController::OpenPanelOverlay(PanelType::CardUnlock, /*isOpen=*/true, /*resetPosition=*/true);
    GameController::IsRevealingCard(true);  // freezes the characters
    light->Enabled(true);
    SetSparklesVisible(true);
    Show();
}

/// Shows the card face down in the middle of the screen, and lets the card float there.
void UiCardUnlockController::Show() {
    state = State::Hide;
    isFlashing = false;
    CancelTweenAll();

    // Resets all parts of the card. InitTween then shows the back.
    banner->Active(false);
    for (UIWidget* widget : std::initializer_list<UIWidget*>{cardBack, flash, card}) {
        widget->Alpha(0);
        widget->object->LocalPosition(centralPos);
    }
    card->object->LocalScale(cardFaceScale);
    Helper::ChangeSprite(flash, "card_white");

    if (unlockParticles) unlockParticles->Emit(/*disableAfterwards=*/false);
    MainController::PlayAudio_SoundEffect_UI("SFX_Reward_CardUnlock_Pre");
    InitTween();
    for (const UIWidget* part : std::initializer_list<UIWidget*>{card, cardBack, flash}) Float(part->object);
}

/// Shows the back of the card, and lets the back grow from half its size to its full size. The invisible white image
/// `flash` grows in the same way, because the image has to cover the whole back when the player turns the card over.
void UiCardUnlockController::InitTween() {
    cardBack->Alpha(1);
    for (const UIWidget* part : std::initializer_list<UIWidget*>{cardBack, flash}) {
        part->object->LocalScale(cardInitScale * 0.5f);
        Tween::Scale(part->object, cardInitScale, CARD_ANIMATION_SECONDS, {.isRealTime = true});
    }
}

/// Moves a part of the card in small circles, in real time, until its tweens are cancelled.
void UiCardUnlockController::Float(Ref<Object> part) {
    float delay = 0;
    for (const vec3& offset : FLOAT_OFFSETS) {
        TweenOptions realTimeOptions{.delay = delay, .isRealTime = true};
        const bool isLast = &offset == std::end(FLOAT_OFFSETS) - 1;
        if (isLast) realTimeOptions.then = WhileAlive(this, &UiCardUnlockController::Float, part);  // the next circle
        Tween::MoveLocal(part, centralPos + offset, SECONDS_PER_FLOAT_STEP, realTimeOptions);
        delay += SECONDS_PER_FLOAT_STEP;
    }
}

void UiCardUnlockController::SetSparklesVisible(bool isVisible) {
    if (unlockParticles) unlockParticles->Enabled(isVisible);
}

// ---- turning over

void UiCardUnlockController::OnButtonClick() {
    if (isFlashing) return;
    if (state == State::Hide) return Flash();
    Start(isBought ? FadeOutBoughtCard() : MoveWonCardToBook());
}

/// Turns the card over: a white flash covers the back, and the face appears behind it.
void UiCardUnlockController::Flash() {
    isFlashing = true;
    TweenOptions realTimeOptions{.isRealTime = true};
    realTimeOptions.then = WhileAlive(this, &UiCardUnlockController::ShowNewCard);
    Helper::AlphaTween(flash, 0, 1, CARD_ANIMATION_SECONDS, realTimeOptions);
    if (!isBought)
        MainController::PlayAudio_SoundEffect_UI("SFX_Reward_CardUnlock");  // a purchase has played it already
}
/// Replaces the back of the card with its face while the white flash covers both, and then fades out the flash.
void UiCardUnlockController::ShowNewCard() {
    card->Alpha(1);
    cardBack->Alpha(0);
    banner->Active(true);
    TweenOptions realTimeOptions{.isRealTime = true};
    realTimeOptions.then = WhileAlive(this, &UiCardUnlockController::StopFlashing);  // accepts taps again
    Helper::AlphaTween(flash, 1, 0, CARD_FLASH_FADE_SECONDS, realTimeOptions);
}
void UiCardUnlockController::StopFlashing() {
    isFlashing = false;
    state = State::Show;
}

// ---- closing

/// Hides the name, the light, the sparkles and the dark background. Only the card itself remains visible.
void UiCardUnlockController::HideAllButCard() {
    isFlashing = true;  // makes OnButtonClick ignore taps
    MainController::VolumeCrossFadeBack();
    banner->Active(false);
    UiGameController::BlackScreenFadeOut();
    light->Enabled(false);
    SetSparklesVisible(false);
}

/// Closes the panel after the card has disappeared. The characters and the camera can move again.
void UiCardUnlockController::EndReveal() {
    isFlashing = false;  // the next card accepts taps
    card->texture = nullptr;
    CancelTweenAll();
    UiGameController::OpenPanelOverlay(PanelType::CardUnlock, /*isOpen=*/false, /*resetPosition=*/true);
    GameController::IsRevealingCard(false);
    GameController::AllowCameraMove(true);
}

/// Fades out a bought card in real time, and returns to the menu.
Sequence UiCardUnlockController::FadeOutBoughtCard() {
    state = State::Fly;  // the card is disappearing, so OnFrame ignores the back key now
    HideAllButCard();
    MainController::PlayAudio_SoundEffect_UI("SFX_Spellbook_Close");
    CancelTweenAll();
    cardBack->Alpha(0);
    flash->Alpha(0);
    Helper::AlphaTween(card, 1, 0, CARD_ANIMATION_SECONDS, {.isRealTime = true});
    co_await RealSeconds(CARD_ANIMATION_SECONDS);

    isBought = false;
    EndReveal();
    UiGameController::DrawInFrontOfMenus(/*shouldBeInFront=*/false);
}

// ---- flying into the book

/// Called when the player taps the face of a won card. The card turns white, shrinks and flies into the spell book.
Sequence UiCardUnlockController::MoveWonCardToBook() {
    HideAllButCard();
    const bool isBookClosed = SpellBookPage::CurSpellBookState() == SpellBookState::Close;
    if (isBookClosed) SpellBookPage::SwitchSpellBookState();  // opens the book

    // During the first 0.2 seconds, the white image `flash` appears, and the card fades out.
    Helper::AlphaTween(flash, 0, 1, 0.2f);
    Helper::AlphaTween(card, 1, 0, 0.1f, {.delay = 0.1f});

    // During the next 0.2 seconds, the white image shrinks. The card shrinks too, but is already invisible.
    Tween::Scale(flash->object, cardInitScale * SMALL_CARD_FACTOR, 0.2f, {.delay = 0.2f});
    Tween::Scale(card->object, cardFaceScale * SMALL_CARD_FACTOR, 0.2f, {.delay = 0.2f});
    co_await Seconds(0.4f);

    // The white image becomes a small card, which flies into the book.
    CancelTweenAll();
    card->Alpha(0);
    const vec3 bookPosition = UiSpellBookController::LocalPos();
    AnimateFlightToBook(bookPosition);
    co_await Seconds(0.5f);

    // The card has arrived.
    EmitSparkles(bookPosition);
    Helper::AlphaTween(flash, 1, 0, 0.2f);
    co_await Seconds(0.5f);
    Close();  // closes this panel, and adds the card to the deck if the stage allows the unit
}

/// Lets a small card fly into the spell book: it first rises a little, and then falls into the book and disappears.
void UiCardUnlockController::AnimateFlightToBook(vec3 bookPosition) {
    Helper::ChangeSprite(flash, "card_back");  // the white flash becomes the small card
    Object* smallCard = flash->object;
    smallCard->LocalScale(cardInitScale * SMALL_CARD_FACTOR);
    // These heights are in units of the interface's design (1024 x 768).
    const float highestY = smallCard->LocalPosition().y + 50, landingY = bookPosition.y + 30;
    Tween::MoveLocalX(smallCard, bookPosition.x, 0.5f);
    Tween::MoveLocalY(smallCard, highestY, 0.1f, {.ease = TweenType::easeOutQuad});
    Tween::MoveLocalY(smallCard, landingY, 0.4f, {.ease = TweenType::easeInQuad, .delay = 0.1f});
    Tween::MoveLocalZ(smallCard, bookPosition.z, 0.5f);
    Tween::Scale(smallCard, cardInitScale * 0.01f, 0.4f, {.delay = 0.3f});
}

void UiCardUnlockController::EmitSparkles(vec3 bookPosition) const {
    if (ParticleController::Emit(ParticleController::Type::Sparkling, object->PointToWorld(bookPosition)))
        MainController::PlayAudio_SoundEffect_UI("SFX_Spellbook_Open");
}

void UiCardUnlockController::Close() {
    GameController::UnpauseGame(/*resumeAudio=*/true);
    EndReveal();
    AddCardToDeck();
}

/// Adds the card to the deck and to the spell book, if the stage allows the unit.
void UiCardUnlockController::AddCardToDeck() const {
    const auto& allowedUnits = SceneInfoController::ActiveSceneInfo().allowedUnits;
    if (!Helper::FindByMember(allowedUnits, &SceneInfoData::AllowedUnit::classType, activeClassToUnlock)) return;
    UiUnitSelectionController::ClassTypes deck = UiUnitSelectionController::AllowedFollowers();
    Helper::AddOnce(deck, activeClassToUnlock);
    UiUnitSelectionController::AllowedFollowers(deck);

    const int deckSize = static_cast<int>(deck.size());
    const bool isBookFull = deckSize > MAX_CARDS_IN_BOOK;
    if (isBookFull) return;
    const bool areCardsVisible = SpellBookPage::CurSpellBookState() == SpellBookState::ShowSummonCards;
    if (areCardsVisible) {
        const int newCardIndex = deckSize - 1;
        SummonCard* newCard = SummonCardsPanel::SetupSummonCards(/*hidesCards=*/false, newCardIndex);
        UiSpellBookController::GlowCardById(newCardIndex, newCard);  // the new card appears in a glow
    } else {
        SummonCardsPanel::SetupSummonCards(/*hidesCards=*/false, /*newCardIndex=*/-1);  // only updates the hidden cards
    }
}

void UiCardUnlockController::CancelTweenAll() {
    for (const Object* part : {card->object, cardBack->object, flash->object, object}) Tween::CancelAll(part);
}
