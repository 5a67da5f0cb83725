#pragma once

#include <vector>

#include "core/ChoicePanel.h"
#include "core/SwitchAtlasPanel.h"
#include "records/ClassAndSkill.h"

class UILabel;
class UIWidget;

/// Asks whether to buy a new unit for coins. The panel opens over the tavern, a menu that sells units, and over the
/// screen where the player chooses his units for a battle.
class ConfirmationPanel : public ChoicePanel {
public:
    ConfirmationPanel() : ChoicePanel(MenuPanel::Type::Confirmation) {}

    inline static Ref<ConfirmationPanel> panel;

    /// Asks whether to recruit a unit of this class. `atlasType` says which screen is open behind the panel, because
    /// the panel uses the pictures of that screen.
    static void Open(PlayerClassType recruit, SwitchAtlasPanel::AtlasType atlasType);
    /// Buys a unit for coins and saves the game. Returns false if the unit is not for sale, is already owned or is too
    /// expensive. If `subtractsPrice` is false, the player gets the unit without paying now, whatever its price is.
    static bool RecruitUnit(PlayerClassType classType, bool subtractsPrice = true);

    void OnCreated() override {
        ChoicePanel::OnCreated();
        panel = this;
    }

private:
    /// Fills in the unit's name, its price and the player's coins.
    void SetupUI(PlayerClassType recruit);
    void WriteQuestion();
    void OnAnswered(bool isYes) override;
    void ClosePanel() override;

    Ref<UILabel> purchaseText, classLabel;
    Ref<UILabel> coinsLabel, priceLabel;
    std::vector<Ref<UIWidget>> coinsLine;  // the parts of the line "You have ... coins", placed side by side

    int price = 0;
    bool isTooExpensive = false;  // true if the player has accepted, but does not have enough coins
    DESCRIBE(ConfirmationPanel, (ChoicePanel), purchaseText, classLabel, coinsLabel, priceLabel, coinsLine)
};
