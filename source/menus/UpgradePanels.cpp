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
constexpr float PAGE_TURNS_FOR = 0.3f;

struct Look {
    const char *title, *background;
    vec3 size;
};
constexpr Look SKILLS{"factiontitle_spells", "faction_spells", {213, 212, 1}};
constexpr vec3 UNITS_SIZE{228, 228, 1};
constexpr Look UNITS[] = {{"factiontitle_warrior", "faction_bg", UNITS_SIZE},
                          {"factiontitle_range", "faction_bg", UNITS_SIZE},
                          {"factiontitle_magic", "faction_bg", UNITS_SIZE},
                          {"factiontitle_stealth", "faction_bg", UNITS_SIZE}};
/// By UnitCategoryUpgrade.
constexpr const char* LINE_NAMES[] = {"Warrior", "Ranged", "Magic", "Stealth", "Regen", "Starfall", "Trap"};

void ShowWhatIsBought() {
    if (const SaveSlot* slot = SaveDataController::ActiveSaveSlot())
        UpgradeFacilityManager::Init(slot->upgradeFacilityInfo, true);
}

bool HasClass(PlayerClassType classType) {
    if (ZemHelper::IsGameUnlockAll()) return true;
    if (const auto* recruit = SaveDataController::GetUnlockedUnitRecruit(classType)) return recruit->owned;
    return Helper::Contains(SaveDataController::unlockedUnits(), classType);
}
}  // namespace

// ---- opening and reset

void UpgradeFacilityPanel::OnEnabled() {
    ShowWhatIsBought();
    // Otherwise the last selection would be visible for a moment.
    SelectFirst();
}

// Selects again, because the panels that show the selection have only now begun to listen.
void UpgradeFacilityPanel::OnStarted() { SelectFirst(); }

void UpgradeFacilityPanel::SelectFirst() {
    if (SaveDataController::ActiveSaveSlot()) initSelectButton->SelectButton();
}

void ResetButton::OnClick() {
    MainController::PlayAudio_SoundEffect_UI("SFX_Upgrade_Reset");
    UpgradeFacilityManager::Instance()->ResetUpgradeFacility();
    SaveDataController::SaveGameData(true);
    ShowWhatIsBought();
    initButton->SelectButton();
}

// ---- selection

void SelectionPanel::LinkVariables() {
    const auto nodes = Scene::All<LinkedUIButton>(Inactive::Include);
    const auto skills = Scene::All<UpgradeFacilityLevelButton>(Inactive::Include);
    buttons.assign(nodes.begin(), nodes.end());
    levelButtons.assign(skills.begin(), skills.end());
}

void SelectionPanel::OnStarted() {
    LinkVariables();
    for (LinkedUIButton* button : buttons) {
        button->OnSelected.Add(this, &SelectionPanel::ShowButton);
        button->OnStateChange.Add(this, &SelectionPanel::ShowButton);
    }
    for (UpgradeFacilityLevelButton* button : levelButtons) {
        button->OnSelected.Add(this, &SelectionPanel::ShowLevelButton);
        button->OnUpgrade.Add(this, &SelectionPanel::ShowLevelButton);
    }
    object->Active(false);
}

void SelectionPanel::Say(const char* words) { description->text = Localized(words); }

void SelectionPanel::ShowNothing() {
    object->Active(false);
    ShowPrice(false);
}

void SelectionPanel::ShowPrice(bool isShown) {
    costLabel->Enabled(isShown);
    flagLine->Enabled(isShown);
}

void SelectionPanel::ShowButton(LinkedUIButton* button) {
    if (!button->Data()) return;
    ApplyUpgradeButton(*button->Data());
    frame->Enabled(true);
    const bool isBought = button->GetState() == LinkedUIButton::State::Activated;
    Helper::ChangeSprite(frame, isBought ? "layer50_iconframe_on" : "layer50_iconframe_off");
    Helper::ChangeSprite(icon, std::string(button->Data()->iconSpriteName) + LinkedUIButton::IconSuffix(isBought));
    Helper::reposLocalY(icon->object, UNIT_ICON_Y);
    ShowPrice(!isBought);
}

void SelectionPanel::ShowLevelButton(UpgradeFacilityLevelButton* button) {
    const UpgradeFacilityData& data = button->GetUpgradeFacilityData();
    ApplyUpgradeButton(data);
    frame->Enabled(false);
    Helper::ChangeSprite(icon, data.iconSpriteName);
    Helper::reposLocalY(icon->object, SKILL_ICON_Y);
    ShowPrice(button->CurrentState() != UpgradeFacilityLevelButton::State::DONE_UPGRADE);
}

void SelectionPanel::ApplyUpgradeButton(const UpgradeFacilityData& data) {
    object->Active(true);
    title->text = Localized(data.title, uppercasedTitle ? Helper::Style::Upper : Helper::Style::None);
    description->text = Localized(data.description);
    facTitleLabel->text.clear();
    const std::string cost = std::to_string(data.cost);
    costLabel->text = "-" + cost;
    Helper::ChangeSprite(flagLine, "info_" + cost + "star");
}

void ClassSelection::OnStarted() {
    for (LinkedUIButton* button : Scene::All<LinkedUIButton>(Inactive::Include))
        button->OnButtonClicked.Add(this, &ClassSelection::OnButtonClicked);
    for (UpgradeFacilityLevelButton* button : Scene::All<UpgradeFacilityLevelButton>(Inactive::Include))
        button->OnSelected.Add(this, &ClassSelection::OnLevelButtonSelected);
}

void ClassSelection::OnButtonClicked(LinkedUIButton* button) { UpgradeType(button->upgradeType); }
void ClassSelection::OnLevelButtonSelected(UpgradeFacilityLevelButton* button) { UpgradeType(button->upgradeType); }

void ClassSelection::UpgradeType(UnitCategoryUpgrade upgradeType) {
    if (upgradeType == _upgradeType) return;
    _upgradeType = upgradeType;
    const std::size_t line = static_cast<std::size_t>(upgradeType);
    for (std::size_t group = 0; Object * units : {warrior.Get(), ranged.Get(), magic.Get(), stealth.Get()})
        Helper::SetActive(units, group++ == line);
    const Look& look = line < std::size(UNITS) ? UNITS[line] : SKILLS;
    Helper::ChangeSprite(cirtleTitleSprite, look.title);
    lineName->text = Localized(LINE_NAMES[line]);
    backgroundSprite->spriteName = look.background;
    backgroundSprite->object->LocalScale(look.size);
}

void ClassSelection::ShowSkills() {
    UpgradeType(UnitCategoryUpgrade::SKILLA);
    lineName->text = Localized("Skills");
}

// ---- locked skills and missing units

void ActiveSkillPanel::OnEnabled() {
    const bool isLocked = std::ranges::all_of(buttons, [](const auto& button) {
        return button->CurrentState() == UpgradeFacilityLevelButton::State::LOCKED;
    });
    CurrentState(isLocked ? State::Lock : State::Unlock);
}

void ActiveSkillPanel::CurrentState(State state) {
    _currentState = state;
    if (state == State::None) return;
    const bool isLocked = state == State::Lock;
    lockedSprite->Enabled(isLocked);
    lockedSpriteText->Enabled(isLocked);
    for (UpgradeFacilityLevelButton* button : buttons) Helper::SetActive(button->object, !isLocked);
}

void AutoTintCharacters::OnEnabled() {
    if (!SaveDataController::Instance()) return;
    for (const TintCharacterInfo& info : tintCharacterInfos)
        info.characterSprite->color = HasClass(info.classType) ? Color{1, 1, 1, 1} : TINTED_COLOR;
}

// ---- pages

void UpgradePages::OnCreated() {
    unitsBtn->onButtonClick.Add(this, &UpgradePages::ShowUnits);
    skillsBtn->onButtonClick.Add(this, &UpgradePages::ShowSkills);
    firstUnitUpgrade->OnButtonClicked.Add(this, &UpgradePages::OnUnitUpgradeChosen);
}

void UpgradePages::OnEnabled() { Choose(false, 0); }

void UpgradePages::ShowUnits() {
    MainController::GenericTapSFX(0);
    if (!unitsBtn->highlight->Enabled()) firstUnitUpgrade->SelectButton();
}

void UpgradePages::ShowSkills() {
    MainController::GenericTapSFX(0);
    if (skillsBtn->highlight->Enabled()) return;
    Choose(true, PAGE_TURNS_FOR);
    if (firstSkill->CurrentState() != UpgradeFacilityLevelButton::State::LOCKED) return firstSkill->IsSelected(true);
    whoIsMeant->ShowSkills();
    selection->ShowNothing();
    buyBtn->OfferNothing();
}

void UpgradePages::OnUnitUpgradeChosen(LinkedUIButton*) {
    if (!unitsBtn->highlight->Enabled()) Choose(false, PAGE_TURNS_FOR);
}

void UpgradePages::Choose(bool showsSkills, float time) {
    unitsBtn->highlight->Enabled(!showsSkills);
    unitsWord->Enabled(!showsSkills);
    skillsBtn->highlight->Enabled(showsSkills);
    skillsWord->Enabled(showsSkills);
    Tween::CancelAll(pages);
    const vec3 place = showsSkills ? way : vec3(0);
    if (time > 0)
        Tween::MoveLocal(pages, place, time, {.ease = TweenType::easeOutQuint, .useEstimatedTime = true});
    else
        pages->LocalPosition(place);
}
