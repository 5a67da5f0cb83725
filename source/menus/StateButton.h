#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"

class LinkedUIButton;
class UISprite;
class UpgradeFacilityLevelButton;

/// Buys the upgrade that is selected, and shows its price.
class StateButton : public CachedTransformObject, public Touchable {
public:
    NESTED_ENUM(State, Unavailable, Available, Activated)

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
    std::string GetNumberSpriteName() const;

    Ref<Object> root;  // of the buttons that select
    Ref<UISprite> numberSprite, buttonSprite, animatedSprite;
    Ref<Object> selectedButtonGO;
    int selectedUpgradeCost = 0;
    State _currentState = State::Unavailable;
    DESCRIBE(StateButton, (CachedTransformObject), root, numberSprite, buttonSprite, animatedSprite, selectedButtonGO,
             selectedUpgradeCost, _currentState)
};
