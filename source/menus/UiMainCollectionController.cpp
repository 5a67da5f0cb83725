#include "menus/UiMainCollectionController.h"

#include <algorithm>

#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/StatWords.h"
#include "core/UiKitButtonController.h"
#include "core/UiOpenCloseController.h"
#include "engine/interface/UISprite.h"
#include "menus/UiEnemyCollectionController.h"
#include "menus/UiTipsCollectionController.h"
#include "menus/UiUnitCollectionController.h"

DESCRIBED_BEHAVIOUR(UiMainCollectionController);

namespace {
constexpr float BOOK_SCALE_SECONDS = 0.3f, SECONDS_BETWEEN_BOOKS = 0.1f;

/// Closes the collection screen, because one of its books opens instead.
void ClosePanelOfShelf() {
    UiMenuController::OpenPanel(MenuPanel::Type::Collection, /*shouldOpen=*/false, /*fadeDimScreen=*/false,
                                /*moveDimScreen=*/false);
}
}  // namespace

UiMainCollectionController::UiMainCollectionController() : MapScreen(MenuPanel::Type::Collection, /*atlases=*/{}) {}

/// Listens to the buttons, and stores the size to which each of the three books grows when the screen opens.
void UiMainCollectionController::OnCreated() {
    uiMain = this;
    initUnitBtnScale = openUnitBtn->object->LocalScale();
    initEnemyBtnScale = openEnemyBtn->object->LocalScale();
    initTipsBtnScale = openTipsBtn->object->LocalScale();
    openUnitBtn->onButtonClick.Add(this, &UiMainCollectionController::OnUnitBtnClick);
    openEnemyBtn->onButtonClick.Add(this, &UiMainCollectionController::OnEnemyBtnClick);
    openTipsBtn->onButtonClick.Add(this, &UiMainCollectionController::OnTipsBtnClick);
    closeBtn->onButtonClick.Add(this, &UiMainCollectionController::OnCloseBtnClick);
    object->Active(false);  // until the player opens the screen
}

void UiMainCollectionController::Open() {
    if (uiMain) uiMain->Show();
}

/// Makes the three books grow to their full size, one after the other. Each book is a button.
void UiMainCollectionController::OnShown() {
    const vec3 startScale(1);  // each `fullScale` is above 1
    float delaySeconds = 0;
    for (const auto& [button, fullScale] : {std::pair{openUnitBtn, initUnitBtnScale},
                                            {openEnemyBtn, initEnemyBtnScale},
                                            {openTipsBtn, initTipsBtnScale}}) {
        UiOpenCloseController::Open(button->object, startScale, fullScale, BOOK_SCALE_SECONDS, TweenType::easeOutBack,
                                    delaySeconds);
        delaySeconds += SECONDS_BETWEEN_BOOKS;
    }
}

// ---- opening a book

void UiMainCollectionController::OnUnitBtnClick() {
    if (UiUnitCollectionController::CanOpen()) Close("OpenUnitCollection", /*fadeOutDimScreen=*/false);
}
void UiMainCollectionController::OnEnemyBtnClick() {
    if (UiEnemyCollectionController::CanOpen()) Close("OpenEnemyCollection", /*fadeOutDimScreen=*/false);
}
void UiMainCollectionController::OnTipsBtnClick() {
    if (UiTipsCollectionController::CanOpen()) Close("OpenTipsCollection", /*fadeOutDimScreen=*/false);
}

void UiMainCollectionController::OpenUnitCollection() {
    ClosePanelOfShelf();
    UiUnitCollectionController::Open();
}
void UiMainCollectionController::OpenEnemyCollection() {
    ClosePanelOfShelf();
    UiEnemyCollectionController::Open();
}
void UiMainCollectionController::OpenTipsCollection() {
    ClosePanelOfShelf();
    UiTipsCollectionController::Open();
}

// ---- icons that the books share

void UiMainCollectionController::UpdateAttackAndSpeedIcons(UISprite* attack, UISprite* speed, AttackType attackType,
                                                           CombatType combatType) {
    if (!attack || !speed) return;
    const std::string attackKind = StatWords::AttackKind(attackType, combatType);
    Helper::ChangeSprite(attack, "icon_att_" + attackKind);
    Helper::ChangeSprite(speed, "icon_speed_" + attackKind);
}

/// Shows the icon for the attacks against which a character is defended: physical ones, magical ones, or both. A
/// character without any defence has the icon for physical ones.
void UiMainCollectionController::UpdateDefenseIcon(UISprite* icon, float defense, float magDefense) {
    if (!icon) return;
    if (magDefense <= 0) return Helper::ChangeSprite(icon, "icon_def_physical");
    if (defense <= 0) return Helper::ChangeSprite(icon, "icon_def_magic");
    // At present, the icon for both always has the first of these names.
    for (const char* name : {"icon_def_both", "icon_def_dual"})
        if (Helper::HasSprite(icon->atlas.get(), name)) return Helper::ChangeSprite(icon, name);
}
