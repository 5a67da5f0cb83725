// Messages of a stage, which consist of texts, images and buttons.
#include <algorithm>

#include "battle_ui/UiGameController.h"
#include "core/LocalizationManager.h"
#include "engine/interface/UILabel.h"

void UiGameController::DeactivateAllMessageListItemSets() {
    for (Object* items : uiGame->messageListItemSets) items->Active(false);
}
/// Returns the set of items with this name. If no set has the name, returns the first one, or null if there are no
/// sets.
Object* UiGameController::GetMessageListItemSet(const std::string& name) {
    const auto& itemSets = uiGame->messageListItemSets;
    const auto match = std::ranges::find_if(itemSets, [&](const Ref<Object>& items) { return items->name == name; });
    if (match != itemSets.end()) return *match;
    return itemSets.empty() ? nullptr : itemSets.front().Get();
}
void UiGameController::ChangeMessageContent(const std::string& content) {
    if (uiGame->messageLabel) uiGame->messageLabel->text = Localized(content);
}
/// Shows one button for each waiting message, as long as there are enough buttons.
void UiGameController::ArrangeNotificationButtons(int messageCount) {
    const int buttonCount = static_cast<int>(GetNotificationButtons().size());
    for (int i = 0; i < buttonCount; ++i) SetNotificationButtonActive(i, i < messageCount);
}
