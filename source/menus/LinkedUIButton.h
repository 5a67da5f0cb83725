#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"
#include "records/UpgradeItem.h"

class Collider;
class SpriteWithText;
class UISprite;
struct UpgradeFacilityData;

/// An upgrade of the units on the upgrade screen. Those of a line hang together: who has bought one may buy the next.
/// Its object's name says which it is: "btnWARRIOR_2".
class LinkedUIButton : public CachedTransformObject, public Touchable {
public:
    NESTED_ENUM(LinkedUIButtonState, Null, Unavailable, Available, Activated, Locked)
    using State = LinkedUIButtonState;
    /// Each upgrade has two pictures.
    static const char* IconSuffix(bool isBought) { return isBought ? "_on" : "_off"; }

    UnitCategoryUpgrade upgradeType = UnitCategoryUpgrade::WARRIOR;

    Event<LinkedUIButton*> OnButtonClicked, OnStateChange, OnSelected;
    Event<LinkedUIButton*> OnUpgrade;  // it has been bought

    /// To activate it costs its price: when it is bought, and when what was bought before is counted (`isLoading`), but
    /// not when it is only drawn anew (`byPassResource` alone).
    void SetState(State value, bool byPassResource, bool isLoading);
    State GetState() const { return state; }
    int Cost() const;
    const UpgradeFacilityData* Data() const { return data; }
    /// As it looks with what is in the purse now.
    void Refresh();

    /// Somebody has just tried to buy it with too few stars.
    void IsTooDear(bool isTooDear);
    bool IsSelected() const { return _isSelected; }
    void IsSelected(bool isSelected);
    void SelectButton();
    /// Somebody on the screen has been selected.
    void OnSelectedButton(Object* selected);
    /// Who was selected last, also if a skill is selected since; none before that.
    static LinkedUIButton* GetSelectedLinkedUIButton() { return selectedLinkedUIButton; }
    static std::vector<LinkedUIButton*> GetActivatedButtons();

    void OnCreated() override;
    void OnClick() override;
    /// Buys it.
    void OnDoubleClick() override;

private:
    bool IsAffordable() const;
    LinkedUIButton* Next() const;
    UISprite* GetUISprite(std::string_view keyword) const;
    void Draw(State value);
    void DrawPrice(State value);

    Ref<Object> root;  // of all who want to know who is selected
    Ref<Collider> nextUIButtonCollider;
    Ref<UISprite> upgradeLink;  // to the next one
    Ref<SpriteWithText> priceSpriteAndText;

    const UpgradeFacilityData* data = nullptr;
    Ref<UISprite> IconSprite, BackgroundSprite;
    State state = State::Unavailable;
    bool _isSelected = false, isTooDear = false;
    inline static Ref<LinkedUIButton> selectedLinkedUIButton;
    DESCRIBE(LinkedUIButton, (CachedTransformObject), upgradeType, root, nextUIButtonCollider, upgradeLink,
             priceSpriteAndText, state, _isSelected, SelectButton, OnSelectedButton)
};

/// What the screen's layout calls it.
class ZemLinkedUIButton : public LinkedUIButton {
    DESCRIBE(ZemLinkedUIButton, (LinkedUIButton))
};
