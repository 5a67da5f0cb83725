#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Engine.h"

enum class UpgradeItem;

/// Small helpers for the whole game. Those for a battle are in battlefield/BattleQueries.h, those for the player's
/// progress in persistence/UnlockQueries.h.
namespace ZemHelper {

/// Returns the layer of the other side. For the layer of the player's units, this is the layer of the enemies. For any
/// other layer, it is the layer of the player's units.
std::uint32_t ReverseLayer(std::uint32_t layer);

// ---- chance
/// Decides by chance: returns true with this probability in percent. The true probability is one percentage point
/// higher, except for 0 and 100.
bool TrueOrFalse(int percent);
/// Returns a random whole number from `min` to below `max`. First seeds the random numbers of the whole game with the
/// present time, so a seed that was set before has no effect.
int RandomRange(int min, int max);
template <class T>
void Shuffle(std::vector<T>& list) {
    for (int last = static_cast<int>(list.size()) - 1; last > 0; --last)
        std::swap(list[Chance::IntBelowForShuffle(0, last + 1)], list[last]);
}

// ---- unlocks
/// Returns the name of an upgrade as text, for example "RANGED_1".
std::string ParseUpgradeItem(UpgradeItem value);
/// Whether all levels and features are unlocked from the start.
bool IsGameUnlockAll();
/// For developers: unlocks the endless level on the map.
inline bool unlockEndless = false;

// ---- the screen
ENUM(PhoneType, None, Phone640, Phone1080, Tablet768, Phone750)

/// Whether the game should show high-resolution art, because the screen and the memory are large enough. Always false
/// in debug builds.
bool IsHD();
/// Whether the screen is more than 768 pixels high, and so large enough for high-resolution art. Despite its name, this
/// works on every platform.
bool AndroidIsHd();
/// Returns `Tablet768` for a screen of about 4:3. Wider screens are `Phone640` if they are 768 pixels high, which is
/// the minimum, and `Phone1080` if they are higher.
PhoneType GetPhoneType();
/// Returns the kind of screen for which the interface chooses its atlases. This is always `Tablet768` at present,
/// because the screen is at least 768 pixels high. For the real kind of screen, use `GetPhoneType`.
PhoneType GetAtlasPhoneType();
constexpr bool IsApplyFiltering() { return true; }

/// Whether this collection of images belongs to the world map or to the title screen. Code that frees the images of a
/// battle skips such collections.
bool IsPermanentDataCollection(std::string_view collectionName);
constexpr float standardTerrainWidth = 256, standardTerrainHeight = 192;
std::string CombineString(const std::vector<std::string>& parts);
/// Returns the path from the root: "/Root/Child/Object".
std::string GetSceneObjectPath(const Object* object);

}  // namespace ZemHelper
