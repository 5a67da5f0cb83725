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
/// Returns true with a probability of `percent`. In fact, the probability is one percentage point higher: 50 means 51
/// percent. Only 0 and 100 are exact.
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
/// Whether the screen is high enough for high-resolution art: more than 768 pixels. This works on every platform, not
/// only on Android.
bool AndroidIsHd();
/// Returns the kind of the screen, which depends on its shape and its height:
///
///     Tablet768   about 4:3, any height
///     Phone640    wider, and 768 pixels high
///     Phone1080   wider, and more than 768 pixels high
PhoneType GetPhoneType();
/// Returns the kind of screen for which atlases are chosen. At present, all screens use the atlases for `Tablet768`. To
/// ask for the kind of the player's screen, use `GetPhoneType`.
PhoneType GetAtlasPhoneType();
constexpr bool IsApplyFiltering() { return true; }

/// Whether a collection of images belongs to the world map or the title screen. If it does, it is skipped when the
/// images of a battle are removed from memory.
bool IsPermanentDataCollection(std::string_view collectionName);
constexpr float standardTerrainWidth = 256, standardTerrainHeight = 192;
std::string CombineString(const std::vector<std::string>& parts);
/// Returns the path from the root: "/Root/Child/Object".
std::string GetSceneObjectPath(const Object* object);

}  // namespace ZemHelper
