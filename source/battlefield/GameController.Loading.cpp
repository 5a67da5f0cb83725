// Loads what a stage needs while the loading screen is shown, one group of equal assets per frame.
#include <algorithm>

#include "battlefield/AnimEventController.h"
#include "battlefield/DragLineController.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/EnemiesAhead.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/WaveLineController.h"
#include "core/CachedSpriteTextureManager.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "engine/data/TypeOf.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Collection.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Templates.h"
#include "persistence/SaveDataController.h"
#include "records/PlayerClassType.h"
#include "spells/BattlePictures.h"
#include "things/HitDisplayController.h"
#include "things/ItemController.h"
#include "things/ParticleController.h"
#include "units/HealController.h"

namespace {

constexpr int COPIES_PER_EFFECT = 4, COPIES_PER_ITEM = 10;
constexpr int MAX_DECK_CARDS = 5;
/// The summoner has as many slots as this number and her level together. She begins at level 1.
constexpr int SLOTS_AT_LEVEL_0 = 2;

using Asset = SceneInfoData::GameAsset;
using AssetGroup = std::vector<Asset>;

/// Puts assets that follow each other and have the same template into one group. AsyncLoadResource creates the objects
/// of a group together.
std::vector<AssetGroup> GroupByTemplate(const std::vector<Asset>& assets) {
    std::vector<AssetGroup> groups;
    for (const Asset& asset : assets) {
        if (groups.empty() || groups.back().back().TemplatePath() != asset.TemplatePath()) groups.emplace_back();
        groups.back().push_back(asset);
    }
    return groups;
}

/// Returns the cached textures that are not needed.
std::vector<std::string> UnneededTextures(const std::set<std::string>& cached, const std::vector<std::string>& needed) {
    std::vector<std::string> unneeded;
    std::ranges::copy_if(cached, std::back_inserter(unneeded),
                         [&](const std::string& name) { return !Helper::Contains(needed, name); });
    return unneeded;
}

}  // namespace

void GameController::AddAsset(const std::string& folder, const std::string& name, int copyCount) {
    Asset asset(folder, name);
    asset.position = Instant::AssetHidePos;
    for (int i = 0; i < copyCount; ++i) SceneInfoController::AddGameAssets(asset);
}

void GameController::AddAsset(int copyCount, const std::string& folder, const Type& enumeration) {
    for (const auto& kind : static_cast<const EnumType&>(enumeration).names) AddAsset(folder, kind.name, copyCount);
}

/// Registers all objects that the stage needs. AsyncLoadResource then creates them.
void GameController::RegisterAssets() {
    // The props that play the scripted events of this stage.
    AnimEventController::Init(SceneInfoController::CurrentSceneName());
    AnimEventController::AddAssets();

    // Lines, effects, items and marks. Each kind of effect and each kind of item gets several copies.
    DragLineController::AddAsset();
    WaveLineController::AddAsset();
    HealController::AddAsset();
    AddAsset(COPIES_PER_EFFECT, "Effect/", TypeOf<ParticleController::Type>());
    HitDisplayController::AddAssets();
    AddAsset(COPIES_PER_ITEM, "Item/", TypeOf<ItemType>());
    AddAsset("System/", "EndPoint");

    // The player's units. If the player can choose them, `minAllowedUnits` stays empty, and the units are created after
    // the choice. Otherwise CheckAllowedUnits fills the list.
    CheckAllowedUnits();

    // Each summoned unit takes a slot, a place beside the summoner. She gets one more slot with each level. The player
    // can fill all slots with copies of the same unit, so each unit needs as many copies as there are slots.
    const int maxSummonerLevel = SceneInfoController::GetMaxUpgradeLevel(PlayerClassType::Summoner);
    const int maxSlotCount = SLOTS_AT_LEVEL_0 + maxSummonerLevel;
    for (const PlayerClassType unit : minAllowedUnits) {
        const std::string name = ToText(unit);
        const bool isRegisteredByStage = SceneInfoController::ActiveSceneInfo().HasAsset(name);
        if (!isRegisteredByStage) AddAsset("Player/", name, maxSlotCount);
    }
}

/// Checks whether the player has to choose the units for this battle. If all units that the stage allows fit into the
/// player's deck, there is nothing to choose. Then stores these units in `minAllowedUnits`.
void GameController::CheckAllowedUnits() {
    const auto& allowed = SceneInfoController::AllowedUnits();
    // False for units that the player must still hire for coins.
    const auto canTakeUnit = [](const auto& unit) { return SaveDataController::UnitIsSummonable(unit.classType); };

    const int stageDeckSize = SceneInfoController::SummonCardsAmt();  // 0 if the stage does not set one
    const int deckSize = stageDeckSize > 0 ? stageDeckSize : MAX_DECK_CARDS;
    const bool playerMustChoose = std::ranges::count_if(allowed, canTakeUnit) > deckSize;
    if (playerMustChoose) return;

    for (const auto& unit : allowed) {
        if (!canTakeUnit(unit)) continue;
        const bool isUnlocked = SceneInfoController::ClassUnlocked(unit.classType);
        if (isUnlocked) Helper::AddOnce(minAllowedUnits, unit.classType);
    }
}

const std::vector<PlayerClassType>& GameController::FixedDeck() {
    static const std::vector<PlayerClassType> none;
    return gameController ? gameController->minAllowedUnits : none;
}

/// Releases the previous stage's textures, except for those that this stage also needs.
void GameController::ReleaseOldTextures() {
    const bool isSameStage = std::exchange(isRestarting, false);
    if (isSameStage) return;
    auto* cache = CachedSpriteTextureManager::Instance();
    if (!cache) return;
    // The names are known if this stage has been played before.
    const auto needed =
        CachedSpriteTextureManager::GetTextureNamesForThisLevel(SceneInfoController::CurrentSceneName());
    if (needed)
        cache->ReleaseMemory(UnneededTextures(cache->CachedTextures(), *needed));
    else
        cache->ReleaseMemory();  // releases all
}

/// Loads the textures of the stage, and then creates the registered objects.
Sequence GameController::AsyncLoadResource() {
    if (auto* textures = TextureResourceManager::Instance())
        textures->Start(textures->ReleaseMemory(/*includeAtlasesInUse=*/true, /*keepBattleTips=*/false,
                                                /*unloadUnusedCollections=*/true));
    ReleaseOldTextures();
    std::vector<AssetGroup> groups = GroupByTemplate(SceneInfoController::GetGameAssets());

    // Finds out which textures each template uses, and loads them.
    std::vector<std::string> neededNow{"Summoner"}, neededLater;  // the first one always keeps high-resolution textures
    EnemiesAhead::Clear();
    for (const AssetGroup& group : groups) {
        if (const Object* assetTemplate = Templates::Load(group.front().TemplatePath())) {
            const std::vector<std::string> collectionNames = SpriteCollectionsUsedBy(*assetTemplate);
            const bool canWait = EndlessModeHandler::CanLoadLater(*assetTemplate) ||
                                 EnemiesAhead::TryDeferLoading(*assetTemplate, collectionNames);
            Collection::StartLoading(collectionNames);  // reads the descriptions; the textures follow below
            for (const std::string& name : collectionNames) Helper::AddOnce(canWait ? neededLater : neededNow, name);
        }
        co_await Screen::NextFrameWithoutDelay();
    }
    co_await Collection::Preload(neededNow, neededLater);

    // Copies the templates.
    for (std::size_t i = 0; i < groups.size(); ++i) {
        const Object* assetTemplate = Templates::Load(groups[i].front().TemplatePath());
        Object* parent = Object::Create(groups[i].front().name, stageGo);
        if (assetTemplate) {
            for (const Asset& asset : groups[i]) {
                Object* copy = assetTemplate->Copy(asset.position);
                copy->EulerAngles(vec3(0));
                copy->LocalScale(vec3(1));
                copy->Parent(parent);
            }
        }
        MainController::SetLoadingProgress(static_cast<float>(i + 1) / groups.size());
        co_await Screen::NextFrameWithoutDelay();
    }
    gameLoaded = true;
    if (auto* cache = CachedSpriteTextureManager::Instance())
        cache->SaveLevelRequiredCollection(SceneInfoController::CurrentSceneName());
}
