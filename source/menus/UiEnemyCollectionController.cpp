#include "menus/UiEnemyCollectionController.h"

#include <algorithm>

#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "core/UiButtonCustomController.h"
#include "core/ZemHelper.h"
#include "engine/interface/Interface.h"
#include "records/GameData.h"

DESCRIBED_BEHAVIOUR(UiEnemyCollectionController);

namespace {
const std::string displaySpritePath = "Sprites/Collection/Enemy/";

/// Returns the name that the image files use for a class, such as "DireWolf" for Dire_Wolf.
std::string EnemyImageName(EnemyClassType classType) {
    return Helper::SplitAndStitchString(ToText(classType), /*withSpaces=*/false);
}
}  // namespace

UiEnemyCollectionController::UiEnemyCollectionController() : CharacterBook(MenuPanel::Type::Collection_Enemy) {}
UiEnemyCollectionController::~UiEnemyCollectionController() = default;

void UiEnemyCollectionController::OnCreated() {
    CharacterBook::OnCreated();
    enemyCollection = this;
}

// ---- revealed enemies

/// Fills the book of enemies. All of them are locked at first. `CheckCompletedLevel` then unlocks those of each won
/// level.
void UiEnemyCollectionController::Init() {
    const GameData* data = MainController::GameData();
    if (!enemyCollection || !data) return;
    auto& collections = enemyCollection->collections;
    enemyCollection->unlockedClasses.clear();
    collections.clear();
    std::ranges::copy_if(data->collection.enemies, std::back_inserter(collections),
                         [](const EnemyCollection& enemy) { return !enemy.hidden; });
    enemyCollection->CreateBoxes();
    enemyCollection->ResetMarginBottom();  // makes the list as long as its boxes
}

/// Unlocks the enemies that the player has met in this level.
void UiEnemyCollectionController::CheckCompletedLevel(const std::string& levelName) {
    if (!enemyCollection || levelName.empty()) return;
    for (EnemyCollection& enemy : enemyCollection->collections) {
        const bool wasMetHere = enemy.stats.unlockAtLevel == levelName || Helper::Contains(enemy.alsoMetIn, levelName);
        if (!wasMetHere) continue;
        enemy.stats.unlocked = true;
        Helper::AddOnce(enemyCollection->unlockedClasses, enemy.classType);
    }
}

/// Moves the end of the list below its last row.
void UiEnemyCollectionController::ResetMarginBottom() {
    Object* margin = object->Child("Container/Pivot/Scroll Panel/Margin Bottom (Code)");
    if (!margin || boxes.empty()) return;
    const float lastBoxY = boxes.back()->object->LocalPosition().y;
    Helper::reposLocalY(margin, lastBoxY - grid->cellHeight + grid->object->LocalPosition().y);
}

// ---- opening

bool UiEnemyCollectionController::CanOpen() {
    return enemyCollection && (ZemHelper::IsGameUnlockAll() || !enemyCollection->unlockedClasses.empty());
}

void UiEnemyCollectionController::Open() {
    if (enemyCollection) enemyCollection->OpenAtFirstBox();
}

std::vector<std::string> UiEnemyCollectionController::ClassNames() const {
    std::vector<std::string> names;
    for (const EnemyCollection& enemy : collections) names.push_back(ToText(enemy.classType));
    return names;
}
bool UiEnemyCollectionController::IsUnlocked(int index) const {
    return ZemHelper::IsGameUnlockAll() || collections[index].stats.unlocked;
}
std::string UiEnemyCollectionController::BoxSpriteName(int index) const {
    return IsUnlocked(index) ? "ca_" + EnemyImageName(collections[index].classType) : "enemy_locked";
}

// ---- selected enemy

/// Shows the description, the values and the image of an enemy.
void UiEnemyCollectionController::ShowCharacter(int index) {
    const EnemyCollection& enemy = collections[index];
    nameLabel->text = Localized(enemy.name);
    descLabel->text = Localized(enemy.description);
    // Translates each part of the tips. The asterisk marks them as a note.
    tipsLabel->text = enemy.tips.empty() ? "" : "*" + LocalizationManager::GetLocalizedTexts(enemy.tips, ',');
    ShowStats(enemy.stats, *enemy.detail, enemy.attackType, enemy.combatType);

    const std::string imagePath =
        displaySpritePath + "Enemy_" + EnemyImageName(enemy.classType) + (ZemHelper::IsHD() ? "_HD" : "");
    const bool isImageShown = display->texture && display->texture->Name() == imagePath;
    if (isImageShown) return;
    display->texture.reset();  // frees the memory before the next image is loaded
    display->texture = TextureResourceManager::Instance()->LoadTextureFromResources(imagePath);
}
