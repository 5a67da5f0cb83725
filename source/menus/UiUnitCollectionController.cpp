#include "menus/UiUnitCollectionController.h"

#include <algorithm>

#include "battle_ui/UnitCard.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/UiButtonCustomController.h"
#include "core/ZemHelper.h"
#include "engine/interface/Interface.h"
#include "persistence/SaveDataController.h"
#include "persistence/UnlockQueries.h"
#include "spells/SpellBooksLibrary.h"

DESCRIBED_BEHAVIOUR(UiUnitCollectionController);

namespace {
constexpr float inactivePosX = 883, activePosX = 898;
constexpr Color LOCKED_LEVEL_COLOR{0.5f, 0.5f, 0.5f, 1};
}  // namespace

UiUnitCollectionController::UiUnitCollectionController() : CharacterBook(MenuPanel::Type::Collection_Unit) {}
UiUnitCollectionController::~UiUnitCollectionController() = default;

/// Connects the tabs, one for each level of a unit.
void UiUnitCollectionController::OnCreated() {
    CharacterBook::OnCreated();
    unitCollection = this;
    innerTabLevelBtns = {innerTabLevel1, innerTabLevel2, innerTabLevel3, innerTabLevel4, innerTabLevel5};
    for (const auto& tab : innerTabLevelBtns)
        tab->onButtonClick2.Add(this, &UiUnitCollectionController::OnClick_InnerTabLevel);  // passes the tapped tab
}

// ---- revealed units

/// Fills the book (`unitCollection`) with copies of the units in the game data, except hidden ones. All of them are
/// locked at first. `CheckCompletedLevel` then unlocks those of each won level.
void UiUnitCollectionController::Init() {
    const GameData* data = MainController::GameData();
    if (!unitCollection || !data) return;
    auto& bookUnits = unitCollection->collections;
    unitCollection->unlockedUnitClass.clear();
    bookUnits.clear();
    std::ranges::copy_if(data->collection.units, std::back_inserter(bookUnits),
                         [](const UnitCollection& unit) { return !unit.hidden; });
    unitCollection->CreateBoxes();
}

/// Unlocks the entries that belong to this won stage, and reports how many classes of units the player can use.
void UiUnitCollectionController::CheckCompletedLevel(const std::string& levelName) {
    if (!unitCollection) return;
    unitCollection->RevealUnitsOf(levelName);
    const SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    onUnlockedUnit(static_cast<int>(std::ranges::count_if(
        unitCollection->unlockedUnitClass, [&](PlayerClassType unit) { return slot && slot->UnitIsAvailable(unit); })));
}

/// Unlocks the entries of the book that belong to the won stage `levelName`: units, and higher levels of units.
void UiUnitCollectionController::RevealUnitsOf(const std::string& levelName) {
    for (UnitCollection& unit : collections)
        for (BasicStats& stats : unit.upgradeStats) {  // the stats of the unit at each of its levels
            // An empty name would match the entries that no stage unlocks.
            if (levelName.empty() || stats.unlockAtLevel != levelName) continue;
            stats.unlocked = true;
            Helper::AddOnce(unlockedUnitClass, unit.classType);                    // for the book
            Helper::AddOnce(SaveDataController::unlockedUnits(), unit.classType);  // for the saved game
        }
}

// ---- opening

bool UiUnitCollectionController::CanOpen() {
    return unitCollection && (ZemHelper::IsGameUnlockAll() || !unitCollection->unlockedUnitClass.empty());
}

void UiUnitCollectionController::Open() {
    if (unitCollection) unitCollection->OpenAtFirstBox();
}

void UiUnitCollectionController::OnDisabled() {
    CharacterBook::OnDisabled();
    cardTexture->texture.reset();
}

std::vector<std::string> UiUnitCollectionController::ClassNames() const {
    std::vector<std::string> names;
    for (const UnitCollection& unit : collections) names.push_back(ToText(unit.classType));
    return names;
}
bool UiUnitCollectionController::IsUnlocked(int index) const {
    return ZemHelper::IsGameUnlockAll() || ZemHelper::IsUnitUnlocked(collections[index], /*isEntryAvailable=*/true);
}
std::string UiUnitCollectionController::BoxSpriteName(int index) const {
    return IsUnlocked(index) ? "ca_" + ToText(collections[index].classType) : "locked";
}

// ---- selected unit

void UiUnitCollectionController::ShowCharacter(int index) {
    int level = 0;
    for (const auto& tab : innerTabLevelBtns)
        tab->display->color = IsLevelUnlocked(index, ++level) ? Color{} : LOCKED_LEVEL_COLOR;
    ShowLevel(1);
}

/// Whether the player can look at this level of a unit in the book of units. The first level is 1.
bool UiUnitCollectionController::IsLevelUnlocked(int unitIndex, int level) const {
    // `upgradeStats` has one entry more than the unit has levels. For example, the six entries of a unit with five
    // levels belong to the levels 1, 2, 3, 4, 5 and 5. The last entry tells whether the highest level is unlocked.
    const auto& entries = collections[unitIndex].upgradeStats;
    const int highestLevel = static_cast<int>(entries.size()) - 1;
    if (level > highestLevel) return false;
    if (ZemHelper::IsGameUnlockAll()) return true;
    const BasicStats& entry = level == highestLevel ? entries.back() : entries[level - 1];

    // Some units must also be hired in the tavern. The others have no `recruit`.
    const auto* recruit = SaveDataController::GetUnlockedUnitRecruit(collections[unitIndex].classType);
    const bool mustStillBeHired = recruit && !recruit->owned;
    return entry.unlocked && !mustStillBeHired;
}

void UiUnitCollectionController::OnClick_InnerTabLevel(Object* tab) {
    const int level = Helper::IndexOf(Helper::ToTransforms(innerTabLevelBtns), tab) + 1;
    if (!IsLevelUnlocked(SelectedIndex(), level)) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    ShowLevel(level);
}

/// Shows the card, the values and the text for a level of the selected unit. The first level is 1.
void UiUnitCollectionController::ShowLevel(int level) {
    const UnitCollection& unit = collections[SelectedIndex()];
    cardTexture->texture.reset();  // frees the memory before the next image is loaded
    cardTexture->texture = UnitCard::LoadTexture(unit.classType, level - 1);  // cards are numbered from 0
    const auto& selectedTab = innerTabLevelBtns[level - 1];
    // The selected tab sticks out of the page.
    for (const auto& tab : innerTabLevelBtns)
        Helper::reposLocalX(tab->object, tab == selectedTab ? activePosX : inactivePosX);

    // The first level shows the unit itself, each further one the skill that the unit learns there.
    if (level == 1) {
        nameLabel->text = Localized(unit.name);
        descLabel->text = Localized(unit.description);
    } else if (const auto* library = SpellBooksLibrary::Instance()) {
        const auto newSpells = library->GetSpellBooks(unit.classType, level);
        if (!newSpells.empty()) {
            nameLabel->text = Localized(newSpells.front()->spellName);
            descLabel->text = Localized(newSpells.front()->spellDescription);
        }
    }
    ShowStats(unit.upgradeStats[level - 1], *unit.detail, unit.attackType, unit.combatType);
}
