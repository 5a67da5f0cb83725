#include "menus/LinkedUIButton.h"

#include "core/Helper.h"
#include "core/MainController.h"
#include "core/SpriteWithText.h"
#include "engine/interface/Interface.h"
#include "menus/StateButton.h"
#include "menus/UpgradeFacilityManager.h"
#include "menus/UpgradeMarkers.h"
#include "persistence/BaseResourceManager.h"

DESCRIBED_BEHAVIOUR(LinkedUIButton);
DESCRIBED_BEHAVIOUR(ZemLinkedUIButton);

void LinkedUIButton::OnCreated() {
    data = UpgradeFacilityManager::GetUpgradeFacilityData(object->name);
    IconSprite = GetUISprite("icon");
    BackgroundSprite = GetUISprite("Background");
    Refresh();
}

UISprite* LinkedUIButton::GetUISprite(std::string_view keyword) const {
    const Object* child = object->Child(keyword);
    return child ? child->Get<UISprite>() : nullptr;
}

int LinkedUIButton::Cost() const { return data ? data->cost : 0; }

bool LinkedUIButton::IsAffordable() const {
    const BaseResourceManager* purse = BaseResourceManager::Instance();
    return purse && purse->Stars() >= Cost();
}

LinkedUIButton* LinkedUIButton::NextUpgrade() const {
    return nextUIButtonCollider ? nextUIButtonCollider->object->Get<LinkedUIButton>() : nullptr;
}

/// Sets the state of the upgrade. The state Activated means that the player owns the upgrade. There are two cases:
///
///     isRestored = false   The player buys the upgrade now, and pays for it with stars.
///     isRestored = true    The player has bought the upgrade earlier, and the game is loading it. Loading first gives
///                          him all stars that he has ever won. So `payForRestored` is true, and he pays again.
void LinkedUIButton::SetState(State newState, bool isRestored, bool payForRestored) {
    if (newState == State::Activated) {
        const bool isBoughtNow = !isRestored;
        if (isBoughtNow || payForRestored) BaseResourceManager::Instance()->DeductStars(Cost());
        if (isBoughtNow) {
            UpgradeFacilityManager::Instance()->Upgrade(upgradeType);  // remembers the purchase
            OnUpgrade(this);
        }

        // The player can now buy the next upgrade of the line.
        if (LinkedUIButton* next = NextUpgrade(); next && next->state != State::Activated)
            next->SetState(State::Available, /*isRestored=*/false, /*payForRestored=*/false);
    }

    Draw(newState);
    if (newState == state) return;
    state = newState;
    OnStateChange(this);
}

void LinkedUIButton::Refresh() { Draw(state); }

void LinkedUIButton::ShowPriceInRed(bool isRed) {
    if (isPriceRed == isRed) return;
    isPriceRed = isRed;
    Refresh();
}

void LinkedUIButton::Draw(State shownState) {
    const bool isBought = shownState == State::Activated;
    if (priceSpriteAndText) DrawPrice(shownState);
    Helper::ChangeSprite(upgradeLink, isBought ? "layer20_framelink_on" : "layer20_framelink_off");
    Helper::ChangeSprite(BackgroundSprite, isBought ? "layer50_iconframe_on" : "layer50_iconframe_off");
    if (data) Helper::ChangeSprite(IconSprite, std::string(data->iconSpriteName) + IconSuffix(isBought));
}

/// Shows the price of the upgrade, or hides it after the upgrade has been bought.
void LinkedUIButton::DrawPrice(State shownState) {
    using PriceState = SpriteWithText::State;
    if (shownState == State::Activated) return priceSpriteAndText->CurrentState(PriceState::Hide);
    const bool canBeBought = shownState == State::Available && IsAffordable();
    const PriceState priceState = canBeBought                   ? PriceState::Available
                                  : shownState == State::Locked ? PriceState::Locked
                                                                : PriceState::NotAvailable;
    // The price is pale while the upgrade cannot be bought. It becomes red when the player tries to buy the upgrade
    // with too few stars.
    const ColorName textColor = isPriceRed    ? ColorName::RedText
                                : canBeBought ? ColorName::DarkPurplePriceText
                                              : ColorName::NotEnoughResourceText;
    priceSpriteAndText->SetTextAndState(std::to_string(Cost()), priceState, textColor);
}

// ---- selection

/// Selects this upgrade and deselects all others. With false, only deselects this one.
void LinkedUIButton::IsSelected(bool isSelected) {
    _isSelected = isSelected;
    ShowPriceInRed(false);  // the price may still be red because the player had too few stars
    if (!isSelected) return;
    selectedLinkedUIButton = this;
    if (Selector* marker = Selector::Instance()) marker->AttachTo(object);
    root->CallBelow("OnSelectedButton", object);  // all other upgrades deselect themselves
    OnSelected(this);
}

void LinkedUIButton::OnSelectedButton(Object* selectedButton) {
    if (selectedButton != object) IsSelected(false);
}

void LinkedUIButton::SelectButton() {
    IsSelected(true);
    OnButtonClicked(this);
}

void LinkedUIButton::OnClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    SelectButton();
}

void LinkedUIButton::OnDoubleClick() {
    if (state != State::Available || !IsAffordable()) return;
    if (StateButton* buyButton = Scene::First<StateButton>()) buyButton->OnClick();
}

std::vector<LinkedUIButton*> LinkedUIButton::GetActivatedButtons() {
    std::vector<LinkedUIButton*> buttons = Scene::All<LinkedUIButton>(Inactive::Include);
    std::erase_if(buttons, [](const LinkedUIButton* button) { return button->state != State::Activated; });
    return buttons;
}
