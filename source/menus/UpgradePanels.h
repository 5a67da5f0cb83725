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

/// Prepares the upgrade screen whenever it opens: updates all buttons to the saved game, and selects the first upgrade.
class UpgradeFacilityPanel : public Behaviour {
public:
    void OnEnabled() override;
    void OnStarted() override;

private:
    void SelectFirst();
    Ref<LinkedUIButton> initSelectButton;
    DESCRIBE(UpgradeFacilityPanel, (), initSelectButton)
};

/// The button that takes all upgrades away and gives the player his stars back, without asking for confirmation.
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
    /// Hides the panel until the player selects an upgrade.
    void HideDetails();
    /// Finds the buttons of all upgrades on the screen.
    void LinkVariables();

    void OnStarted() override;

private:
    void ShowButton(LinkedUIButton* button);
    void ShowSkill(UpgradeFacilityLevelButton* button);
    /// Shows the name, the description and the price of the upgrade `data`.
    void ApplyUpgradeButton(const UpgradeFacilityData& data);
    /// Shows or hides the price. It is hidden after the upgrade has been bought.
    void ShowPrice(bool shouldShow);

    Ref<UISprite> icon, flagLine, frame;
    Ref<UILabel> title, description, costLabel, facTitleLabel;
    bool uppercasedTitle = false;
    std::vector<Ref<LinkedUIButton>> buttons;
    std::vector<Ref<UpgradeFacilityLevelButton>> levelButtons;
    DESCRIBE(SelectionPanel, (), icon, flagLine, frame, title, description, costLabel, facTitleLabel, uppercasedTitle)
};

/// Shows who the selected upgrade is for: a category of units, or the Summoner, the player's main character.
class ClassSelection : public Behaviour {
public:
    /// Returns the category of units, or the skill, that the selected upgrade improves.
    UnitCategoryUpgrade UpgradeType() const { return _upgradeType; }
    void UpgradeType(UnitCategoryUpgrade upgradeType);
    /// Shows the word "Skills" instead of the name of a selected skill. Called when the page with the skills opens
    /// while they are locked, because none can be selected then.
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

/// Shows a lock instead of the skills while all of them are locked.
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

/// Shows the pictures of units in a pale colour while the player does not have these units.
class AutoTintCharacters : public Behaviour {
public:
    std::vector<TintCharacterInfo> tintCharacterInfos;

    void OnEnabled() override;

private:
    Color TINTED_COLOR{193 / 255.f, 176 / 255.f, 186 / 255.f, 1};
    DESCRIBE(AutoTintCharacters, (), TINTED_COLOR, tintCharacterInfos)
};

/// The two tabs of the upgrade screen, for unit upgrades and for skills. A tap on a tab slides its page into view and
/// selects the first upgrade there. Locked skills cannot be selected.
class UpgradePages : public Behaviour {
public:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void OnUnitsTabClick();
    void OnSkillsTabClick();
    /// Called when the first unit upgrade is selected. Slides to the page of the unit upgrades if the page of the
    /// skills is open.
    void OnFirstUnitUpgradeClicked(LinkedUIButton* button);
    void SlideToPage(bool isSkillsPage, float seconds);

    Ref<UiButtonCustomController> unitsBtn, skillsBtn;
    Ref<UILabel> unitsWord, skillsWord;  // dark copies of the words on the tabs; only the selected tab shows its copy
    Ref<LinkedUIButton> firstUnitUpgrade;
    Ref<UpgradeFacilityLevelButton> firstSkill;
    Ref<ClassSelection> whoIsMeant;
    Ref<SelectionPanel> selection;
    Ref<StateButton> buyBtn;
    Ref<Object> pages;
    /// The local position of the object `pages` while the skills are in view. For the unit upgrades, the position is 0.
    vec3 way{0};
    DESCRIBE(UpgradePages, (), unitsBtn, skillsBtn, unitsWord, skillsWord, firstUnitUpgrade, firstSkill, whoIsMeant,
             selection, buyBtn, pages, way)
};
