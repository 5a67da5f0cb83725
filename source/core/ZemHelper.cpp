#include "core/ZemHelper.h"

#include <chrono>

#include "core/Instant.h"
#include "core/MainController.h"
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "records/GameData.h"
#include "records/Helper.Lists.h"
#include "records/UpgradeItem.h"

namespace ZemHelper {

namespace {
constexpr std::array<std::string_view, 3> PERMANENT_COLLECTIONS = {"Map Trail", "World Map", "Logo Shine"};
constexpr int MAX_NORMAL_RESOLUTION_HEIGHT = 768;  // higher screens get high-resolution art
constexpr float MAX_TABLET_ASPECT_RATIO = 1.4f;

/// Returns the time since the first day of the year 1, in units of 100 nanoseconds. Only its last 32 bits.
std::int32_t Ticks(const DateTime& now) {
    using namespace std::chrono;
    const sys_days today = year(now.year) / now.month / now.day;
    const milliseconds passedTime = today - sys_days(1y / 1 / 1) + hours(now.hour) + minutes(now.minute) +
                                    seconds(now.second) + milliseconds(now.millisecond);
    return static_cast<std::int32_t>(passedTime.count() * 10'000);
}
}  // namespace

/// Returns the layer of the other side: the enemies for the player's side, and the player's side for the enemies.
std::uint32_t ReverseLayer(std::uint32_t layer) { return Layer(layer == Layer("Player") ? "Enemy" : "Player"); }

// ---- chance

/// Decides by chance: returns true with this probability in percent.
bool TrueOrFalse(int percent) {
    if (percent >= 100) return true;
    // `IntBelow` returns 0 to 99. So 50 percent are really 51: the numbers from 0 to 50.
    return percent != 0 && Chance::IntBelow(0, 100) <= percent;
}

int RandomRange(int min, int max) {
    Chance::Seed(Ticks(Time::Calendar()));
    return Chance::IntBelow(min, max);
}

// ---- unlocks

std::string ParseUpgradeItem(UpgradeItem value) { return ToText(value); }

bool IsGameUnlockAll() {
    const ::GameData* data = MainController::GameData();
    return data && data->gameSettings && !data->gameSettings->useLevelUnlock;
}

// ---- the screen

bool IsHD() { return !Device::IsDebugBuild() && AndroidIsHd() && Screen::HasMemoryForHdArt(); }
bool AndroidIsHd() { return Screen::Height() > MAX_NORMAL_RESOLUTION_HEIGHT; }

PhoneType GetPhoneType() {
    if (Instant::aspectRatioRev() <= MAX_TABLET_ASPECT_RATIO) return PhoneType::Tablet768;
    return Screen::Height() > MAX_NORMAL_RESOLUTION_HEIGHT ? PhoneType::Phone1080 : PhoneType::Phone640;
}

PhoneType GetAtlasPhoneType() {
    const float aspectRatio = Instant::aspectRatioRev();
    const int height = Screen::Height();
    if (aspectRatio == 1.5f && height <= 640) return PhoneType::Phone640;
    return height >= 768 || aspectRatio < 1.59f ? PhoneType::Tablet768 : PhoneType::Phone640;
}

bool IsPermanentDataCollection(std::string_view collectionName) {
    return Helper::ContainsAny(collectionName, PERMANENT_COLLECTIONS);
}

std::string CombineString(const std::vector<std::string>& parts) {
    std::string combined;
    for (const std::string& part : parts) combined += part;
    return combined;
}

std::string GetSceneObjectPath(const Object* object) { return "/" + object->Path(); }

}  // namespace ZemHelper
