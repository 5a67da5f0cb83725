#include "battle_ui/UiUnitSelectionController.h"

#include <cmath>

#include "battle_ui/UiMainController.h"
#include "battle_ui/UiSpellBookController.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "core/UiAnimateController.h"
#include "core/UiAtlasManager.h"
#include "core/UiButtonCustomController.h"
#include "core/UiMenuController.h"
#include "engine/interface/Interface.h"

DESCRIBED_BEHAVIOUR(UiUnitSelectionController);

using Instant::HashEST;

namespace {
constexpr AtlasPath DECK_ATLASES[] = {UiAtlasManager::SHARED_BG, UiAtlasManager::UNIT_SELECT_PATH};
constexpr AtlasPath GROUND[] = {UiAtlasManager::SHARED_BG};
constexpr const char *CONTINUE_OFF = "button_continue_1", *CONTINUE_ON = "button_continue_2";
constexpr float DECK_SETTLES = 0.5f, DECK_SLIDE_TIME = 0.5f;
constexpr float MASK_Y = -137;
constexpr float MAP_CALLS_AFTER = 2;
constexpr float SHINE = 0.35f, SHINE_TIME = 0.5f;
constexpr float SLOT_HIDE_TIME = 0.3f, SLOT_SHOW_TIME = 0.5f, NEXT_SLOT_AFTER = 0.1f;

constexpr float SWELLS_BY = 0.2f, SWELL_TIME = 0.5f;

bool BattleIsClosed() { return GameController::GameState() == GameController::State::Closed; }

/// Enlarges the text that asks for more cards for a moment, because it explains why the player cannot continue.
void Swell(Object* request) {
    if (Tween::IsTweening(request)) return;
    const auto step = [request = Ref(request), size = request->LocalScale()](float part) {
        request->LocalScale(size * (1 + SWELLS_BY * std::sin(part * glm::pi<float>())));
    };
    Tween::Value(request, 0, 1, SWELL_TIME, step, HashEST());
}
}  // namespace

const UiUnitSelectionController::ClassTypes& UiUnitSelectionController::AllowedFollowers() { return _allowedFollowers; }
void UiUnitSelectionController::AllowedFollowers(ClassTypes deck) { _allowedFollowers = std::move(deck); }

void UiUnitSelectionController::OnCreated() {
    unitSelectUi = this;
    Helper::reposLocalX(cardSelectionArea, -UiMenuController::ManualScreenSize().width);
    GetAllCards();
    DisableAllSelectionCards();
    className->text = classDescription->text = "";
    for (const UnitSelectionCard& card : selectionCards)
        card.button->onButtonClick2.Add(this, &UiUnitSelectionController::CardSelectionBtnClick);
    for (auto& slot : deckCards) slot->onButtonClick2.Add(this, &UiUnitSelectionController::CardCancelBtnClick);
    toggleMapBtn->onButtonClick.Add(this, &UiUnitSelectionController::MapToggleBtnClick);
    continueBtn->onButtonClick.Add(this, &UiUnitSelectionController::ContinueBtnClick);
}

// ---- opening

void UiUnitSelectionController::Open() {
    UiAtlasManager* host = UiAtlasManager::Instance();
    if (host && unitSelectUi) host->Start(unitSelectUi->Open_c());
}

Sequence UiUnitSelectionController::Open_c() {
    canSelectUnit = false;
    selectedClassType = NO_CLASS;
    _allowedFollowers.clear();
    manuallyUnlockFollowers.clear();
    co_await UiAtlasManager::LoadAtlases(DECK_ATLASES);
    UiMenuController::OpenPanel(MenuPanel::Type::UnitSelect, true);
    ShowWaysOn(false);
    co_await NextFrame();

    if (const Object* mask = object->Child("Left - Card Selection/Masking Frame"))
        for (UISprite* part : mask->AllBelow<UISprite>(Inactive::Include)) {
            part->MakePixelPerfect();
            Helper::reposLocalY(part->object, MASK_Y);
        }
    UnitSelectAmtTotal(0);
    LayOutCards();
    cardHighlight->Active(false);
    CreatePreview();
    if (!SceneInfoController::AllowedUnits().empty())
        SelectClassType(SceneInfoController::AllowedUnits().front().classType);
    co_await Seconds(DECK_SETTLES);

    cardSelectionArea->GetBelow<UIDraggablePanel>(Inactive::Include)->ResetPosition();
    co_await NextFrame();

    ResetMarginBottom();
    CurState(State::Show);
    Greet();
    ShowWaysOn(true);
    UiSpellBookController::OpenSpellBook();
    canSelectUnit = true;  // as soon as the cards are visible
    UnitSelectAmtTotal(selectable);
    co_await Seconds(DECK_SETTLES);
    Init();
}

void UiUnitSelectionController::Init() {
    ShowCanContinue();
    PlayToggleMapBtnAnim();
}

void UiUnitSelectionController::PlayToggleMapBtnAnim() {
    toggleMapBtnAnim->Play(false);
    CancelCalls(&UiUnitSelectionController::PlayToggleMapBtnAnim);
    CallLater(&UiUnitSelectionController::PlayToggleMapBtnAnim,
              RealSeconds(toggleMapBtnAnim->time() + MAP_CALLS_AFTER));
}

// ---- sliding

bool UiUnitSelectionController::PanelIsHidden() {
    return unitSelectUi && UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect) &&
           unitSelectUi->_curState == State::Hide;
}

void UiUnitSelectionController::CurState(State state) {
    if (state == _curState) return;
    _curState = state;
    Object* board = cardSelectionArea;
    Tween::CancelAll(board);
    if (state == State::Show) {
        Tween::MoveLocalX(board, 0, DECK_SLIDE_TIME, HashEST(TweenType::easeOutBack));
    } else if (state == State::Hide) {
        float left = 0, right = 0;
        for (const Object* part : board->Children()) {
            if (part->tag == "Select Left") left = part->LocalPosition().x;
            if (part->tag == "Select Right") right = part->LocalPosition().x;
        }
        Tween::MoveLocalX(board, left - right, DECK_SLIDE_TIME, HashEST(TweenType::easeInBack));
    } else {
        TweenOptions options;
        if (autoClosePanel) options.then = WhileAlive(this, &UiUnitSelectionController::ClosePanel);
        Tween::MoveLocalX(board, -UiMenuController::ManualScreenSize().width, DECK_SLIDE_TIME, options);
        autoClosePanel = true;
    }
}

void UiUnitSelectionController::MapToggleBtnClick() {
    if (BattleIsClosed()) return;
    MainController::GenericTapSFX(0);
    if (_curState == State::Unseen) return;
    CurState(_curState == State::Hide ? State::Show : State::Hide);
}

// ---- places of the deck, and the Continue button

void UiUnitSelectionController::UnitSelectAmtTotal(int amount) {
    if (amount == _unitSelectAmtTotal) return;
    _unitSelectAmtTotal = amount;
    for (std::size_t i = 0; i < deckCards.size(); ++i) {
        UiButtonCustomController* slot = deckCards[i];
        if (amount <= 0) {
            EnableSlot(slot, false);
            slot->object->Child("Price")->Active(false);
            Helper::AlphaTween(slot->display, slot->display->Alpha(), 0, SLOT_HIDE_TIME, HashEST());
        } else if (static_cast<int>(i) < amount && !slot->Enabled()) {
            EnableSlot(slot, true);
            ShowSlot(static_cast<int>(i));
            slot->display->Alpha(0);
            const float delay = NEXT_SLOT_AFTER * static_cast<float>(i);
            Helper::AlphaTween(slot->display, 0, 1, SLOT_SHOW_TIME, HashEST(delay));
        }
    }
}

void UiUnitSelectionController::ShowCanContinue() {
    const bool canContinue = canSelectUnit && HasEnoughFollowers();
    Helper::ChangeSprite(continueBtn->object->GetBelow<UISprite>(Inactive::Include),
                         canContinue ? CONTINUE_ON : CONTINUE_OFF);
    canContinue ? ShineContinueBtnWhite() : UnshineContinueBtnWhite();
}

/// Shows or hides the buttons that lead to the map and to the battle.
void UiUnitSelectionController::ShowWaysOn(bool isShown) {
    for (Object* way : {toggleMapBtn->object, continueBtn->object}) Helper::SetActive(way, isShown);
}

void UiUnitSelectionController::ShineContinueBtnWhite() {
    if (Tween::IsTweening(continueBtnWhite->object)) return;
    Helper::AlphaTween(continueBtnWhite, 0, SHINE, SHINE_TIME, HashEST());
    TweenOptions options = HashEST(SHINE_TIME);
    options.then = WhileAlive(this, &UiUnitSelectionController::ShineContinueBtnWhite);
    Helper::AlphaTween(continueBtnWhite, SHINE, 0, SHINE_TIME, options);
}
void UiUnitSelectionController::UnshineContinueBtnWhite() {
    Tween::CancelAll(continueBtnWhite->object);
    continueBtnWhite->Alpha(0);
}

void UiUnitSelectionController::ContinueBtnClick() {
    if (BattleIsClosed() || isContinue || !canSelectUnit) return;
    if (!HasEnoughFollowers()) {
        if (_curState == State::Hide) CurState(State::Show);  // shows the cards that are missing
        Swell(object->Child("Left - Card Selection/2 Side Bar/Hint"));
        return UiMainController::Refuse(continueBtn->object);
    }
    MainController::GenericTapSFX(0);
    canSelectUnit = false;
    selectedClassType = NO_CLASS;
    Start(CloseAndInitGame());
}

// ---- closing

void UiUnitSelectionController::Close() {
    if (!unitSelectUi) return;
    if (UiAtlasManager* host = UiAtlasManager::Instance()) host->Stop(&UiUnitSelectionController::Open_c);
    unitSelectUi->ActualClose();
    // An open question about a recruit closes without an answer.
    for (const auto question : {MenuPanel::Type::Confirmation, MenuPanel::Type::NotEnoughResource})
        UiMenuController::OpenPanel(question, false, false, false);
    // The board may not have slid in yet.
    const bool isOpen = UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect);
    if (isOpen && unitSelectUi->_curState == State::Unseen) unitSelectUi->ClosePanel();
    unitSelectUi->CurState(State::Unseen);
    unitSelectUi->UnitSelectAmtTotal(0);
}

void UiUnitSelectionController::ActualClose() {
    canSelectUnit = false;
    Tween::CancelAll(object);
    for (const auto& flash : cardFlashes) {
        Tween::CancelAll(flash->object);
        flash->Alpha(0);
    }
    UiAtlasManager::UnloadAtlases(GROUND);
    ShowCanContinue();
    CancelCalls(&UiUnitSelectionController::PlayToggleMapBtnAnim);
    toggleMapBtnAnim->Stop();
    ShowWaysOn(false);
}

void UiUnitSelectionController::ClosePanel() {
    DisableAllSelectionCards();
    UiMenuController::OpenPanel(MenuPanel::Type::UnitSelect, false);
}
void UiUnitSelectionController::DisableAllSelectionCards() {
    for (const UnitSelectionCard& card : selectionCards) card.card->Active(false);
}
