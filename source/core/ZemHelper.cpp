#include "core/ZemHelper.h"

#include <algorithm>
#include <chrono>

#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Pool.h"
#include "menus/UiUnitCollectionController.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"
#include "records/UpgradeItem.h"
#include "spells/BaseSpellEffect.h"
#include "spells/SpellsIdManager.h"
#include "units/PlayerController.h"

namespace ZemHelper {

namespace {
constexpr std::array<std::string_view, 6> NEGATIVE_EFFECTS = {"slow", "poison", "bad", "frost", "stun", "bandit_bomb"};
constexpr std::array<std::string_view, 3> PERMANENT_COLLECTIONS = {"Map Trail", "World Map", "Logo Shine"};
constexpr int FINE_FROM_HEIGHT = 768;  // higher screens show the difference
constexpr float WIDE_SCREEN = 1.4f;

template <class Words>
bool ContainsAny(std::string_view text, const Words& words) {
    return std::any_of(words.begin(), words.end(),
                       [&](std::string_view word) { return text.find(word) != std::string_view::npos; });
}

template <class T, class Candidates>
std::vector<T*> InRange(const Candidates& candidates, float radius, vec3 middle) {
    std::vector<T*> found;
    for (T* candidate : candidates)
        if (AddMaths::IsWithin2dEllipse(candidate->object->Position(), middle, radius, Const::IsoPercentage * radius,
                                        true))
            found.push_back(candidate);
    return found;
}

/// Tenths of a microsecond since the first day of the calendar, as far as they fit.
std::int32_t Ticks(const DateTime& now) {
    using namespace std::chrono;
    const sys_days today = year(now.year) / now.month / now.day;
    const milliseconds passed = today - sys_days(1y / 1 / 1) + hours(now.hour) + minutes(now.minute) +
                                seconds(now.second) + milliseconds(now.millisecond);
    return static_cast<std::int32_t>(passed.count() * 10'000);
}
}  // namespace

// ---- who is near

std::vector<EnemyController*> GetNearbyEnemies(float radius, vec3 initPoint) {
    return InRange<EnemyController>(EnemyController::activeEnemies.All(), radius, initPoint);
}
std::vector<PlayerController*> GetNearByPlayers(float radius, vec3 initPoint) {
    return InRange<PlayerController>(PlayerController::EnabledPlayers(), radius, initPoint);
}
std::vector<PlayerController*> GetNearByFollowers(float radius, vec3 initPoint) {
    return InRange<PlayerController>(PlayerController::enabledFollowers.All(), radius, initPoint);
}

PlayerController* GetFurthestPlayerController(vec3 casterPos) {
    PlayerController* furthest = nullptr;
    float greatest = 0;
    for (PlayerController* follower : PlayerController::enabledFollowers.All()) {
        const vec3 away = follower->object->Position() - casterPos;
        const float distance = glm::dot(away, away);
        if (distance <= greatest) continue;
        greatest = distance;
        furthest = follower;
    }
    return furthest;
}

// ---- effects

const std::array<std::string_view, 6>& GetNegativeBuffNames() { return NEGATIVE_EFFECTS; }

bool IsDebuffSpellEffect(std::string_view spellEffectName) { return ContainsAny(spellEffectName, NEGATIVE_EFFECTS); }

bool IsPlayerDebuffed(const PlayerController* playerController) {
    const std::vector<Object*>& children = playerController->object->Children();
    return std::any_of(children.begin(), children.end(),
                       [](const Object* child) { return IsDebuffSpellEffect(child->name); });
}

void RemoveDuplicateSkill(const BaseSpellEffect* spellEffect, Object* target) {
    const SpellsIdManager* skills = SpellsIdManager::Instance();
    if (!target || !skills) return;
    for (BaseSpellEffect* effect : target->AllBelow<BaseSpellEffect>())
        if (!skills->IsStackable(effect->unitSkill, spellEffect->unitSkill)) Pool::Return(effect->object);
}

void ClearSpellEffect(Object* target) {
    for (BaseSpellEffect* effect : target->AllBelow<BaseSpellEffect>(Inactive::Include)) effect->DestroySpellEffect();
}

std::uint32_t ReverseLayer(std::uint32_t respondingLayer) {
    return Layer(respondingLayer == Layer("Player") ? "Enemy" : "Player");
}

// ---- chance

bool TrueOrFalse(int probability) {
    if (probability >= 100) return true;
    return probability != 0 && Chance::Whole(0, 100) <= probability;
}

int RandomRange(int min, int max) {
    Chance::Seed(Ticks(Time::Calendar()));
    return Chance::Whole(min, max);
}

// ---- what is open

std::string ParseUpgradeItem(UpgradeItem value) { return ToText(value); }

bool IsUnitUnlocked(const UnitCollection& unitCollection, bool isUnlocked) {
    const std::vector<GameData::BasicStats>& stats = unitCollection.upgradeStats;
    if (!isUnlocked || stats.empty() || !stats.front().unlocked) return false;
    SaveDataController* saveData = SaveDataController::Instance();
    const auto* recruit = saveData ? saveData->GetUnlockedUnitRecruit(unitCollection.classType) : nullptr;
    return !recruit || recruit->owned;
}

std::vector<PlayerClassType>& GetUnlockedUnitClass() {
    return UiUnitCollectionController::unitCollection->unlockedUnitClass;
}

bool IsGameUnlockAll() {
    const ::GameData* data = MainController::GameData();
    return data && data->gameSettings && !data->gameSettings->useLevelUnlock;
}

bool IsLevelComplete(const std::string& levelName) {
    for (const SceneInfoData::Difficulty difficulty : Progress::DIFFICULTIES) {
        const auto* progress = SaveDataController::GetSceneProgress(levelName, difficulty, SceneInfoData::Mode::Story);
        if (!progress) return false;
        if (progress->isCompleted) return true;
    }
    return false;
}

// ---- the screen

bool IsHD() { return !Device::IsDebugBuild() && AndroidIsHd() && Screen::HasRoomForFineArt(); }
bool AndroidIsHd() { return Screen::Height() > FINE_FROM_HEIGHT; }

PhoneType GetPhoneType() {
    if (Instant::aspectRatioRev() <= WIDE_SCREEN) return PhoneType::Tablet768;
    return Screen::Height() > FINE_FROM_HEIGHT ? PhoneType::Phone1080 : PhoneType::Phone640;
}

PhoneType GetAtlasPhoneType() {
    const float aspect = Instant::aspectRatioRev();
    const int height = Screen::Height();
    if (aspect == 1.5f && height <= 640) return PhoneType::Phone640;
    return height >= 768 || aspect < 1.59f ? PhoneType::Tablet768 : PhoneType::Phone640;
}

bool IsPermanentDataCollection(std::string_view dataName) { return ContainsAny(dataName, PERMANENT_COLLECTIONS); }

bool IsInMap(vec3 pos) {
    const GameController* game = GameController::gameController;
    return game && pos.x >= game->TopLeftX() && pos.x <= game->TopLeftX() + game->TerrainWidth() &&
           pos.z <= game->TopLeftZ() && pos.z >= game->TopLeftZ() - game->TerrainHeight();
}

std::string CombineString(const std::vector<std::string>& strArray) {
    std::string combined;
    for (const std::string& part : strArray) combined += part;
    return combined;
}

std::string GetSceneObjectPath(const Object* object) { return "/" + object->Path(); }

}  // namespace ZemHelper
