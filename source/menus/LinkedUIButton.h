#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"
#include "records/UpgradeItem.h"

class Collider;
class SpriteWithText;
class UISprite;
struct UpgradeFacilityData;

/// The button of a unit upgrade on the upgrade screen. It lies in a line of upgrades, which have to be bought from left
/// to right. The name of its object tells which upgrade it is, such as "btnWARRIOR_2" for the second one for Warriors.
class LinkedUIButton : public CachedTransformObject, public Touchable {
public:
    NESTED_ENUM(LinkedUIButtonState, Null, Unavailable, Available, Activated, Locked)
    using State = LinkedUIButtonState;
    /// Returns the end of the icon's sprite name. An upgrade has one icon for before it is bought, and one for after.
    static const char* IconSuffix(bool isBought) { return isBought ? "_on" : "_off"; }

    UnitCategoryUpgrade upgradeType = UnitCategoryUpgrade::WARRIOR;

    Event<LinkedUIButton*> OnButtonClicked, OnStateChange, OnSelected;
    Event<LinkedUIButton*> OnUpgrade;  // fires when the upgrade is bought

    /// Sets the state. `Activated` buys the upgrade: subtracts its price from the player's stars, and fires
    /// `OnUpgrade`.
    ///
    /// If `isRestored` is true, the upgrade was bought earlier. It is only shown as bought, and `OnUpgrade` does not
    /// fire. `payForRestored` tells whether to subtract the price of such an upgrade. This is necessary after a saved
    /// game has been loaded, because the player then has all stars that he has ever won.
    void SetState(State newState, bool isRestored, bool payForRestored);
    State GetState() const { return state; }
    int Cost() const;
    const UpgradeFacilityData* Data() const { return data; }
    /// Draws the button again. Called when the player's number of stars has changed, because the colour of the price
    /// shows whether the player has enough stars.
    void Refresh();

    /// Shows the price in red or in its usual colour. Red means that the player has tried to buy the upgrade with too
    /// few stars.
    void ShowPriceInRed(bool isRed);
    bool IsSelected() const { return _isSelected; }
    /// If true, selects this upgrade and deselects all others. If false, only deselects this one.
    void IsSelected(bool isSelected);
    /// Selects the upgrade, as a tap does. Also fires `OnButtonClicked`, to which the other panels of the screen react.
    void SelectButton();
    /// Called when any upgrade has been selected. Deselects this one, unless it is `selectedButton`.
    void OnSelectedButton(Object* selectedButton);
    /// Returns the unit upgrade that was selected last, even if the player has selected a skill since. Null if no unit
    /// upgrade has been selected yet.
    static LinkedUIButton* GetSelectedLinkedUIButton() { return selectedLinkedUIButton; }
    static std::vector<LinkedUIButton*> GetActivatedButtons();

    void OnCreated() override;
    void OnClick() override;
    /// Buys the upgrade if it is available and the player has enough stars.
    void OnDoubleClick() override;

private:
    bool IsAffordable() const;
    LinkedUIButton* NextUpgrade() const;
    UISprite* GetUISprite(std::string_view keyword) const;
    void Draw(State shownState);
    void DrawPrice(State shownState);

    Ref<Object> root;  // the upgrade screen, which contains all upgrade buttons
    Ref<Collider> nextUIButtonCollider;
    Ref<UISprite> upgradeLink;  // the picture that connects this upgrade with the next one
    Ref<SpriteWithText> priceSpriteAndText;

    const UpgradeFacilityData* data = nullptr;
    Ref<UISprite> IconSprite, BackgroundSprite;
    State state = State::Unavailable;
    bool _isSelected = false, isPriceRed = false;
    inline static Ref<LinkedUIButton> selectedLinkedUIButton;
    DESCRIBE(LinkedUIButton, (CachedTransformObject), upgradeType, root, nextUIButtonCollider, upgradeLink,
             priceSpriteAndText, state, _isSelected, SelectButton, OnSelectedButton)
};

/// A `LinkedUIButton` under the name that the layout of the upgrade screen uses.
class ZemLinkedUIButton : public LinkedUIButton {
    DESCRIBE(ZemLinkedUIButton, (LinkedUIButton))
};
