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

constexpr int EFFECTS = 4, ITEMS = 10;
constexpr int MOST_CARDS = 5;
/// The summoner's slots before any upgrade. Each unit is created once for every slot that she can have.
constexpr int SLOTS_AT_LEVEL_0 = 2;

using Asset = SceneInfoData::GameAsset;
using AssetGroup = std::vector<Asset>;

/// Groups neighbouring assets that use the same template.
std::vector<AssetGroup> InGroups(const std::vector<Asset>& assets) {
    std::vector<AssetGroup> groups;
    for (const Asset& asset : assets) {
        if (groups.empty() || groups.back().back().TemplatePath() != asset.TemplatePath()) groups.emplace_back();
        groups.back().push_back(asset);
    }
    return groups;
}

/// Returns the cached textures that are not needed.
std::vector<std::string> GetTexturesNeededToUnload(const std::set<std::string>& cached,
                                                   const std::vector<std::string>& needed) {
    std::vector<std::string> others;
    std::ranges::copy_if(cached, std::back_inserter(others),
                         [&](const std::string& name) { return !Helper::Contains(needed, name); });
    return others;
}

}  // namespace

void GameController::AddAsset(const std::string& path, const std::string& name, int amount) {
    Asset asset(path, name);
    asset.position = Instant::AssetHidePos;
    for (int i = 0; i < amount; ++i) SceneInfoController::AddGameAssets(asset);
}

void GameController::AddAsset(int amount, const std::string& path, const Type& kinds) {
    for (const auto& kind : static_cast<const EnumType&>(kinds).names) AddAsset(path, kind.name, amount);
}

void GameController::RegisterAssets() {
    AnimEventController::Init(SceneInfoController::CurrentSceneName());
    AnimEventController::AddAssets();
    DragLineController::AddAsset();
    WaveLineController::AddAsset();
    HealController::AddAsset();
    AddAsset(EFFECTS, "Effect/", TypeOf<ParticleController::Type>());
    HitDisplayController::AddAssets();
    AddAsset(ITEMS, "Item/", TypeOf<ItemType>());
    AddAsset("System/", "EndPoint");

    CheckAllowedUnits();
    const int copies = SceneInfoController::GetMaxUpgradeLevel(PlayerClassType::Summoner) + SLOTS_AT_LEVEL_0;
    for (const PlayerClassType unit : minAllowedUnits) {
        const std::string name = ToText(unit);
        if (!SceneInfoController::ActiveSceneInfo().HasAsset(name)) AddAsset("Player/", name, copies);
    }
}

void GameController::CheckAllowedUnits() {
    const auto& allowed = SceneInfoController::AllowedUnits();
    const auto isSummonable = [](const auto& unit) { return SaveDataController::UnitIsSummonable(unit.classType); };
    const int stageCards = SceneInfoController::SummonCardsAmt();
    const int cards = stageCards > 0 ? stageCards : MOST_CARDS;
    if (cards < std::ranges::count_if(allowed, isSummonable)) return;
    for (const auto& unit : allowed)
        if (isSummonable(unit) && SceneInfoController::ClassUnlocked(unit.classType))
            Helper::AddOnce(minAllowedUnits, unit.classType);
}

const std::vector<PlayerClassType>& GameController::FixedDeck() {
    static const std::vector<PlayerClassType> none;
    return gameController ? gameController->minAllowedUnits : none;
}

/// Releases the previous stage's textures, except for those that this stage also needs.
void GameController::ReleaseOldTextures() {
    if (std::exchange(isRestarting, false)) return;
    auto* cache = CachedSpriteTextureManager::Instance();
    if (!cache) return;
    const auto needed =
        CachedSpriteTextureManager::GetTextureNamesForThisLevel(SceneInfoController::CurrentSceneName());
    if (needed)
        cache->ReleaseMemory(GetTexturesNeededToUnload(cache->CachedTextures(), *needed));
    else
        cache->ReleaseMemory();
}

Sequence GameController::AsyncLoadResource() {
    if (auto* textures = TextureResourceManager::Instance())
        textures->Start(textures->ReleaseMemory(true, false, true));
    ReleaseOldTextures();
    std::vector<AssetGroup> groups = InGroups(SceneInfoController::GetGameAssets());

    std::vector<std::string> figures{"Summoner"}, later;  // the first one always keeps high-resolution pictures
    EnemiesAhead::Forget();
    for (const AssetGroup& group : groups) {
        if (const Object* model = Templates::Load(group.front().TemplatePath())) {
            const std::vector<std::string> pictures = BattlePictures(*model);
            const bool canWait = EndlessModeHandler::ComesLater(*model) || EnemiesAhead::ComesLater(*model, pictures);
            Collection::StartLoading(pictures);
            for (const std::string& name : pictures) Helper::AddOnce(canWait ? later : figures, name);
        }
        co_await Screen::NextFrameWithoutDelay();
    }
    co_await Collection::Preload(figures, later);

    for (std::size_t i = 0; i < groups.size(); ++i) {
        const Object* model = Templates::Load(groups[i].front().TemplatePath());
        Object* home = Object::Create(groups[i].front().name, stageGo);
        if (model) {
            for (const Asset& asset : groups[i]) {
                Object* copy = model->Copy(asset.position);
                copy->EulerAngles(vec3(0));
                copy->LocalScale(vec3(1));
                copy->Parent(home);
            }
        }
        MainController::SetLoadingProgress(static_cast<float>(i + 1) / groups.size());
        co_await Screen::NextFrameWithoutDelay();
    }
    gameLoaded = true;
    if (auto* cache = CachedSpriteTextureManager::Instance())
        cache->SaveLevelRequiredCollection(SceneInfoController::CurrentSceneName());
}
