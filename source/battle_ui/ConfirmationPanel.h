#pragma once

#include <vector>

#include "core/ChoicePanel.h"
#include "core/SwitchAtlasPanel.h"
#include "records/ClassAndSkill.h"

class UILabel;
class UIWidget;

/// Whether to pay for a recruit. It opens over the tavern, and over the choice of a deck.
class ConfirmationPanel : public ChoicePanel {
public:
    ConfirmationPanel() : ChoicePanel(MenuPanel::Type::Confirmation) {}

    inline static Ref<ConfirmationPanel> panel;

    /// Asks about the slot's recruit of a class. The atlas is that of the screen below.
    static void Open(PlayerClassType recruit, SwitchAtlasPanel::AtlasType atlasType);
    /// The slot's recruit of a class comes along for good: it is paid for, and the slot is saved. False, and nothing
    /// happens, if it cannot be had or costs more than there is. Who comes without coins is paid when the slot is next
    /// read: the purse is counted from all who have come.
    static bool RecruitUnit(PlayerClassType classType, bool willReduceCoins = true);

    void OnCreated() override {
        ChoicePanel::OnCreated();
        panel = this;
    }

private:
    void SetupUI(PlayerClassType recruit);
    void AskFor();
    void OnAnswered(bool isYes) override;
    void ClosePanel() override;

    Ref<UILabel> purchaseText, classLabel;
    Ref<UILabel> coinsLabel, priceLabel;
    std::vector<Ref<UIWidget>> coinsLine;  // lie side by side

    int price = 0;
    bool isTooDear = false;
    DESCRIBE(ConfirmationPanel, (ChoicePanel), purchaseText, classLabel, coinsLabel, priceLabel, coinsLine)
};
