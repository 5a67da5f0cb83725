// Messages of a stage, which consist of texts, pictures and buttons.
#include <algorithm>

#include "battle_ui/UiGameController.h"
#include "core/LocalizationManager.h"
#include "engine/interface/UILabel.h"

void UiGameController::DeactivateAllMessageListItemSets() {
    for (Object* items : uiGame->messageListItemSets) items->Active(false);
}
Object* UiGameController::GetMessageListItemSet(const std::string& name) {
    const auto& sets = uiGame->messageListItemSets;
    const auto named = std::ranges::find_if(sets, [&](const Ref<Object>& items) { return items->name == name; });
    if (named != sets.end()) return *named;
    return sets.empty() ? nullptr : sets.front().Get();
}
void UiGameController::ChangeMessageContent(const std::string& content) {
    if (uiGame->messageLabel) uiGame->messageLabel->text = Localized(content);
}
void UiGameController::ArrangeNotificationButtons(int messages) {
    const int buttons = static_cast<int>(GetNotificationButtons().size());
    for (int i = 0; i < buttons; ++i) SetNotificationButtonActive(i, i < messages);
}
