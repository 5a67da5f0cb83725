// Runs after the deck has been chosen: creates its units and their projectiles behind a half-dark screen, one object in
// each frame.
#include <algorithm>

#include "battle_ui/BattleOpening.h"
#include "battle_ui/UiSpellBookController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "core/UiAtlasManager.h"
#include "core/UiMenuController.h"
#include "engine/draw/Collection.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Templates.h"
#include "records/PlayerClassType.h"
#include "spells/BattlePictures.h"
#include "spells/RangeSpellBook.h"
#include "spells/SpellBooksLibrary.h"
#include "units/PlayerController.h"

namespace {
using Asset = SceneInfoData::GameAsset;

constexpr float LOADING_SCREEN_ALPHA = 0.5f;
constexpr float LOADING_PAUSE_SECONDS = 0.5f, BATTLE_START_DELAY_SECONDS = 0.8f;
/// How many units can stand around the summoner: her level and two more, but at least three and at most six.
constexpr int UNITS_BEYOND_SUMMONER_LEVEL = 2, MIN_UNITS_PER_CLASS = 3, MAX_UNITS_PER_CLASS = 6;
constexpr int PROJECTILES_PER_SHOOTER = 2;
constexpr int FIRST_LEVEL_WITH_NEW_SPELLS = 2;  // a unit begins at level 1

/// Blocks all touches until it is destroyed.
class TouchBlocker {
public:
    TouchBlocker() { UiMenuController::EnableBlackScreenLoadCol(true); }
    TouchBlocker(const TouchBlocker&) = delete;
    TouchBlocker& operator=(const TouchBlocker&) = delete;
    ~TouchBlocker() { UiMenuController::EnableBlackScreenLoadCol(false); }
};

/// Creates a unit or projectile outside the visible stage, where it waits in its pool until the battle needs it.
void CreateCopy(const Asset& asset) {
    const Object* assetTemplate = Templates::Load(asset.TemplatePath());
    if (!assetTemplate) return;
    Object* parent = GameController::StageGo()->Child(asset.name);
    if (!parent) parent = Object::Create(asset.name, GameController::StageGo());
    assetTemplate->Copy(Instant::AssetHidePos, parent)->name = asset.name;
}

/// Returns the projectiles, such as arrows, that must be created for one unit of this class. The unit shoots them when
/// it attacks, or when it uses a skill.
std::vector<Asset> ProjectilesOf(PlayerClassType classType) {
    std::vector<Asset> projectiles;

    // The projectiles for attacks.
    const Object* unitTemplate = Templates::Load("Prefabs/Player/" + ToText(classType));
    const auto* unit = unitTemplate ? unitTemplate->Get<PlayerController>() : nullptr;
    const bool shootsInAttacks = unit && unit->attackType == AttackType::Range && unit->projectileInfo.hasProjectile;
    if (shootsInAttacks)
        projectiles.assign(PROJECTILES_PER_SHOOTER, Asset("Weapon/", ToText(unit->projectileInfo.bulletType)));

    // The projectiles for the skills that the unit can learn, one of each type. A skill that shoots is cast by an
    // object of the class RangeSpellBook, which knows the type of the projectile.
    const SpellBooksLibrary* skillLibrary = SpellBooksLibrary::Instance();
    if (!skillLibrary) return projectiles;
    std::vector<BulletType> skillProjectiles;
    const int maxLevel = SceneInfoController::GetMaxUpgradeLevel(classType);
    for (int level = FIRST_LEVEL_WITH_NEW_SPELLS; level <= maxLevel; ++level)
        for (const SpellBookInfo* newSkill : skillLibrary->GetSpellBooks(classType, level)) {
            BaseSpellBook* casterOfSkill = skillLibrary->GetSpellBook(newSkill->unitSkill);
            if (const auto* shooter = dynamic_cast<RangeSpellBook*>(casterOfSkill))
                Helper::AddOnce(skillProjectiles, shooter->bulletType);
        }
    for (const BulletType type : skillProjectiles) projectiles.emplace_back("Weapon/", ToText(type));
    return projectiles;
}
}  // namespace

/// Closes the deck selection, creates the units of the deck behind a dark screen, and then continues to the battle.
Sequence UiUnitSelectionController::CloseAndInitGame() {
    Hold continueFlag(this, &UiUnitSelectionController::isContinue);  // true until this sequence ends
    ActualClose();
    autoClosePanel = false;   // this sequence closes the panel itself when the units have been created
    CurState(State::Unseen);  // slides the board off the screen
    if (auto* textures = TextureResourceManager::Instance())
        textures->UnloadTexture(UiAtlasManager::UNIT_SELECT_PATH, /*withoutDelay=*/true);
    UnitSelectAmtTotal(0);  // hides the slots of the deck
    // All waits take real time, because the player could not continue a paused battle from behind the dark screen.
    const float bookClosingSeconds = UiSpellBookController::CloseSpellBook();
    co_await RealSeconds(bookClosingSeconds);

    const TouchBlocker touchBlocker;
    UiMenuController::BlackScreenLoadFade(0, LOADING_SCREEN_ALPHA);
    co_await RealSeconds(UiMenuController::BlackScreenLoadTweenTime);
    co_await DestroyAndUnloadObjects(LOADING_PAUSE_SECONDS);

    // Creates the units and their projectiles.
    const std::vector<Asset> missingAssets = CollectMissingAssets();
    std::vector<std::string> templates, spriteCollections;
    for (const Asset& asset : missingAssets) Helper::AddOnce(templates, asset.TemplatePath());
    for (const std::string& path : templates)
        if (const Object* assetTemplate = Templates::Load(path))
            for (const std::string& name : SpriteCollectionsUsedBy(*assetTemplate))
                Helper::AddOnce(spriteCollections, name);
    co_await Collection::Preload(spriteCollections);
    for (const Asset& asset : missingAssets) {
        CreateCopy(asset);
        co_await Screen::NextFrameWithoutDelay();
    }
    const float zoomedOutSize = GameController::maxZoomPerc() * Instant::CamOrthoSizeOri;
    MainController::UpdateCamOrthoSize(zoomedOutSize);
    co_await RealSeconds(LOADING_PAUSE_SECONDS);

    UiMenuController::BlackScreenLoadFade(LOADING_SCREEN_ALPHA, 0);
    co_await RealSeconds(BATTLE_START_DELAY_SECONDS);
    DisableAllSelectionCards();
    UiMenuController::OpenPanel(MenuPanel::Type::UnitSelect, /*shouldOpen=*/false);
    BattleOpening::InitializeGame();
}

/// Returns the units that must be created before the battle begins, and their projectiles.
std::vector<Asset> UiUnitSelectionController::CollectMissingAssets() const {
    // Beside the summoner is room for three units at level 1, and for up to six at level 4. All these units may be of
    // the same class.
    const int maxSummonerLevel = SceneInfoController::GetMaxUpgradeLevel(PlayerClassType::Summoner);
    const int unitsPerClass =
        std::clamp(maxSummonerLevel + UNITS_BEYOND_SUMMONER_LEVEL, MIN_UNITS_PER_CLASS, MAX_UNITS_PER_CLASS);

    // The deck, and the classes whose cards the player can win during the battle.
    ClassTypes classes = AllowedFollowers();
    classes.insert(classes.end(), manuallyUnlockFollowers.begin(), manuallyUnlockFollowers.end());

    std::vector<Asset> missingAssets;
    for (const PlayerClassType classType : classes) {
        const int placedByStageCount = SceneInfoController::PreSummonCount(classType);  // these units exist already
        const int neededCount = unitsPerClass - placedByStageCount;
        const int unusedCount = static_cast<int>(PlayerController::GetDisabledFollowers(classType).size());
        const bool hasEnoughUnits = unusedCount >= neededCount;
        if (hasEnoughUnits) continue;

        // Usually there are no unused units yet, so all needed units are created.
        const Asset unit("Player/", ToText(classType));
        const std::vector<Asset> projectilesOfUnit = ProjectilesOf(classType);
        for (int i = 0; i < neededCount; ++i) {
            SceneInfoController::AddGameAssets(unit);  // adds the unit to the list of what the stage has loaded
            missingAssets.push_back(unit);
            missingAssets.insert(missingAssets.end(), projectilesOfUnit.begin(), projectilesOfUnit.end());
        }
    }
    return missingAssets;
}

/// Frees memory after the deck selection. First removes the animated preview of a unit, and after `delaySeconds` the
/// pictures of the menus.
Sequence UiUnitSelectionController::DestroyAndUnloadObjects(float delaySeconds) {
    for (const Ref<Object>& preview : {unitSpriteTransform, cachedUnitSprite})
        if (preview) preview->Destroy();
    for (const auto& collection : Collection::All())  // the pictures of the preview
        if (collection->Name().starts_with("Unit Select Collection")) collection->UnloadTextures();

    if (delaySeconds > 0) co_await RealSeconds(delaySeconds);

    // Each menu loads its pictures when it opens. So pictures that still count as in use can be removed, too.
    if (auto* textures = TextureResourceManager::Instance())
        co_await textures->ReleaseMemory(/*includeAtlasesInUse=*/true, /*keepBattleTips=*/true,
                                         /*unloadUnusedCollections=*/true);
}

/// Called when the battle is destroyed. Frees the preview if the player has left during the deck selection.
void UiUnitSelectionController::OnDestroyEventHandler(GameController*) {
    // Runs on the atlas manager, because the panel may be closed and then runs no sequences.
    if (auto* atlasManager = UiAtlasManager::Instance()) atlasManager->Start(DestroyAndUnloadObjects(0));
}
