#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Engine.h"

enum class UpgradeItem;

/// Small questions that the whole game asks. Those about a battle stand in battlefield/BattleQueries.h, those about
/// what the player has reached in persistence/UnlockQueries.h.
namespace ZemHelper {

/// The layer of the other side.
std::uint32_t ReverseLayer(std::uint32_t respondingLayer);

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
/// Levels and features are open from the start.
bool IsGameUnlockAll();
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
std::string CombineString(const std::vector<std::string>& strArray);
/// "/Root/Child/Object"
std::string GetSceneObjectPath(const Object* object);

}  // namespace ZemHelper
