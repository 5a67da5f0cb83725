// Runs after the deck has been chosen: creates what its units need behind a half-dark screen, one object in each frame.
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
/// Each class gets a few copies more than the summoner has levels, within these limits.
constexpr int SPARE_COPIES = 2, MIN_COPIES = 3, MAX_COPIES = 6;
constexpr int PROJECTILES_PER_SHOOTER = 2;

/// Blocks all touches until it is destroyed, even if the player leaves the battle meanwhile.
class TouchBlocker {
public:
    TouchBlocker() { UiMenuController::EnableBlackScreenLoadCol(true); }
    TouchBlocker(const TouchBlocker&) = delete;
    TouchBlocker& operator=(const TouchBlocker&) = delete;
    ~TouchBlocker() { UiMenuController::EnableBlackScreenLoadCol(false); }
};

void CreateCopy(const Asset& asset) {
    const Object* assetTemplate = Templates::Load(asset.TemplatePath());
    if (!assetTemplate) return;
    Object* parent = GameController::StageGo()->Child(asset.name);
    if (!parent) parent = Object::Create(asset.name, GameController::StageGo());
    assetTemplate->Copy(Instant::AssetHidePos, parent)->name = asset.name;
}

/// Returns the projectiles that each copy of a unit needs for its attacks and spells.
std::vector<Asset> ProjectilesOf(PlayerClassType classType) {
    std::vector<Asset> projectiles;
    const Object* unitTemplate = Templates::Load("Prefabs/Player/" + ToText(classType));
    const auto* unit = unitTemplate ? unitTemplate->Get<PlayerController>() : nullptr;
    if (unit && unit->attackType == AttackType::Range && unit->projectileInfo.hasProjectile)
        projectiles.assign(PROJECTILES_PER_SHOOTER, Asset("Weapon/", ToText(unit->projectileInfo.bulletType)));

    const SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    std::vector<BulletType> spellProjectiles;
    for (int level = 2; library && level <= SceneInfoController::GetMaxUpgradeLevel(classType); ++level)
        for (const SpellBookInfo* spellInfo : library->GetSpellBooks(classType, level))
            if (const auto* rangedSpell = dynamic_cast<RangeSpellBook*>(library->GetSpellBook(spellInfo->unitSkill)))
                Helper::AddOnce(spellProjectiles, rangedSpell->bulletType);
    for (const BulletType type : spellProjectiles) projectiles.emplace_back("Weapon/", ToText(type));
    return projectiles;
}
}  // namespace

/// Closes the deck selection, creates the units of the deck behind a dark screen, and then starts the battle.
Sequence UiUnitSelectionController::CloseAndInitGame() {
    Hold continueFlag(this, &UiUnitSelectionController::isContinue);  // true until this sequence ends
    ActualClose();
    autoClosePanel = false;
    CurState(State::Unseen);
    if (auto* textures = TextureResourceManager::Instance())
        textures->UnloadTexture(UiAtlasManager::UNIT_SELECT_PATH, /*withoutDelay=*/true);
    UnitSelectAmtTotal(0);
    // Real time, because nobody could continue a paused battle from behind the dark screen.
    co_await RealSeconds(UiSpellBookController::CloseSpellBook());

    const TouchBlocker touchBlocker;
    UiMenuController::BlackScreenLoadFade(0, LOADING_SCREEN_ALPHA);
    co_await RealSeconds(UiMenuController::BlackScreenLoadTweenTime);
    co_await DestroyAndUnloadObjects(LOADING_PAUSE_SECONDS);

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
    MainController::UpdateCamOrthoSize(GameController::maxZoomPerc() * Instant::CamOrthoSizeOri);
    co_await RealSeconds(LOADING_PAUSE_SECONDS);

    UiMenuController::BlackScreenLoadFade(LOADING_SCREEN_ALPHA, 0);
    co_await RealSeconds(BATTLE_START_DELAY_SECONDS);
    DisableAllSelectionCards();
    UiMenuController::OpenPanel(MenuPanel::Type::UnitSelect, /*shouldOpen=*/false);
    BattleOpening::InitializeGame();
}

/// Returns the units and projectiles that still have to be created for the deck. Also adds the units to the assets of
/// the stage.
std::vector<Asset> UiUnitSelectionController::CollectMissingAssets() const {
    const int maxSummonerLevel = SceneInfoController::GetMaxUpgradeLevel(PlayerClassType::Summoner);
    const int copies = std::clamp(maxSummonerLevel + SPARE_COPIES, MIN_COPIES, MAX_COPIES);
    ClassTypes classes = AllowedFollowers();
    classes.insert(classes.end(), manuallyUnlockFollowers.begin(), manuallyUnlockFollowers.end());

    std::vector<Asset> missingAssets;
    for (const PlayerClassType classType : classes) {
        const int neededCount = copies - SceneInfoController::PreSummonCount(classType);
        // Units of this class that already wait in the pool can be used.
        if (static_cast<int>(PlayerController::GetDisabledFollowers(classType).size()) >= neededCount) continue;
        const Asset asset("Player/", ToText(classType));
        const std::vector<Asset> projectiles = ProjectilesOf(classType);
        for (int i = 0; i < neededCount; ++i) {
            SceneInfoController::AddGameAssets(asset);
            missingAssets.push_back(asset);
            missingAssets.insert(missingAssets.end(), projectiles.begin(), projectiles.end());
        }
    }
    return missingAssets;
}

/// Destroys the preview and frees its textures, because the deck selection is over.
Sequence UiUnitSelectionController::DestroyAndUnloadObjects(float delaySeconds) {
    for (const Ref<Object>& preview : {unitSpriteTransform, cachedUnitSprite})
        if (preview) preview->Destroy();
    for (const auto& collection : Collection::All())
        if (collection->Name().starts_with("Unit Select Collection")) collection->UnloadTextures();
    if (delaySeconds > 0) co_await RealSeconds(delaySeconds);
    if (auto* textures = TextureResourceManager::Instance())
        co_await textures->ReleaseMemory(/*includeAtlasesInUse=*/true, /*keepBattleTips=*/true,
                                         /*unloadUnusedCollections=*/true);
}

/// Called when the battle is destroyed. Frees the preview if the player has left during the deck selection.
void UiUnitSelectionController::OnDestroyEventHandler(GameController*) {
    // Runs on the atlas manager, because the panel may be closed and then runs no sequences.
    if (auto* atlasManager = UiAtlasManager::Instance()) atlasManager->Start(DestroyAndUnloadObjects(0));
}
