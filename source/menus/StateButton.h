#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

class LinkedUIButton;
class UILabel;
class UISprite;
class UpgradeFacilityLevelButton;

/// Buys the upgrade that is selected, and shows its price.
class StateButton : public CachedTransformObject, public Touchable {
public:
    NESTED_ENUM(State, Unavailable, Available, Activated)

    /// What is selected has been bought, now or before; a tap has bought something. Both tell the button's object.
    Event<Object*> OnActivated, OnClickButton;

    State CurrentState() const { return _currentState; }
    void CurrentState(State state);
    /// Nothing is selected any more.
    void OfferNothing();

    void OnCreated() override;
    void OnStarted() override;
    void OnClick() override;

private:
    void OnButtonClicked(LinkedUIButton* button);
    void OnLevelButtonSelected(UpgradeFacilityLevelButton* button);
    void Offer(Object* upgrade, int cost, bool isBought, bool isOffered);
    const char* WhyNot() const;
    std::string GetNumberSpriteName() const;
    /// It has just been tried with too few stars: only then a price is red.
    void ShowTooDear(bool isTooDear);

    Ref<Object> root;  // of the buttons that select
    Ref<UISprite> numberSprite, buttonSprite, animatedSprite;
    Ref<UILabel> costLabel;  // beside the purse
    Ref<Object> invitation;  // to newcomers, while there is something to buy
    Ref<Object> selectedButtonGO;
    int selectedUpgradeCost = 0;
    bool isBeyondPurse = false;
    State _currentState = State::Unavailable;
    DESCRIBE(StateButton, (CachedTransformObject), root, numberSprite, buttonSprite, animatedSprite, costLabel,
             invitation, selectedButtonGO, selectedUpgradeCost, _currentState)
};
