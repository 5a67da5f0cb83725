#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"
#include "records/UpgradeItem.h"

class Collider;
class SpriteWithText;
class UISprite;
struct UpgradeFacilityData;

/// The button of a unit upgrade on the upgrade screen. The upgrades of a line have to be bought in their order. The
/// object's name tells which upgrade it is, such as "btnWARRIOR_2".
class LinkedUIButton : public CachedTransformObject, public Touchable {
public:
    NESTED_ENUM(LinkedUIButtonState, Null, Unavailable, Available, Activated, Locked)
    using State = LinkedUIButtonState;
    /// Each upgrade has two sprites, whose names end like this.
    static const char* IconSuffix(bool isBought) { return isBought ? "_on" : "_off"; }

    UnitCategoryUpgrade upgradeType = UnitCategoryUpgrade::WARRIOR;

    Event<LinkedUIButton*> OnButtonClicked, OnStateChange, OnSelected;
    Event<LinkedUIButton*> OnUpgrade;  // fires when the upgrade is bought

    /// Sets the state. Activating an upgrade buys it: its price is subtracted from the stars, and `OnUpgrade` fires.
    /// `isRestored` means that the upgrade was bought earlier: `OnUpgrade` does not fire, and the price is only
    /// subtracted if `payForRestored` is true.
    void SetState(State newState, bool isRestored, bool payForRestored);
    State GetState() const { return state; }
    int Cost() const;
    const UpgradeFacilityData* Data() const { return data; }
    /// Updates the button for the player's present number of stars.
    void Refresh();

    /// Shows the price in red, after an attempt to buy with too few stars.
    void ShowPriceInRed(bool isRed);
    bool IsSelected() const { return _isSelected; }
    /// Selects this upgrade and deselects all others. With false, only deselects this one.
    void IsSelected(bool isSelected);
    /// Selects the upgrade like a tap, which the other panels of the screen react to.
    void SelectButton();
    /// Called when any upgrade of the screen has been selected. Deselects this one if `selectedButton` is another.
    void OnSelectedButton(Object* selectedButton);
    /// Returns the upgrade that was selected last, even if a skill has been selected since. Null if there is none.
    static LinkedUIButton* GetSelectedLinkedUIButton() { return selectedLinkedUIButton; }
    static std::vector<LinkedUIButton*> GetActivatedButtons();

    void OnCreated() override;
    void OnClick() override;
    /// Buys the upgrade.
    void OnDoubleClick() override;

private:
    bool IsAffordable() const;
    LinkedUIButton* NextUpgrade() const;
    UISprite* GetUISprite(std::string_view keyword) const;
    void Draw(State shownState);
    void DrawPrice(State shownState);

    Ref<Object> root;  // OnSelectedButton is called on everything below this object
    Ref<Collider> nextUIButtonCollider;
    Ref<UISprite> upgradeLink;  // the line to the next upgrade
    Ref<SpriteWithText> priceSpriteAndText;

    const UpgradeFacilityData* data = nullptr;
    Ref<UISprite> IconSprite, BackgroundSprite;
    State state = State::Unavailable;
    bool _isSelected = false, isPriceRed = false;
    inline static Ref<LinkedUIButton> selectedLinkedUIButton;
    DESCRIBE(LinkedUIButton, (CachedTransformObject), upgradeType, root, nextUIButtonCollider, upgradeLink,
             priceSpriteAndText, state, _isSelected, SelectButton, OnSelectedButton)
};

/// The name that the screen's layout uses for this class.
class ZemLinkedUIButton : public LinkedUIButton {
    DESCRIBE(ZemLinkedUIButton, (LinkedUIButton))
};
