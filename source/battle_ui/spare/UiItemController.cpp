#include "battle_ui/spare/UiItemController.h"

#include <algorithm>

#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiGameController.h"
#include "battlefield/GameController.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "engine/interface/Interface.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(UiItemController);

using PanelType = Panel::PanelType;

namespace {
constexpr vec3 HIDDEN_ITEM_POSITION{0, 768, 0};
constexpr int CAPTION_DEPTH = 100;
constexpr vec3 CAPTION_OFFSET{0.5f, -0.55f, -5};  // x and y are fractions of the button's size

struct SkillFunction {
    MessageList::Item::BtnFunction function;
    ComponentType button;
};
using Function = MessageList::Item::BtnFunction;
constexpr SkillFunction SKILL_FUNCTIONS[] = {{Function::UseRegenSkill, ComponentType::Regen},
                                             {Function::UseStarfallSkill, ComponentType::Starfall},
                                             {Function::UseTrapSkill, ComponentType::Trap}};
}  // namespace

/// Prepares this object, which can show one text, image or button of a message.
void UiItemController::OnCreated() {
    uiItemSetName = object->Parent() ? object->Parent()->name : "";  // objects with the same parent form a set
    label = object->GetBelow<UILabel>(Inactive::Include);
    sprite = object->GetBelow<UISprite>(Inactive::Include);
    index = static_cast<int>(uiItems.Count());
    uiItems.Add(this);
    Enabled(false);  // free for a message
}
void UiItemController::OnDisabled() {
    label->Enabled(false);
    sprite->Enabled(false);
    msgItem = {};
    object->LocalPosition(HIDDEN_ITEM_POSITION);
}

// ---- messages

/// Shows a message, which consists of texts, images and buttons. Each of these items needs a UiItemController.
void UiItemController::SetUpItem(const MessageList& list) {
    if (uiItems.Empty() || list.items.empty()) return;
    if (uiItems.Count() < list.items.size()) {
        Log::Warning("Not enough items for use, need {} more", list.items.size() - uiItems.Count());
        return;
    }

    // Each item names a set of UiItemControllers. The first free controller of this set shows the item.
    for (const Item& item : list.items)
        if (UiItemController* freeItem =
                Helper::FirstFree(uiItems, &UiItemController::uiItemSetName, item.uiItemSetName))
            freeItem->Show(item, list);  // a button looks in the list for the text or image whose pages it turns
}

/// Shows one item of the message `list`: a text, an image or a button.
void UiItemController::Show(const Item& item, const MessageList& list) {
    Enabled(true);
    msgItem = item;
    msgItem.currentContentIndex = 0;
    object->LocalPosition({item.rect.x, -item.rect.y, 0});  // messages count y downwards, objects upwards
    const std::string firstContent = item.content.empty() ? "" : item.content.front();
    switch (item.type) {
        case Item::Type::SingleText:
        case Item::Type::MultipleTexts:
            ShowText();
            label->text = firstContent;
            break;
        case Item::Type::SingleImage:
        case Item::Type::MultipleImages:
            ShowImage(firstContent);
            break;
        case Item::Type::Button:
            ShowButton(list);
            break;
    }
}

/// Shows the label of this object with the font size and color of its item. The caller sets the text.
void UiItemController::ShowText() {
    label->Enabled(true);
    label->pivot = msgItem.labelPivot;
    label->Depth(index);  // the layout's later objects lie in front
    label->color = msgItem.fontColor;
    label->object->LocalPosition(vec3{0});
    label->object->LocalScale(vec3{static_cast<float>(msgItem.fontSize)});
}

void UiItemController::ShowImage(const std::string& spriteName) {
    sprite->Enabled(true);
    sprite->Depth(index);
    sprite->spriteName = spriteName;
    sprite->object->LocalPosition(vec3{0});
    sprite->object->LocalScale({msgItem.rect.width, msgItem.rect.height, 1});
}

/// Shows a button. A button that turns the pages of a text or image has two captions, for example "Next" and "Close".
/// If there is only one page, the button begins with the second caption.
void UiItemController::ShowButton(const MessageList& list) {
    ShowImage(msgItem.btnBGSpriteName);
    ShowText();
    label->Depth(CAPTION_DEPTH);
    label->object->LocalPosition(CAPTION_OFFSET * vec3{msgItem.rect.width, msgItem.rect.height, 1});
    const Item* affectedItem = GetAffectedItem(list, msgItem.btnAffectedItemName);
    const bool hasSinglePage = affectedItem && affectedItem->content.size() < 2;
    const std::size_t captionIndex = hasSinglePage ? 1 : 0;
    label->text = captionIndex < msgItem.content.size() ? msgItem.content[captionIndex] : "";
}

/// Closes the message by disabling all its items (texts, images and buttons), and continues the battle. Also shows the
/// main panel and, before the fight, the start button.
void UiItemController::DisableAllItems() {
    GameController::UnpauseGame(/*resumeAudio=*/true);
    for (UiItemController* item : uiItems.All()) item->Enabled(false);
    if (!UiGameController::PanelIsOpen(PanelType::Main))
        UiGameController::OpenPanelOverlay(PanelType::Main, /*isOpen=*/true, /*resetPosition=*/true);
    const bool hasFightBegun = GameController::AfterEqualState(GameController::State::Start);
    if (!hasFightBegun)
        UiGameController::OpenPanelOverlay(PanelType::GameStart, /*isOpen=*/true, /*resetPosition=*/true);
}

// ---- pages

bool UiItemController::HasPages() const {
    return Enabled() && (msgItem.type == Item::Type::MultipleTexts || msgItem.type == Item::Type::MultipleImages);
}
bool UiItemController::AtMaxContent() const {
    return HasPages() && msgItem.currentContentIndex >= static_cast<int>(msgItem.content.size()) - 1;
}

/// Shows another page of the text or image. It stops at the first and the last page.
void UiItemController::TurnPages(int pageOffset) {
    if (!HasPages() || msgItem.content.empty()) return;
    const int lastIndex = static_cast<int>(msgItem.content.size()) - 1;
    msgItem.currentContentIndex = std::clamp(msgItem.currentContentIndex + pageOffset, 0, lastIndex);
    std::string& shownContent = msgItem.type == Item::Type::MultipleTexts ? label->text : sprite->spriteName;
    shownContent = msgItem.content[msgItem.currentContentIndex];
}

UiItemController* UiItemController::GetAffectedItem(const std::string& name) {
    for (UiItemController* item : uiItems.All())
        if (item->HasPages() && item->msgItem.name == name) return item;
    return nullptr;
}
const MessageList::Item* UiItemController::GetAffectedItem(const MessageList& list, const std::string& name) {
    return Helper::FindByMember(list.items, &Item::name, name);
}

// ---- buttons

/// Called when the player taps this item. A button closes the message, selects a skill or turns the pages of another
/// item.
void UiItemController::OnClick() {
    if (!Enabled() || msgItem.type != Item::Type::Button) return;
    if (msgItem.btnFunction == Function::Close) return DisableAllItems();

    for (const SkillFunction& skillFunction : SKILL_FUNCTIONS) {
        if (skillFunction.function != msgItem.btnFunction) continue;
        DisableAllItems();
        return UiGameComponentController::UseSkillBtnComponent(skillFunction.button);
    }
    if (msgItem.btnFunction == Function::UseFumeSkill) return;  // no level has this skill yet

    UiItemController* itemWithPages = GetAffectedItem(msgItem.btnAffectedItemName);
    if (!itemWithPages) return;
    const bool isNext = msgItem.btnFunction == Function::NextContent;
    const bool isAtEnd = isNext ? itemWithPages->AtMaxContent() : itemWithPages->AtMinContent();
    if (isAtEnd) return DisableAllItems();
    itemWithPages->TurnPages(isNext ? 1 : -1);
    UpdateAffectedButtonsLabel();
}

void UiItemController::UpdateAffectedButtonsLabel() {
    for (UiItemController* item : uiItems.All())
        if (item->Enabled() && item->msgItem.type == Item::Type::Button) item->UpdateCaption();
}

/// Updates the caption of a button after a page has been turned. A button for the next page has the captions "Next" and
/// "Close". A button for the previous page has "Close" and "Previous".
void UiItemController::UpdateCaption() {
    const UiItemController* affectedItem = GetAffectedItem(msgItem.btnAffectedItemName);
    if (!affectedItem || msgItem.content.size() < 2) return;
    if (msgItem.btnFunction == Function::NextContent)
        label->text = msgItem.content[affectedItem->AtMaxContent() ? 1 : 0];
    if (msgItem.btnFunction == Function::PrevContent)
        label->text = msgItem.content[affectedItem->AtMinContent() ? 0 : 1];
}
