/*
 * Asks the player to confirm the purchase of a recruit, with its price and the player's coins laid
 * out in centred lines. The answer is only noted at first; closing the panel then opens the one
 * for missing resources if the price was too high.
 */
#include "menus/ConfirmationPanel.h"

#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "engine/interface/Interface.h"
#include "menus/NotEnoughResourcePanel.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/SaveDataController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(ConfirmationPanel);

namespace {
constexpr float BETWEEN_WORDS = 8, BETWEEN_COINS = 5;

float Width(const UIWidget* widget) {
    // A label's scale is its font size, which multiplies the printed size; for other widgets the
    // scale itself is the width.
    const float size = widget->object->LocalScale().x;
    const auto* label = dynamic_cast<const UILabel*>(widget);
    return label ? label->PrintedSize().x * size : size;
}

/// Side by side about the middle.
void LayOut(const std::vector<Ref<UIWidget>>& line, float gap) {
    float width = gap * static_cast<float>(line.size() - 1);
    for (const UIWidget* widget : line) width += Width(widget);
    // `x` is the left edge of the next widget: widths 30 and 50 with gap 8 make 88, so they start
    // at -44 and -6.
    float x = -width / 2;
    for (const UIWidget* widget : line) {
        Helper::reposLocalX(widget->object, x);
        x += Width(widget) + gap;
    }
}
}  // namespace

Ref<ConfirmationPanel> ConfirmationPanel::panel;

void ConfirmationPanel::Open(PlayerClassType recruit, SwitchAtlasPanel::AtlasType atlasType) {
    if (!panel) return;
    panel->object->Get<SwitchAtlasPanel>()->SwitchAtlas(atlasType);
    // Its words are translated when it is switched on, and measured then.
    panel->Show();
    panel->SetupUI(recruit);
}

void ConfirmationPanel::SetupUI(PlayerClassType classType) {
    const GameData::UnitRecruit& recruit = *SaveDataController::GetUnlockedUnitRecruit(classType);
    const int coins = BaseResourceManager::Instance()->Coins();
    price = recruit.price;
    priceLabel->text = std::to_string(price);
    coinsLabel->text = " " + std::to_string(coins) + (coins < 2 ? " coin" : " coins");
    classLabel->text = Localized(PlayerController::ClassNameFix(classType));
    classLabel->color = recruit.textColorTint;
    LayOut({purchaseText, classLabel}, BETWEEN_WORDS);
    LayOut(coinsLine, BETWEEN_COINS);
}

void ConfirmationPanel::OnAnswered(bool isYes) {
    // Having exactly the price is enough. A "no" also clears the flag left by an earlier answer.
    isTooDear = isYes && BaseResourceManager::Instance()->Coins() < price;
}

void ConfirmationPanel::ClosePanel() {
    ChoicePanel::ClosePanel();
    if (isTooDear) NotEnoughResourcePanel::Open();
}
