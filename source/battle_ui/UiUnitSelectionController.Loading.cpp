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

constexpr float HALF_DARK = 0.5f;
constexpr float SETTLES = 0.5f, BRIGHTENS = 0.8f;
/// Copies of each class: a few more than the summoner has levels.
constexpr int MORE_THAN_LEVELS = 2, FEWEST_COPIES = 3, MOST_COPIES = 6;
constexpr int OWN_SHOTS = 2;  // projectiles for each unit that shoots

/// Blocks all touches until it is destroyed, even if the player leaves the battle meanwhile.
class Shield {
public:
    Shield() { UiMenuController::EnableBlackScreenLoadCol(true); }
    Shield(const Shield&) = delete;
    Shield& operator=(const Shield&) = delete;
    ~Shield() { UiMenuController::EnableBlackScreenLoadCol(false); }
};

void MakeCopy(const Asset& asset) {
    const Object* model = Templates::Load(asset.TemplatePath());
    if (!model) return;
    Object* home = GameController::StageGo()->Child(asset.name);
    if (!home) home = Object::Create(asset.name, GameController::StageGo());
    model->Copy(Instant::AssetHidePos, home)->name = asset.name;
}

/// Returns the projectiles that each copy of a unit needs.
std::vector<Asset> ShotsOf(PlayerClassType unit) {
    std::vector<Asset> shots;
    const Object* model = Templates::Load("Prefabs/Player/" + ToText(unit));
    const auto* detail = model ? model->Get<PlayerController>() : nullptr;
    if (detail && detail->attackType == AttackType::Range && detail->projectileInfo.hasProjectile)
        shots.assign(OWN_SHOTS, Asset("Weapon/", ToText(detail->projectileInfo.bulletType)));

    const SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    std::vector<BulletType> ofSpells;
    for (int level = 2; library && level <= SceneInfoController::GetMaxUpgradeLevel(unit); ++level)
        for (const SpellBookInfo* info : library->GetSpellBooks(unit, level))
            if (const auto* book = dynamic_cast<RangeSpellBook*>(library->GetSpellBook(info->unitSkill)))
                Helper::AddOnce(ofSpells, book->bulletType);
    for (const BulletType type : ofSpells) shots.emplace_back("Weapon/", ToText(type));
    return shots;
}
}  // namespace

Sequence UiUnitSelectionController::CloseAndInitGame() {
    Hold continuing(this, &UiUnitSelectionController::isContinue);
    ActualClose();
    autoClosePanel = false;
    CurState(State::Unseen);
    if (auto* textures = TextureResourceManager::Instance())
        textures->UnloadTexture(UiAtlasManager::UNIT_SELECT_PATH, true);
    UnitSelectAmtTotal(0);
    // Real time, because nobody could continue a paused battle from behind the dark screen.
    co_await RealSeconds(UiSpellBookController::CloseSpellBook());

    const Shield shield;
    UiMenuController::BlackScreenLoadFade(0, HALF_DARK);
    co_await RealSeconds(UiMenuController::BlackScreenLoadTweenTime);
    co_await DestroyAndUnloadObjects(SETTLES);

    const std::vector<Asset> missing = MissingAssets();
    std::vector<std::string> templates, pictures;
    for (const Asset& asset : missing) Helper::AddOnce(templates, asset.TemplatePath());
    for (const std::string& path : templates)
        if (const Object* model = Templates::Load(path))
            for (const std::string& name : SpriteCollectionsUsedBy(*model)) Helper::AddOnce(pictures, name);
    co_await Collection::Preload(pictures);
    for (const Asset& asset : missing) {
        MakeCopy(asset);
        co_await Screen::NextFrameWithoutDelay();
    }
    MainController::UpdateCamOrthoSize(GameController::maxZoomPerc() * Instant::CamOrthoSizeOri);
    co_await RealSeconds(SETTLES);

    UiMenuController::BlackScreenLoadFade(HALF_DARK, 0);
    co_await RealSeconds(BRIGHTENS);
    DisableAllSelectionCards();
    UiMenuController::OpenPanel(MenuPanel::Type::UnitSelect, false);
    BattleOpening::InitializeGame();
}

std::vector<Asset> UiUnitSelectionController::MissingAssets() const {
    const int levels = SceneInfoController::GetMaxUpgradeLevel(PlayerClassType::Summoner);
    const int copies = std::clamp(levels + MORE_THAN_LEVELS, FEWEST_COPIES, MOST_COPIES);
    ClassTypes classes = AllowedFollowers();
    classes.insert(classes.end(), manuallyUnlockFollowers.begin(), manuallyUnlockFollowers.end());

    std::vector<Asset> missing;
    for (const PlayerClassType unit : classes) {
        const int needed = copies - SceneInfoController::PreSummonCount(unit);
        if (static_cast<int>(PlayerController::GetDisabledFollowers(unit).size()) >= needed) continue;
        const Asset asset("Player/", ToText(unit));
        const std::vector<Asset> shots = ShotsOf(unit);
        for (int i = 0; i < needed; ++i) {
            SceneInfoController::AddGameAssets(asset);
            missing.push_back(asset);
            missing.insert(missing.end(), shots.begin(), shots.end());
        }
    }
    return missing;
}

Sequence UiUnitSelectionController::DestroyAndUnloadObjects(float delay) {
    for (const Ref<Object>& preview : {unitSpriteTransform, cachedUnitSprite})
        if (preview) preview->Destroy();
    for (const auto& collection : Collection::All())
        if (collection->Name().starts_with("Unit Select Collection")) collection->UnloadTextures();
    if (delay > 0) co_await RealSeconds(delay);
    if (auto* textures = TextureResourceManager::Instance()) co_await textures->ReleaseMemory(true, true, true);
}

void UiUnitSelectionController::OnDestroyEventHandler(GameController*) {
    // Runs on the atlas manager, because the panel may be closed and then runs no sequences.
    if (auto* host = UiAtlasManager::Instance()) host->Start(DestroyAndUnloadObjects(0));
}
