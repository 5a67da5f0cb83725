#include "menus/UpgradePanels.h"

#include <algorithm>

#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/UiButtonCustomController.h"
#include "core/ZemHelper.h"
#include "engine/interface/Interface.h"
#include "menus/LinkedUIButton.h"
#include "menus/StateButton.h"
#include "menus/UpgradeFacilityLevelButton.h"
#include "menus/UpgradeFacilityManager.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(UpgradeFacilityPanel);
DESCRIBED_BEHAVIOUR(ResetButton);
DESCRIBED_BEHAVIOUR(SelectionPanel);
DESCRIBED_BEHAVIOUR(ClassSelection);
DESCRIBED_BEHAVIOUR(ActiveSkillPanel);
DESCRIBED_BEHAVIOUR(AutoTintCharacters);
DESCRIBED_BEHAVIOUR(UpgradePages);

namespace {
constexpr float UNIT_ICON_Y = -213, SKILL_ICON_Y = -197;
constexpr float PAGE_SLIDE_SECONDS = 0.3f;

struct GroupSprites {
    const char *title, *background;
    vec3 size;
};
constexpr GroupSprites SKILL_SPRITES{"factiontitle_spells", "faction_spells", {213, 212, 1}};
constexpr vec3 UNIT_BACKGROUND_SIZE{228, 228, 1};
constexpr GroupSprites UNIT_SPRITES[] = {{"factiontitle_warrior", "faction_bg", UNIT_BACKGROUND_SIZE},
                                         {"factiontitle_range", "faction_bg", UNIT_BACKGROUND_SIZE},
                                         {"factiontitle_magic", "faction_bg", UNIT_BACKGROUND_SIZE},
                                         {"factiontitle_stealth", "faction_bg", UNIT_BACKGROUND_SIZE}};
/// In the order of `UnitCategoryUpgrade`.
constexpr const char* LINE_NAMES[] = {"Warrior", "Ranged", "Magic", "Stealth", "Regen", "Starfall", "Trap"};

/// Makes all buttons show the upgrades of the saved game that is being played.
void ReloadBoughtUpgrades() {
    if (const SaveSlot* slot = SaveDataController::ActiveSaveSlot())
        UpgradeFacilityManager::Init(slot->upgradeFacilityInfo, /*lockUnmetClasses=*/true);
}

bool OwnsUnitClass(PlayerClassType classType) {
    if (ZemHelper::IsGameUnlockAll()) return true;
    if (const auto* recruit = SaveDataController::GetUnlockedUnitRecruit(classType)) return recruit->owned;
    return Helper::Contains(SaveDataController::unlockedUnits(), classType);
}
}  // namespace

// ---- opening and reset

void UpgradeFacilityPanel::OnEnabled() {
    ReloadBoughtUpgrades();
    SelectFirst();  // otherwise the last selection would stay when the screen opens again
}

// Called when the screen opens for the first time. Selects again, because the panels that show the selection have only
// now begun to listen.
void UpgradeFacilityPanel::OnStarted() { SelectFirst(); }

void UpgradeFacilityPanel::SelectFirst() {
    if (SaveDataController::ActiveSaveSlot()) initSelectButton->SelectButton();
}

void ResetButton::OnClick() {
    MainController::PlayAudio_SoundEffect_UI("SFX_Upgrade_Reset");
    UpgradeFacilityManager::Instance()->ResetUpgradeFacility();
    SaveDataController::SaveGameData(/*includeUpgrade=*/true);
    ReloadBoughtUpgrades();
    initButton->SelectButton();
}

// ---- selection

/// Finds the buttons of all upgrades on the screen.
void SelectionPanel::LinkVariables() {
    const auto unitUpgrades = Scene::All<LinkedUIButton>(Inactive::Include);
    const auto skills = Scene::All<UpgradeFacilityLevelButton>(Inactive::Include);
    buttons.assign(unitUpgrades.begin(), unitUpgrades.end());
    levelButtons.assign(skills.begin(), skills.end());
}

/// Listens to all buttons for unit upgrades (`buttons`) and for skills (`levelButtons`). The panel shows the
/// upgrade that was selected or changed last.
void SelectionPanel::OnStarted() {
    LinkVariables();  // finds the buttons
    for (LinkedUIButton* button : buttons) {
        button->OnSelected.Add(this, &SelectionPanel::ShowButton);
        button->OnStateChange.Add(this, &SelectionPanel::ShowButton);
    }
    for (UpgradeFacilityLevelButton* button : levelButtons) {
        button->OnSelected.Add(this, &SelectionPanel::ShowSkill);
        button->OnUpgrade.Add(this, &SelectionPanel::ShowSkill);
    }
    object->Active(false);  // until an upgrade is selected
}

void SelectionPanel::ShowMessage(const char* message) { description->text = Localized(message); }

void SelectionPanel::HideDetails() {
    object->Active(false);
    ShowPrice(/*shouldShow=*/false);
}

void SelectionPanel::ShowPrice(bool shouldShow) {
    costLabel->Enabled(shouldShow);
    flagLine->Enabled(shouldShow);
}

/// Shows the name, the description and the price of a unit upgrade.
void SelectionPanel::ShowButton(LinkedUIButton* button) {
    if (!button->Data()) return;
    ApplyUpgradeButton(*button->Data());  // shows the texts and the price
    frame->Enabled(true);
    const bool isBought = button->GetState() == LinkedUIButton::State::Activated;
    Helper::ChangeSprite(frame, isBought ? "layer50_iconframe_on" : "layer50_iconframe_off");
    Helper::ChangeSprite(icon, std::string(button->Data()->iconSpriteName) + LinkedUIButton::IconSuffix(isBought));
    Helper::reposLocalY(icon->object, UNIT_ICON_Y);
    ShowPrice(!isBought);
}

/// Shows the name, the description and the price of the next level of a skill.
void SelectionPanel::ShowSkill(UpgradeFacilityLevelButton* button) {
    const UpgradeFacilityData& data = button->GetUpgradeFacilityData();
    ApplyUpgradeButton(data);  // shows the texts and the price
    frame->Enabled(false);     // only unit upgrades have a frame
    Helper::ChangeSprite(icon, data.iconSpriteName);
    Helper::reposLocalY(icon->object, SKILL_ICON_Y);
    const bool hasNextLevel = button->CurrentState() != UpgradeFacilityLevelButton::State::DONE_UPGRADE;
    ShowPrice(hasNextLevel);
}

/// Shows the name, the description and the price of an upgrade.
void SelectionPanel::ApplyUpgradeButton(const UpgradeFacilityData& data) {
    object->Active(true);
    title->text = Localized(data.title, uppercasedTitle ? Helper::Style::Upper : Helper::Style::None);
    description->text = Localized(data.description);
    facTitleLabel->text.clear();  // the layout has a second title, but upgrades have only one
    const std::string cost = std::to_string(data.cost);
    costLabel->text = "-" + cost;
    Helper::ChangeSprite(flagLine, "info_" + cost + "star");  // a picture with as many stars as the upgrade costs
}

void ClassSelection::OnStarted() {
    for (LinkedUIButton* button : Scene::All<LinkedUIButton>(Inactive::Include))
        button->OnButtonClicked.Add(this, &ClassSelection::OnButtonClicked);
    for (UpgradeFacilityLevelButton* button : Scene::All<UpgradeFacilityLevelButton>(Inactive::Include))
        button->OnSelected.Add(this, &ClassSelection::OnLevelButtonSelected);
}

void ClassSelection::OnButtonClicked(LinkedUIButton* button) { UpgradeType(button->upgradeType); }
void ClassSelection::OnLevelButtonSelected(UpgradeFacilityLevelButton* button) { UpgradeType(button->upgradeType); }

/// Shows who the selected upgrade is for: one of the four groups of units, or the Summoner if it improves a skill.
void ClassSelection::UpgradeType(UnitCategoryUpgrade upgradeType) {
    if (upgradeType == _upgradeType) return;
    _upgradeType = upgradeType;
    const std::size_t typeIndex = static_cast<std::size_t>(upgradeType);  // 0 to 3 are the groups, then come the skills
    // Show the selected group, and hide the others. For a skill, hide all groups.
    for (std::size_t groupIndex = 0; Object * groupObject : {warrior.Get(), ranged.Get(), magic.Get(), stealth.Get()})
        Helper::SetActive(groupObject, groupIndex++ == typeIndex);
    const bool isForUnits = typeIndex < std::size(UNIT_SPRITES);
    const GroupSprites& sprites = isForUnits ? UNIT_SPRITES[typeIndex] : SKILL_SPRITES;
    Helper::ChangeSprite(cirtleTitleSprite, sprites.title);  // the ribbon behind the name
    lineName->text = Localized(LINE_NAMES[typeIndex]);
    backgroundSprite->spriteName = sprites.background;
    backgroundSprite->object->LocalScale(sprites.size);
}

void ClassSelection::ShowSummoner() {
    UpgradeType(UnitCategoryUpgrade::SKILLA);
    lineName->text = Localized("Skills");
}

// ---- locked skills and missing units

/// Shows a lock instead of the skills while all of them are locked.
void ActiveSkillPanel::OnEnabled() {
    const bool isLocked = std::ranges::all_of(buttons, [](const auto& button) {
        return button->CurrentState() == UpgradeFacilityLevelButton::State::LOCKED;
    });
    CurrentState(isLocked ? State::Lock : State::Unlock);
}

/// Shows the skills, or a lock instead of them.
void ActiveSkillPanel::CurrentState(State state) {
    _currentState = state;
    if (state == State::None) return;  // the state before the panel first opens
    const bool isLocked = state == State::Lock;
    lockedSprite->Enabled(isLocked);
    lockedSpriteText->Enabled(isLocked);
    for (UpgradeFacilityLevelButton* button : buttons) Helper::SetActive(button->object, !isLocked);
}

void AutoTintCharacters::OnEnabled() {
    if (!SaveDataController::Instance()) return;
    for (const TintCharacterInfo& info : tintCharacterInfos)
        info.characterSprite->color = OwnsUnitClass(info.classType) ? Color{1, 1, 1, 1} : TINTED_COLOR;
}

// ---- pages

void UpgradePages::OnCreated() {
    unitsBtn->onButtonClick.Add(this, &UpgradePages::OnUnitsTabClick);
    skillsBtn->onButtonClick.Add(this, &UpgradePages::OnSkillsTabClick);
    firstUnitUpgrade->OnButtonClicked.Add(this, &UpgradePages::OnFirstUnitUpgradeClicked);
}

void UpgradePages::OnEnabled() { SlideToPage(/*isSkillsPage=*/false, /*seconds=*/0); }

void UpgradePages::OnUnitsTabClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    if (!unitsBtn->highlight->Enabled()) firstUnitUpgrade->SelectButton();
}

/// Opens the page of the skills and selects the first skill. While the skills are locked, none can be selected.
void UpgradePages::OnSkillsTabClick() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    const bool isPageOpen = skillsBtn->highlight->Enabled();
    if (isPageOpen) return;
    SlideToPage(/*isSkillsPage=*/true, PAGE_SLIDE_SECONDS);
    const bool isLocked = firstSkill->CurrentState() == UpgradeFacilityLevelButton::State::LOCKED;
    if (!isLocked) return firstSkill->IsSelected(true);
    // The skills are locked, so there are no details and no price to show.
    whoIsMeant->ShowSummoner();  // `whoIsMeant` shows who the selected upgrade is for
    selection->HideDetails();
    buyBtn->ClearUpgrade();  // hides the price on the button
}

void UpgradePages::OnFirstUnitUpgradeClicked(LinkedUIButton*) {
    if (!unitsBtn->highlight->Enabled()) SlideToPage(/*isSkillsPage=*/false, PAGE_SLIDE_SECONDS);
}

/// Slides one of the two pages into view, the unit upgrades or the skills, and marks its tab.
void UpgradePages::SlideToPage(bool isSkillsPage, float seconds) {
    // Mark the tab with a highlight. The highlight covers the word on the tab, so show the word again in front of the
    // highlight (`unitsWord` or `skillsWord`).
    unitsBtn->highlight->Enabled(!isSkillsPage);
    unitsWord->Enabled(!isSkillsPage);
    skillsBtn->highlight->Enabled(isSkillsPage);
    skillsWord->Enabled(isSkillsPage);

    Tween::CancelAll(pages);  // ends an earlier slide
    // Both pages lie side by side on the object `pages`. If this object is at the position 0, the player sees the unit
    // upgrades. If it is at the position `way`, he sees the skills.
    const vec3 pagesPosition = isSkillsPage ? way : vec3(0);
    if (seconds > 0)
        Tween::MoveLocal(pages, pagesPosition, seconds, {.ease = TweenType::easeOutQuint, .isRealTime = true});
    else
        pages->LocalPosition(pagesPosition);
}
