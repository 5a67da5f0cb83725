#include "menus/UiTipsCollectionController.h"

#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/UiKitButtonController.h"
#include "engine/interface/UILabel.h"
#include "engine/interface/UISprite.h"
#include "records/GameData.h"

DESCRIBED_BEHAVIOUR(UiTipsCollectionController);

namespace {
constexpr int LESSON_SPRITE_COUNT = 4;
}

UiTipsCollectionController::UiTipsCollectionController() : CollectionBook(MenuPanel::Type::Collection_Tips) {}

/// Listens to the buttons of the book of tips.
void UiTipsCollectionController::OnCreated() {
    uiTips = this;
    ListenToExitButtons(btnBack, btnClose);
    btnPrev->onButtonClick.Add(this, &UiTipsCollectionController::OnPrevBtnClick);
    btnNext->onButtonClick.Add(this, &UiTipsCollectionController::OnNextBtnClick);
    object->Active(false);  // until the player opens the book
}

void UiTipsCollectionController::Init() {
    const GameData* data = MainController::GameData();
    if (!uiTips || !data || data->collection.tips.empty()) return;
    uiTips->allTips.clear();
    for (const GameData::Tip& tip : data->collection.tips) uiTips->allTips.push_back(tip.content);
    uiTips->_currentTip = -1;
}

bool UiTipsCollectionController::CanOpen() { return uiTips && !uiTips->allTips.empty(); }

void UiTipsCollectionController::Open() {
    if (!uiTips) return;
    uiTips->OpenBook();
    uiTips->CurrentTip(0);
}
void UiTipsCollectionController::CloseCollection(bool fadeDimScreen, bool moveDimScreen) {
    UiMenuController::OpenPanel(MenuPanel::Type::Collection_Tips, /*shouldOpen=*/false, fadeDimScreen, moveDimScreen);
}

/// Shows a tip. An index after the last tip leads to the first one, and -1 to the last one.
void UiTipsCollectionController::CurrentTip(int tipIndex) {
    if (tipIndex == _currentTip) return;
    const int count = static_cast<int>(allTips.size());
    _currentTip = tipIndex < 0 ? count - 1 : tipIndex >= count ? 0 : tipIndex;
    if (!allTips[_currentTip].empty()) tips->text = Localized(allTips[_currentTip]);
    // There are fewer pictures than tips, so the pictures repeat.
    Helper::ChangeSprite(lesson, "tips_lesson_" + std::to_string(_currentTip % LESSON_SPRITE_COUNT));
    tipsCount->text = fmt::format("{}/{}", _currentTip + 1, count);
}

void UiTipsCollectionController::OnPrevBtnClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    CurrentTip(_currentTip - 1);
}
void UiTipsCollectionController::OnNextBtnClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    CurrentTip(_currentTip + 1);
}
