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
#include "core/Instant.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/UiAtlasManager.h"
#include "core/UiButtonController.h"
#include "core/UiFadeController.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "things/ItemController.h"
#include "things/ParticleController.h"

DESCRIBED_BEHAVIOUR(UiCardUnlockController);

using Instant::HashEST;
using PanelType = Panel::PanelType;

namespace {
constexpr AtlasPath WON_CARD_ATLASES[] = {UiAtlasManager::Zem_PATH};                // never released
constexpr vec3 cardInitScale{190, 280, 0};                                          // size of the back and of the flash
constexpr vec3 centralPos{512, -384, 0};                                            // middle of the screen
constexpr vec3 FLOAT_OFFSETS[] = {{-4, -4, 0}, {0, -8, 0}, {4, -4, 0}, {0, 0, 0}};  // each takes one second
constexpr float REVEAL_MUSIC_VOLUME = 0.5f;
constexpr float CARD_TURN_SECONDS = 0.2f, CARD_FLASH_FADE_SECONDS = 1;
constexpr int MAX_CARDS_IN_BOOK = 5;
constexpr float REVEAL_DELAY_SECONDS = 0.5f;  // after the card was picked up
}  // namespace

void UiCardUnlockController::OnCreated() {
    uiCardUnlock = this;
    PathPointController::onTrigger.Add(this, &UiCardUnlockController::OnTrigger);
    ItemController::onTaken.Add(this, &UiCardUnlockController::OnItemTaken);
    cardTextureScale = card->object->LocalScale();
    ShowSparkles(false);
    uiButton->onButtonClick.Add(this, &UiCardUnlockController::OnButtonClick);
}
/// Closes a bought card when the back key is pressed. The menu behind the card reacts to the key as well.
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

Sequence UiCardUnlockController::RevealBoughtCard(PlayerClassType classType) {
    co_await UiAtlasManager::LoadAtlases(WON_CARD_ATLASES);
    if (!UiGameController::CanOpenPanel(PanelType::CardUnlock)) co_return;
    isBought = true;
    UiGameController::DrawInFrontOfMenus(/*shouldBeInFront=*/true);
    Reveal(classType);
    Flash();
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
    if (auto classTexture = UnitCard::LoadTexture(classType, 0)) card->texture = std::move(classTexture);
    className->text = Localized(PlayerController::ClassNameFix(classType));
    GameController::AllowCameraMove(false);
    UiGameController::BlackScreenFadeIn();
    UiGameController::OpenPanelOverlay(PanelType::CardUnlock, /*isOpen=*/true, /*resetPosition=*/true);
    GameController::IsRevealingCard(true);
    light->Enabled(true);
    ShowSparkles(true);
    Show();
}

/// Places the card face down in the middle of the screen and lets it float there.
void UiCardUnlockController::Show() {
    state = State::Hide;  // face down
    isFlashing = false;
    CancelTweenAll();
    banner->Active(false);
    for (UIWidget* widget : std::initializer_list<UIWidget*>{cardBack, flash, card}) {
        widget->Alpha(0);
        widget->object->LocalPosition(centralPos);
    }
    card->object->LocalScale(cardTextureScale);
    Helper::ChangeSprite(flash, "card_white");
    if (unlockParticles) unlockParticles->Emit(/*disableAfterwards=*/false);
    MainController::PlayAudio_SoundEffect_UI("SFX_Reward_CardUnlock_Pre");
    InitTween();
    for (const UIWidget* part : std::initializer_list<UIWidget*>{card, cardBack, flash}) Float(part->object);
}

/// Lets the back of the card grow to its full size.
void UiCardUnlockController::InitTween() {
    cardBack->Alpha(1);
    // The flash grows together with the card, because it may start before the card has its full size.
    for (const UIWidget* part : std::initializer_list<UIWidget*>{cardBack, flash}) {
        part->object->LocalScale(cardInitScale * 0.5f);
        Tween::Scale(part->object, cardInitScale, CARD_TURN_SECONDS, HashEST());
    }
}

/// Moves a part of the card in small circles until its tweens are cancelled.
void UiCardUnlockController::Float(Ref<Object> part) {
    float delay = 0;
    for (const vec3& offset : FLOAT_OFFSETS) {
        TweenOptions realTimeOptions = HashEST(delay);
        const bool isLast = &offset == std::end(FLOAT_OFFSETS) - 1;
        if (isLast) realTimeOptions.then = WhileAlive(this, &UiCardUnlockController::Float, part);
        Tween::MoveLocal(part, centralPos + offset, 1, realTimeOptions);
        ++delay;
    }
}

void UiCardUnlockController::ShowSparkles(bool isVisible) {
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
    TweenOptions realTimeOptions = HashEST();
    realTimeOptions.then = WhileAlive(this, &UiCardUnlockController::ShowNewCard);
    Helper::AlphaTween(flash, 0, 1, CARD_TURN_SECONDS, realTimeOptions);
    if (!isBought) MainController::PlayAudio_SoundEffect_UI("SFX_Reward_CardUnlock");  // the purchase plays it, too
}
void UiCardUnlockController::ShowNewCard() {
    card->Alpha(1);
    cardBack->Alpha(0);
    banner->Active(true);
    TweenOptions realTimeOptions = HashEST();
    realTimeOptions.then = WhileAlive(this, &UiCardUnlockController::StopFlashing);
    Helper::AlphaTween(flash, 1, 0, CARD_FLASH_FADE_SECONDS, realTimeOptions);
}
void UiCardUnlockController::StopFlashing() {
    isFlashing = false;
    state = State::Show;
}

// ---- closing

void UiCardUnlockController::HideAllButCard() {
    isFlashing = true;  // ignores taps
    MainController::VolumeCrossFadeBack();
    banner->Active(false);
    UiGameController::BlackScreenFadeOut();
    light->Enabled(false);
    ShowSparkles(false);
}

void UiCardUnlockController::EndReveal() {
    isFlashing = false;
    card->texture = nullptr;
    CancelTweenAll();
    UiGameController::OpenPanelOverlay(PanelType::CardUnlock, /*isOpen=*/false, /*resetPosition=*/true);
    GameController::IsRevealingCard(false);
    GameController::AllowCameraMove(true);
}

Sequence UiCardUnlockController::FadeOutBoughtCard() {
    state = State::Fly;
    HideAllButCard();
    MainController::PlayAudio_SoundEffect_UI("SFX_Spellbook_Close");
    CancelTweenAll();
    cardBack->Alpha(0);
    flash->Alpha(0);
    Helper::AlphaTween(card, 1, 0, CARD_TURN_SECONDS, HashEST());
    co_await RealSeconds(CARD_TURN_SECONDS);

    isBought = false;
    EndReveal();
    UiGameController::DrawInFrontOfMenus(/*shouldBeInFront=*/false);
}

// ---- flying into the book

/// Lets a won card shrink and fly into the open book.
Sequence UiCardUnlockController::MoveWonCardToBook() {
    HideAllButCard();
    if (SpellBookPage::CurSpellBookState() == SpellBookState::Close) SpellBookPage::SwitchSpellBookState();
    Helper::AlphaTween(flash, 0, 1, 0.2f);
    Helper::AlphaTween(card, 1, 0, 0.1f, Instant::Hash(0.1f));  // the card's stars would show through the flash
    Tween::Scale(flash->object, cardInitScale * 0.2f, 0.2f, Instant::Hash(0.2f));
    Tween::Scale(card->object, cardTextureScale * 0.2f, 0.2f, Instant::Hash(0.2f));
    co_await Seconds(0.4f);

    CancelTweenAll();
    card->Alpha(0);
    const vec3 bookPosition = UiSpellBookController::LocalPos();
    AnimateFlightToBook(bookPosition);
    co_await Seconds(0.5f);

    EmitSparkles(bookPosition);
    Helper::AlphaTween(flash, 1, 0, 0.2f);
    co_await Seconds(0.5f);
    Close();
}

void UiCardUnlockController::AnimateFlightToBook(vec3 bookPosition) {
    // A small card takes the place of the flash, to show what goes into the book.
    Helper::ChangeSprite(flash, "card_back");
    Object* smallCard = flash->object;
    smallCard->LocalScale(cardInitScale * 0.2f);
    Tween::MoveLocalX(smallCard, bookPosition.x, 0.5f);
    Tween::MoveLocalY(smallCard, smallCard->LocalPosition().y + 50, 0.1f, Instant::Hash(TweenType::easeOutQuad));
    Tween::MoveLocalY(smallCard, bookPosition.y + 30, 0.4f, Instant::Hash(TweenType::easeInQuad, 0.1f));
    Tween::MoveLocalZ(smallCard, bookPosition.z, 0.5f);
    Tween::Scale(smallCard, cardInitScale * 0.01f, 0.4f, Instant::Hash(0.3f));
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

/// Adds the card to the deck, and to the book if the book is open.
void UiCardUnlockController::AddCardToDeck() const {
    const auto& allowed = SceneInfoController::ActiveSceneInfo().allowedUnits;
    if (!Helper::FindByMember(allowed, &SceneInfoData::AllowedUnit::classType, activeClassToUnlock)) return;
    UiUnitSelectionController::ClassTypes deck = UiUnitSelectionController::AllowedFollowers();
    Helper::AddOnce(deck, activeClassToUnlock);
    UiUnitSelectionController::AllowedFollowers(deck);
    const int deckSize = static_cast<int>(deck.size());
    if (deckSize > MAX_CARDS_IN_BOOK) return;
    // SetupSummonCards updates the cards in the book, and returns the one with this index: the new card.
    if (SpellBookPage::CurSpellBookState() == SpellBookState::ShowSummonCards)
        UiSpellBookController::GlowCardById(deckSize - 1,
                                            SummonCardsPanel::SetupSummonCards(/*hidesCards=*/false, deckSize - 1));
    else
        SummonCardsPanel::SetupSummonCards(/*hidesCards=*/false, -1);
}

void UiCardUnlockController::CancelTweenAll() {
    for (const Object* part : {card->object, cardBack->object, flash->object, object}) Tween::CancelAll(part);
}
