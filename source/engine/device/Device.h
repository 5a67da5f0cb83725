#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"

struct Surroundings;

/// What the game runs on, and the news that come from outside the game.
namespace Device {

ENUM(Platform, Linux, Windows, MacOS, Android, IPhone)

void Open(const Surroundings& surroundings);
void Close();
/// Near the beginning of every frame: the way to the background and back, answers of alerts, services and the web.
void DeliverNews();
/// Runs something in the next delivery. May be called from any thread; everything else here is for the main thread.
void Tell(std::function<void()> news);

// ---- asked anew at every call: a window may change its size, a phone may lose its network
/// Pixels as the game counts them, at least 768 in height.
int ScreenWidth();
int ScreenHeight();
/// The part of the screen that no notch or rounded corner covers, in pixels from the lower left corner.
Rect SafeArea();
int MemoryInMegabytes();
Platform Kind();
/// The code of the language that the system speaks: "en".
std::string Language();
bool IsDebugBuild();
bool IsOnline();

/// Keeps the screen from going dark while nobody touches it.
void StayAwake(bool awake);

/// Sent to the background or brought back; a window that merely loses the focus stays in the foreground. The system
/// does this, and tests. Every behaviour that is on hears of it with the next delivery.
void InBackground(bool inBackground);
bool InBackground();
/// The game closes, which is putting it away for good. All hear it at once, also those who know of the background:
/// there the game may have gone on.
void PutAway();

/// Opens a page in the system's browser. Only http and https; false if the address is anything else.
bool OpenAddress(std::string_view address);
/// The address opened last; empty for none. Without a window nothing else happens to it.
std::string LastAddress();

/// Something for the system's share sheet. A desktop has none and says so.
struct Shared {
    std::string picture;  // a JPEG file
    std::string link;
    std::string text;
};
void Share(Shared shared);
/// What was shared last.
const Shared& LastShared();

}  // namespace Device
