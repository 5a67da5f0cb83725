#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Engine.h"

class BaseSpellEffect;
class EnemyController;
class PlayerController;
enum class PlayerClassType;
enum class UpgradeItem;
struct UnitCollection;

/// Small questions that the whole game asks.
namespace ZemHelper {

// ---- who is near. Ranges lie on the ground and look like circles seen at a slant.
std::vector<EnemyController*> GetNearbyEnemies(float radius, vec3 initPoint);
/// The Summoner first, then the followers, then the others who fight on our side.
std::vector<PlayerController*> GetNearByPlayers(float radius, vec3 initPoint);
std::vector<PlayerController*> GetNearByFollowers(float radius, vec3 initPoint);
/// None if there are no followers.
PlayerController* GetFurthestPlayerController(vec3 casterPos);

// ---- effects. An effect hangs on whom it affects; its name tells whether it does harm.
const std::array<std::string_view, 6>& GetNegativeBuffNames();
bool IsDebuffSpellEffect(std::string_view spellEffectName);
bool IsPlayerDebuffed(const PlayerController* playerController);
/// Takes away what may not stay beside a new effect.
void RemoveDuplicateSkill(const BaseSpellEffect* spellEffect, Object* target);
/// Lets all effects on an object fade.
void ClearSpellEffect(Object* target);
/// The layer of the other side.
std::uint32_t ReverseLayer(std::uint32_t respondingLayer);

// ---- hints at what must be tapped; whoever asks for one destroys it
/// None for a few whom nobody needs to be shown.
Object* ShowFingerTap(EnemyController* enemy);
Object* ShowFingerTap(Object* parent);
Object* ShowNudgeBar(EnemyController* enemy);

// ---- chance
/// 100 is sure, 0 never happens; what lies between comes up once more in a hundred times than it says.
bool TrueOrFalse(int probability);
/// From the first up to, but without, the second. Sets the shared luck off anew.
int RandomRange(int min, int max);
template <class T>
void Shuffle(std::vector<T>& list) {
    for (int last = static_cast<int>(list.size()) - 1; last > 0; --last)
        std::swap(list[Chance::ShuffleWhole(0, last + 1)], list[last]);
}

// ---- what is open
/// "RANGED_1"
std::string ParseUpgradeItem(UpgradeItem value);
/// Can the player have units of this class? `isUnlocked` is what the caller knows already.
bool IsUnitUnlocked(const UnitCollection& unitCollection, bool isUnlocked);
/// The unit book's own list.
std::vector<PlayerClassType>& GetUnlockedUnitClass();
/// Levels and features are open from the start.
bool IsGameUnlockAll();
/// Won at any difficulty of the story.
bool IsLevelComplete(const std::string& levelName);
/// Developers open the endless gate with it.
inline bool unlockEndless = false;

// ---- the screen
ENUM(PhoneType, None, Phone640, Phone1080, Tablet768, Phone750)

/// Worth the fine pictures. Debug builds do without.
bool IsHD();
bool AndroidIsHd();
PhoneType GetPhoneType();
/// For which screen the interface's atlases were drawn.
PhoneType GetAtlasPhoneType();
constexpr bool IsApplyFiltering() { return true; }

/// Collections that stay in memory: the world map comes back after every battle.
bool IsPermanentDataCollection(std::string_view dataName);
constexpr float standardTerrainWidth = 256, standardTerrainHeight = 192;
/// Is the place on the battle's ground?
bool IsInMap(vec3 pos);
std::string CombineString(const std::vector<std::string>& strArray);
/// "/Root/Child/Object"
std::string GetSceneObjectPath(const Object* object);

}  // namespace ZemHelper
