#pragma once

#include <vector>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"
#include "records/ClassAndSkill.h"
#include "records/UpgradeItem.h"

class LinkedUIButton;
class StateButton;
class UILabel;
class UISprite;
class UiButtonCustomController;
class UpgradeFacilityLevelButton;
struct UpgradeFacilityData;

/// Shows the slot's upgrades and selects the first one whenever the upgrade screen opens.
class UpgradeFacilityPanel : public Behaviour {
public:
    void OnEnabled() override;
    void OnStarted() override;

private:
    void SelectFirst();
    Ref<LinkedUIButton> initSelectButton;
    DESCRIBE(UpgradeFacilityPanel, (), initSelectButton)
};

/// The button that resets all upgrades and returns their stars, without asking for confirmation.
class ResetButton : public Behaviour, public Touchable {
public:
    void OnClick() override;

private:
    Ref<LinkedUIButton> initButton;
    DESCRIBE(ResetButton, (), initButton)
};

/// Shows the name, the description and the price of the selected upgrade.
class SelectionPanel : public Behaviour {
public:
    /// Shows a message instead of the description until another upgrade is selected.
    void ShowMessage(const char* message);
    /// Hides the panel until an upgrade is selected.
    void HideDetails();
    /// Finds all buttons of the screen that can be selected.
    void LinkVariables();

    void OnStarted() override;

private:
    void ShowButton(LinkedUIButton* button);
    void ShowSkill(UpgradeFacilityLevelButton* button);
    /// Shows the texts and the price of an upgrade.
    void ApplyUpgradeButton(const UpgradeFacilityData& data);
    /// The price is hidden if the upgrade has been bought.
    void ShowPrice(bool shouldShow);

    Ref<UISprite> icon, flagLine, frame;
    Ref<UILabel> title, description, costLabel, facTitleLabel;
    bool uppercasedTitle = false;
    std::vector<Ref<LinkedUIButton>> buttons;
    std::vector<Ref<UpgradeFacilityLevelButton>> levelButtons;
    DESCRIBE(SelectionPanel, (), icon, flagLine, frame, title, description, costLabel, facTitleLabel, uppercasedTitle)
};

/// Shows who the selected upgrade is for: a category of units, or the Summoner.
class ClassSelection : public Behaviour {
public:
    /// The line of the selected upgrade.
    UnitCategoryUpgrade UpgradeType() const { return _upgradeType; }
    void UpgradeType(UnitCategoryUpgrade upgradeType);
    /// Shows the Summoner, although none of her skills is selected.
    void ShowSummoner();

    void OnStarted() override;

private:
    void OnButtonClicked(LinkedUIButton* button);
    void OnLevelButtonSelected(UpgradeFacilityLevelButton* button);

    Ref<Object> warrior, ranged, magic, stealth;
    Ref<UISprite> cirtleTitleSprite, backgroundSprite;
    Ref<UILabel> lineName;
    UnitCategoryUpgrade _upgradeType = UnitCategoryUpgrade::SKILLA;
    DESCRIBE(ClassSelection, (), warrior, ranged, magic, stealth, cirtleTitleSprite, backgroundSprite, lineName,
             _upgradeType)
};

/// Shows a lock instead of the skills while they cannot be upgraded.
class ActiveSkillPanel : public Behaviour {
public:
    NESTED_ENUM(State, None, Lock, Unlock)

    State CurrentState() const { return _currentState; }
    void CurrentState(State state);

    void OnEnabled() override;

private:
    Ref<UISprite> lockedSprite, lockedSpriteText;
    std::vector<Ref<UpgradeFacilityLevelButton>> buttons;
    State _currentState = State::None;
    DESCRIBE(ActiveSkillPanel, (), lockedSprite, lockedSpriteText, buttons, _currentState)
};

struct TintCharacterInfo {
    Ref<UISprite> characterSprite;
    PlayerClassType classType{};
    DESCRIBE(TintCharacterInfo, (), characterSprite, classType)
};

/// Gives units that the player does not have a pale colour.
class AutoTintCharacters : public Behaviour {
public:
    std::vector<TintCharacterInfo> tintCharacterInfos;

    void OnEnabled() override;

private:
    Color TINTED_COLOR{193 / 255.f, 176 / 255.f, 186 / 255.f, 1};
    DESCRIBE(AutoTintCharacters, (), TINTED_COLOR, tintCharacterInfos)
};

/// Two tabs that slide the unit upgrades or the skills into view. Changing the page also selects the first upgrade of
/// the new page, unless this upgrade is locked.
class UpgradePages : public Behaviour {
public:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void OnUnitsTabClick();
    void OnSkillsTabClick();
    /// Slides to the page of the unit upgrades, if it is not open yet: ResetButton selects an upgrade there.
    void OnFirstUnitUpgradeClicked(LinkedUIButton* button);
    void SlideToPage(bool isSkillsPage, float seconds);

    Ref<UiButtonCustomController> unitsBtn, skillsBtn;
    Ref<UILabel> unitsWord, skillsWord;  // dark labels, shown on the selected tab
    Ref<LinkedUIButton> firstUnitUpgrade;
    Ref<UpgradeFacilityLevelButton> firstSkill;
    Ref<ClassSelection> whoIsMeant;
    Ref<SelectionPanel> selection;
    Ref<StateButton> buyBtn;
    Ref<Object> pages;
    vec3 way{0};  // position of the pages when the skills are visible; the units are visible at 0
    DESCRIBE(UpgradePages, (), unitsBtn, skillsBtn, unitsWord, skillsWord, firstUnitUpgrade, firstSkill, whoIsMeant,
             selection, buyBtn, pages, way)
};
