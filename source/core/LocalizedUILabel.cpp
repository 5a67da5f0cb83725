#include "core/LocalizedUILabel.h"

#include "core/LocalizationManager.h"
#include "engine/interface/UILabel.h"

DESCRIBED_BEHAVIOUR(LocalizedUILabel);

void LocalizedUILabel::OnCreated() {
    if (!thisLabel) thisLabel = object->Get<UILabel>();
}

void LocalizedUILabel::OnEnabled() {
    // The scene creates its panels before the translations are loaded. `RefreshUIs` enables these labels again
    // afterwards.
    if (!thisLabel || !LocalizationManager::IsReady()) return;
    if (!translatedText.empty() && thisLabel->text == translatedText) return;  // has been translated already

    oriTextBeforeLocalized = thisLabel->text;
    translatedText = LocalizationManager::GetLocalizedText(oriTextBeforeLocalized);
    thisLabel->text = translatedText;
}
