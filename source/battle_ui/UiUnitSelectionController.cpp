#include "battle_ui/UiUnitSelectionController.h"

#include <cmath>

#include "battle_ui/UiMainController.h"
#include "battle_ui/UiSpellBookController.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiAnimateController.h"
#include "core/UiAtlasManager.h"
#include "core/UiButtonCustomController.h"
#include "core/UiMenuController.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UiUnitSelectionController);

namespace {
constexpr AtlasPath DECK_ATLASES[] = {UiAtlasManager::SHARED_BG, UiAtlasManager::UNIT_SELECT_PATH};
constexpr AtlasPath BOARD_BACKGROUND_ATLAS[] = {UiAtlasManager::SHARED_BG};
constexpr const char *CONTINUE_DISABLED_SPRITE = "button_continue_1", *CONTINUE_ENABLED_SPRITE = "button_continue_2";
constexpr float BOARD_SETTLE_SECONDS = 0.5f, BOARD_SLIDE_SECONDS = 0.5f;
constexpr float BOARD_MASK_Y = -137;
constexpr float MAP_BUTTON_PAUSE_SECONDS = 2;
constexpr float CONTINUE_SHINE_ALPHA = 0.35f, CONTINUE_SHINE_SECONDS = 0.5f;
constexpr float SLOT_FADE_OUT_SECONDS = 0.3f, SLOT_FADE_IN_SECONDS = 0.5f, SECONDS_BETWEEN_SLOTS = 0.1f;

constexpr float REQUEST_GROWTH_FACTOR = 0.2f, REQUEST_GROWTH_SECONDS = 0.5f;

bool IsLeavingBattle() { return GameController::GameState() == GameController::State::Closed; }

/// Enlarges the text that asks for more cards for a moment, because it explains why the player cannot continue.
void EnlargeForAMoment(Object* requestText) {
    if (Tween::IsTweening(requestText)) return;
    // The size follows half a sine wave: it grows, and returns to its old value.
    const auto setScale = [request = Ref(requestText), size = requestText->LocalScale()](float progress) {
        request->LocalScale(size * (1 + REQUEST_GROWTH_FACTOR * std::sin(progress * glm::pi<float>())));
    };
    Tween::Value(requestText, 0, 1, REQUEST_GROWTH_SECONDS, setScale, {.isRealTime = true});
}
}  // namespace

/// The deck: the classes that the player has chosen for the battle.
const UiUnitSelectionController::ClassTypes& UiUnitSelectionController::AllowedFollowers() { return _allowedFollowers; }
void UiUnitSelectionController::AllowedFollowers(ClassTypes deckClasses) { _allowedFollowers = std::move(deckClasses); }

/// Creates the cards of the board, and moves the board beyond the left edge of the screen.
void UiUnitSelectionController::OnCreated() {
    unitSelectUi = this;
    Helper::reposLocalX(cardSelectionArea, -UiMenuController::ManualScreenSize().width);
    GetAllCards();  // creates the cards
    DisableAllSelectionCards();
    className->text = classDescription->text = "";
    // Unlike onButtonClick, onButtonClick2 passes the button that was tapped.
    for (const UnitSelectionCard& card : selectionCards)
        card.button->onButtonClick2.Add(this, &UiUnitSelectionController::CardSelectionBtnClick);
    for (auto& slot : deckCards) slot->onButtonClick2.Add(this, &UiUnitSelectionController::CardCancelBtnClick);
    toggleMapBtn->onButtonClick.Add(this, &UiUnitSelectionController::MapToggleBtnClick);
    continueBtn->onButtonClick.Add(this, &UiUnitSelectionController::ContinueBtnClick);
}

// ---- opening

void UiUnitSelectionController::Open() {
    UiAtlasManager* atlasManager = UiAtlasManager::Instance();
    if (atlasManager && unitSelectUi) atlasManager->Start(unitSelectUi->Open_c());
}

/// The sequence that `Open` starts. Loads the board, fills it with cards and slides it in.
Sequence UiUnitSelectionController::Open_c() {
    canSelectUnit = false;
    selectedClassType = NO_CLASS;
    _allowedFollowers.clear();  // the deck
    manuallyUnlockFollowers.clear();
    co_await UiAtlasManager::LoadAtlases(DECK_ATLASES);
    UiMenuController::OpenPanel(MenuPanel::Type::UnitSelect, /*shouldOpen=*/true);
    ShowNavigationButtons(false);
    co_await NextFrame();

    // Fills the board while it is still beyond the edge of the screen.
    if (const Object* maskingFrame = object->Child("Left - Card Selection/Masking Frame"))
        for (UISprite* part : maskingFrame->AllBelow<UISprite>(Inactive::Include)) {
            part->MakePixelPerfect();
            Helper::reposLocalY(part->object, BOARD_MASK_Y);
        }
    UnitSelectAmtTotal(0);  // hides the slots of the deck
    SetUpCards();
    cardHighlight->Active(false);
    CreatePreview();
    if (!SceneInfoController::AllowedUnits().empty())
        SelectClassType(SceneInfoController::AllowedUnits().front().classType);
    co_await Seconds(BOARD_SETTLE_SECONDS);

    cardSelectionArea->GetBelow<UIDraggablePanel>(Inactive::Include)->ResetPosition();  // scrolls to the first row
    co_await NextFrame();

    ResetMarginBottom();
    CurState(State::Show);   // slides the board in
    PlayPreviewAnimation();  // again from the start, because the player can see the preview now
    ShowNavigationButtons(true);
    UiSpellBookController::OpenSpellBook();
    canSelectUnit = true;
    UnitSelectAmtTotal(neededSlotCount);  // shows the slots of the deck
    co_await Seconds(BOARD_SETTLE_SECONDS);
    Init();
}

void UiUnitSelectionController::Init() {
    UpdateContinueButton();
    PlayToggleMapBtnAnim();
}

/// Animates the button that shows the stage, again and again, so that the player notices the button.
void UiUnitSelectionController::PlayToggleMapBtnAnim() {
    toggleMapBtnAnim->Play(/*shouldLoop=*/false);
    CancelCalls(&UiUnitSelectionController::PlayToggleMapBtnAnim);
    CallLater(&UiUnitSelectionController::PlayToggleMapBtnAnim,
              RealSeconds(toggleMapBtnAnim->time() + MAP_BUTTON_PAUSE_SECONDS));
}

// ---- sliding

bool UiUnitSelectionController::PanelIsHidden() {
    return unitSelectUi && UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect) &&
           unitSelectUi->_curState == State::Hide;
}

/// Slides the board into the screen (Show), or off the screen: while the player looks at the stage (Hide), or when the
/// deck selection closes (Unseen).
void UiUnitSelectionController::CurState(State state) {
    if (state == _curState) return;
    _curState = state;
    Object* board = cardSelectionArea;
    Tween::CancelAll(board);
    if (state == State::Show) {
        const TweenOptions realTimeOptions{.ease = TweenType::easeOutBack, .isRealTime = true};
        Tween::MoveLocalX(board, 0, BOARD_SLIDE_SECONDS, realTimeOptions);
    } else if (state == State::Hide) {
        // Two empty objects of the layout mark how far the board slides.
        float leftX = 0, rightX = 0;
        for (const Object* part : board->Children()) {
            if (part->tag == "Select Left") leftX = part->LocalPosition().x;
            if (part->tag == "Select Right") rightX = part->LocalPosition().x;
        }
        const TweenOptions realTimeOptions{.ease = TweenType::easeInBack, .isRealTime = true};
        Tween::MoveLocalX(board, leftX - rightX, BOARD_SLIDE_SECONDS, realTimeOptions);
    } else {
        // `autoClosePanel` is false if CloseAndInitGame closes the panel later.
        TweenOptions slideOptions;
        if (autoClosePanel) slideOptions.then = WhileAlive(this, &UiUnitSelectionController::ClosePanel);
        Tween::MoveLocalX(board, -UiMenuController::ManualScreenSize().width, BOARD_SLIDE_SECONDS, slideOptions);
        autoClosePanel = true;  // for the next slide
    }
}

/// Moves the board aside so that the player sees the stage, or moves it back.
void UiUnitSelectionController::MapToggleBtnClick() {
    if (IsLeavingBattle()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    if (_curState == State::Unseen) return;
    CurState(_curState == State::Hide ? State::Show : State::Hide);
}

// ---- slots of the deck, and the Continue button

/// Sets how many slots for cards the deck has, and shows the new ones one after another. With 0, hides all slots.
void UiUnitSelectionController::UnitSelectAmtTotal(int slotCount) {
    if (slotCount == _unitSelectAmtTotal) return;
    _unitSelectAmtTotal = slotCount;
    for (int i = 0; i < std::ssize(deckCards); ++i) {
        UiButtonCustomController* slot = deckCards[i];
        const bool isNewSlot = i < slotCount && !slot->Enabled();
        if (slotCount <= 0) {
            EnableSlot(slot, /*isEnabled=*/false);
            slot->object->Child("Price")->Active(false);
            const TweenOptions realTimeOptions{.isRealTime = true};
            Helper::AlphaTween(slot->display, slot->display->Alpha(), 0, SLOT_FADE_OUT_SECONDS, realTimeOptions);
        } else if (isNewSlot) {
            EnableSlot(slot, /*isEnabled=*/true);
            UpdateSlot(i);  // shows the slot's card, if there is one
            slot->display->Alpha(0);
            const float delay = SECONDS_BETWEEN_SLOTS * static_cast<float>(i);
            const TweenOptions realTimeOptions{.delay = delay, .isRealTime = true};
            Helper::AlphaTween(slot->display, 0, 1, SLOT_FADE_IN_SECONDS, realTimeOptions);
        }
    }
}

/// Lets the Continue button shine if the deck is complete. Otherwise the button looks disabled.
void UiUnitSelectionController::UpdateContinueButton() {
    const bool canContinue = canSelectUnit && HasEnoughFollowers();
    Helper::ChangeSprite(continueBtn->object->GetBelow<UISprite>(Inactive::Include),
                         canContinue ? CONTINUE_ENABLED_SPRITE : CONTINUE_DISABLED_SPRITE);
    canContinue ? ShineContinueBtnWhite() : UnshineContinueBtnWhite();
}

/// Shows or hides the two buttons with which the player looks at the stage and continues to the battle.
void UiUnitSelectionController::ShowNavigationButtons(bool isVisible) {
    for (Object* button : {toggleMapBtn->object, continueBtn->object}) Helper::SetActive(button, isVisible);
}

/// Fades a white glow on the Continue button in and out, again and again.
void UiUnitSelectionController::ShineContinueBtnWhite() {
    if (Tween::IsTweening(continueBtnWhite->object)) return;  // the button is shining already
    Helper::AlphaTween(continueBtnWhite, 0, CONTINUE_SHINE_ALPHA, CONTINUE_SHINE_SECONDS, {.isRealTime = true});
    TweenOptions fadeOutOptions{.delay = CONTINUE_SHINE_SECONDS, .isRealTime = true};
    fadeOutOptions.then = WhileAlive(this, &UiUnitSelectionController::ShineContinueBtnWhite);
    Helper::AlphaTween(continueBtnWhite, CONTINUE_SHINE_ALPHA, 0, CONTINUE_SHINE_SECONDS, fadeOutOptions);
}
void UiUnitSelectionController::UnshineContinueBtnWhite() {
    Tween::CancelAll(continueBtnWhite->object);
    continueBtnWhite->Alpha(0);
}

/// Continues to the battle with the chosen deck. If the deck is not complete, asks the player for more cards instead.
void UiUnitSelectionController::ContinueBtnClick() {
    const bool isDeckSelectionOpen = canSelectUnit, areUnitsBeingCreated = isContinue;
    if (IsLeavingBattle() || areUnitsBeingCreated || !isDeckSelectionOpen) return;

    const bool isDeckComplete = HasEnoughFollowers();
    if (!isDeckComplete) {
        if (_curState == State::Hide) CurState(State::Show);  // the player needs the board to choose more cards
        Object* requestForCards = object->Child("Left - Card Selection/2 Side Bar/Hint");
        EnlargeForAMoment(requestForCards);
        return UiMainController::ShakeButton(continueBtn->object);
    }

    MainController::GenericTapSFX(/*soundIndex=*/0);
    canSelectUnit = false;
    selectedClassType = NO_CLASS;  // no card is selected any more
    Start(CloseAndInitGame());
}

// ---- closing

/// Called when the player leaves the battle. Closes the deck selection, if it is open.
void UiUnitSelectionController::Close() {
    if (!unitSelectUi) return;

    // Stops the sequence Open_c, which opens the deck selection. This sequence may still be running on the atlas
    // manager.
    if (UiAtlasManager* atlasManager = UiAtlasManager::Instance())
        atlasManager->Stop(&UiUnitSelectionController::Open_c);
    unitSelectUi->ActualClose();  // stops the animations, and ignores taps from now on

    // Closes the question whether to buy a unit, and the panel that says that the player has too few coins.
    for (const auto panel : {MenuPanel::Type::Confirmation, MenuPanel::Type::NotEnoughResource})
        UiMenuController::OpenPanel(panel, /*shouldOpen=*/false, /*fadeDimScreen=*/false, /*moveDimScreen=*/false);

    // The panel contains the board with the cards. If the board is off the screen already, the panel closes now.
    const bool isPanelOpen = UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect);
    const bool isBoardOffScreen = unitSelectUi->_curState == State::Unseen;
    if (isPanelOpen && isBoardOffScreen) unitSelectUi->ClosePanel();
    // If the board is still on the screen, it slides away first, and the panel closes after that.
    unitSelectUi->CurState(State::Unseen);

    unitSelectUi->UnitSelectAmtTotal(0);  // hides the slots of the deck
}

/// Ends the deck selection: taps have no effect any more, and the animations stop. The board stays where it is, because
/// the caller decides how it disappears.
void UiUnitSelectionController::ActualClose() {
    canSelectUnit = false;  // ignores taps
    Tween::CancelAll(object);
    for (const auto& flash : cardFlashes) {
        Tween::CancelAll(flash->object);
        flash->Alpha(0);
    }
    // Only marks the atlas as unused. So the board keeps its background while it is still visible.
    UiAtlasManager::UnloadAtlases(BOARD_BACKGROUND_ATLAS);
    UpdateContinueButton();  // no longer shines
    CancelCalls(&UiUnitSelectionController::PlayToggleMapBtnAnim);
    toggleMapBtnAnim->Stop();
    ShowNavigationButtons(false);
}

void UiUnitSelectionController::ClosePanel() {
    DisableAllSelectionCards();
    UiMenuController::OpenPanel(MenuPanel::Type::UnitSelect, /*shouldOpen=*/false);
}
void UiUnitSelectionController::DisableAllSelectionCards() {
    for (const UnitSelectionCard& card : selectionCards) card.card->Active(false);
}
