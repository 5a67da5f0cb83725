#include "core/LocalizedUILabel.h"

#include "core/LocalizationManager.h"
#include "engine/interface/UILabel.h"

DESCRIBED_BEHAVIOUR(LocalizedUILabel);

void LocalizedUILabel::OnCreated() {
    if (!thisLabel) thisLabel = object->Get<UILabel>();
}

/// Translates the label's text, unless this has been done already.
void LocalizedUILabel::OnEnabled() {
    // Some labels are enabled before the translations are loaded, and enabled again afterwards.
    if (!thisLabel || !LocalizationManager::IsReady()) return;
    const bool isTranslated = !translatedText.empty() && thisLabel->text == translatedText;
    if (isTranslated) return;

    oriTextBeforeLocalized = thisLabel->text;
    translatedText = LocalizationManager::GetLocalizedText(oriTextBeforeLocalized);
    thisLabel->text = translatedText;
}
