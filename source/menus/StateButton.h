#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

class LinkedUIButton;
class UILabel;
class UISprite;
class UpgradeFacilityLevelButton;

/// The button that buys the selected upgrade and shows its price.
class StateButton : public CachedTransformObject, public Touchable {
public:
    NESTED_ENUM(State, Unavailable, Available, Activated)

    /// Fires when the player has bought the selected upgrade, and when he selects one that he already has. A skill only
    /// counts at its highest level. The argument is the scene object of this button.
    Event<Object*> OnActivated;
    /// Fires after each purchase with this button. The argument is the scene object of this button.
    Event<Object*> OnClickButton;

    State CurrentState() const { return _currentState; }
    void CurrentState(State state);
    /// Called when no upgrade is selected any more. Hides the price.
    void ClearUpgrade();

    void OnCreated() override;
    void OnStarted() override;
    void OnClick() override;

private:
    void OnButtonClicked(LinkedUIButton* button);
    void OnLevelButtonSelected(UpgradeFacilityLevelButton* button);
    void SetUpgrade(Object* upgrade, int cost, bool isBought, bool isUnlocked);
    const char* GetRefusalReason() const;
    std::string GetNumberSpriteName() const;
    /// If `isRed` is true, shows the price in red, as a sign that the player has too few stars. Otherwise shows it in
    /// its usual colour.
    void ShowPriceInRed(bool isRed);

    Ref<Object> root;  // parent of the buttons with which the player selects an upgrade
    Ref<UISprite> numberSprite, buttonSprite, animatedSprite;
    Ref<UILabel> costLabel;  // the price of the selected upgrade, such as "-3"; this class only sets its colour
    Ref<Object> invitation;  // a hint for new players, shown while the selected upgrade can be bought
    Ref<Object> selectedButtonGO;
    int selectedUpgradeCost = 0;
    bool hasTooFewStars = false;
    State _currentState = State::Unavailable;
    DESCRIBE(StateButton, (CachedTransformObject), root, numberSprite, buttonSprite, animatedSprite, costLabel,
             invitation, selectedButtonGO, selectedUpgradeCost, _currentState)
};
