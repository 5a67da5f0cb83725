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

LinkedUIButton* LinkedUIButton::Next() const {
    return nextUIButtonCollider ? nextUIButtonCollider->object->Get<LinkedUIButton>() : nullptr;
}

void LinkedUIButton::SetState(State value, bool byPassResource, bool isLoading) {
    if (value == State::Activated) {
        if (!byPassResource || isLoading) BaseResourceManager::Instance()->DeductStars(Cost());
        if (!byPassResource) {
            UpgradeFacilityManager::Instance()->Upgrade(upgradeType);
            OnUpgrade(this);
        }
        if (LinkedUIButton* next = Next(); next && next->state != State::Activated)
            next->SetState(State::Available, false, false);
    }
    Draw(value);
    if (value == state) return;
    state = value;
    OnStateChange(this);
}

void LinkedUIButton::Refresh() { Draw(state); }

void LinkedUIButton::IsTooDear(bool value) {
    if (isTooDear == value) return;
    isTooDear = value;
    Refresh();
}

void LinkedUIButton::Draw(State value) {
    const bool isBought = value == State::Activated;
    if (priceSpriteAndText) DrawPrice(value);
    Helper::ChangeSprite(upgradeLink, isBought ? "layer20_framelink_on" : "layer20_framelink_off");
    Helper::ChangeSprite(BackgroundSprite, isBought ? "layer50_iconframe_on" : "layer50_iconframe_off");
    if (data) Helper::ChangeSprite(IconSprite, std::string(data->iconSpriteName) + IconSuffix(isBought));
}

void LinkedUIButton::DrawPrice(State value) {
    using Badge = SpriteWithText::State;
    if (value == State::Activated) return priceSpriteAndText->CurrentState(Badge::Hide);
    const bool isOffered = value == State::Available && IsAffordable();
    const Badge badge = isOffered ? Badge::Available : value == State::Locked ? Badge::Locked : Badge::NotAvailable;
    priceSpriteAndText->SetTextAndState(std::to_string(Cost()), badge,
                                        isTooDear   ? ColorName::RedText
                                        : isOffered ? ColorName::DarkPurplePriceText
                                                    : ColorName::NotEnoughResourceText);
}

// ---- selection

void LinkedUIButton::IsSelected(bool isSelected) {
    _isSelected = isSelected;
    IsTooDear(false);
    if (!isSelected) return;
    selectedLinkedUIButton = this;
    if (Selector* marker = Selector::Instance()) marker->AttachTo(object);
    root->CallBelow("OnSelectedButton", object);
    OnSelected(this);
}

void LinkedUIButton::OnSelectedButton(Object* selected) {
    if (selected != object) IsSelected(false);
}

void LinkedUIButton::SelectButton() {
    IsSelected(true);
    OnButtonClicked(this);
}

void LinkedUIButton::OnClick() {
    MainController::GenericTapSFX(0);
    SelectButton();
}

void LinkedUIButton::OnDoubleClick() {
    if (state != State::Available || !IsAffordable()) return;
    if (StateButton* buyButton = Scene::First<StateButton>()) buyButton->OnClick();
}

std::vector<LinkedUIButton*> LinkedUIButton::GetActivatedButtons() {
    std::vector<LinkedUIButton*> nodes = Scene::All<LinkedUIButton>(Inactive::Include);
    std::erase_if(nodes, [](const LinkedUIButton* node) { return node->state != State::Activated; });
    return nodes;
}
