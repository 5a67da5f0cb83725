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

/// Each opening shows what the slot has bought, and selects the first upgrade.
class UpgradeFacilityPanel : public Behaviour {
public:
    void OnEnabled() override;
    void OnStarted() override;

private:
    void SelectFirst();
    Ref<LinkedUIButton> initSelectButton;
    DESCRIBE(UpgradeFacilityPanel, (), initSelectButton)
};

/// Gives everything back, unasked.
class ResetButton : public Behaviour, public Touchable {
public:
    void OnClick() override;

private:
    Ref<LinkedUIButton> initButton;
    DESCRIBE(ResetButton, (), initButton)
};

/// What the selected upgrade is called, what it does and what it costs.
class SelectionPanel : public Behaviour {
public:
    /// In place of what the upgrade does, until another is selected.
    void Say(const char* words);
    /// Until something is selected.
    void ShowNothing();
    /// Finds everybody who may be selected.
    void LinkVariables();

    void OnStarted() override;

private:
    void ShowButton(LinkedUIButton* button);
    void ShowLevelButton(UpgradeFacilityLevelButton* button);
    void ApplyUpgradeButton(const UpgradeFacilityData& data);
    /// Nobody pays for what he has.
    void ShowPrice(bool isShown);

    Ref<UISprite> icon, flagLine, frame;
    Ref<UILabel> title, description, costLabel, facTitleLabel;
    bool uppercasedTitle = false;
    std::vector<Ref<LinkedUIButton>> buttons;
    std::vector<Ref<UpgradeFacilityLevelButton>> levelButtons;
    DESCRIBE(SelectionPanel, (), icon, flagLine, frame, title, description, costLabel, facTitleLabel, uppercasedTitle)
};

/// Who the selected upgrade is for: a group of units, or the Summoner.
class ClassSelection : public Behaviour {
public:
    UnitCategoryUpgrade UpgradeType() const { return _upgradeType; }
    void UpgradeType(UnitCategoryUpgrade upgradeType);
    /// The Summoner, and none of her skills.
    void ShowSkills();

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

/// Shows a lock instead of the skills while they cannot be improved.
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

/// Units that the player does not have look pale.
class AutoTintCharacters : public Behaviour {
public:
    std::vector<TintCharacterInfo> tintCharacterInfos;

    void OnEnabled() override;

private:
    Color TINTED_COLOR{193 / 255.f, 176 / 255.f, 186 / 255.f, 1};
    DESCRIBE(AutoTintCharacters, (), TINTED_COLOR, tintCharacterInfos)
};

/// Two bookmarks slide the units' upgrades or the skills into the window. What is chosen, and can be bought, lies
/// there.
class UpgradePages : public Behaviour {
public:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void ShowUnits();
    void ShowSkills();
    /// After a reset, too.
    void OnUnitUpgradeChosen(LinkedUIButton* button);
    void Choose(bool showsSkills, float time);

    Ref<UiButtonCustomController> unitsBtn, skillsBtn;
    Ref<UILabel> unitsWord, skillsWord;  // dark, for the chosen one
    Ref<LinkedUIButton> firstUnitUpgrade;
    Ref<UpgradeFacilityLevelButton> firstSkill;
    Ref<ClassSelection> whoIsMeant;
    Ref<SelectionPanel> selection;
    Ref<StateButton> buyBtn;
    Ref<Object> pages;
    vec3 way{0};  // from the units to the skills
    DESCRIBE(UpgradePages, (), unitsBtn, skillsBtn, unitsWord, skillsWord, firstUnitUpgrade, firstSkill, whoIsMeant,
             selection, buyBtn, pages, way)
};
