#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"

struct HostEnvironment;

/// The device that the game runs on, and the events from outside the game.
namespace Device {

ENUM(Platform, Linux, Windows, MacOS, Android, IPhone)

void Open(const HostEnvironment& environment);
void Close();
/// Delivers the change to the background or back, and the answers of alerts, services and the web. Called near the
/// beginning of every frame.
void DeliverEvents();
/// Calls a function on the main thread, at the next `DeliverEvents`. `RunOnMainThread` may be called from any thread,
/// all other functions here only from the main thread.
void RunOnMainThread(std::function<void()> function);

// ---- properties. They can change: a window may be resized, a phone may lose its network
/// The size of the screen in screen pixels. The height is at least 768.
int ScreenWidth();
int ScreenHeight();
/// Returns the part of the screen that no notch or rounded corner covers, in pixels from the lower left corner.
Rect SafeArea();
int MemoryInMegabytes();
Platform CurrentPlatform();
/// Returns the code of the system's language: "en".
std::string Language();
bool IsDebugBuild();
bool IsOnline();

/// Keeps the screen on while the player does not touch it, or lets it go dark again.
void KeepScreenOn(bool keepOn);

/// Whether the game is in the background. Set by events of the system and by tests. The next `DeliverEvents` then calls
/// `OnPaused` of all behaviours that are on. A window that loses the focus stays in the foreground unless it is in full
/// screen.
void InBackground(bool isInBackground);
bool InBackground();
/// Called when the game closes. Runs `OnPaused(true)` at once, even if the game is in the background already, because
/// it may have continued there.
void PauseForExit();

/// Opens a page in the system's browser. Returns false if the address does not begin with http or https, or if the
/// browser cannot be opened.
bool OpenAddress(std::string_view address);
/// Returns the address that was opened last, or an empty string. Without a window, `OpenAddress` only stores the
/// address.
std::string LastOpenedAddress();

/// Content for the system's share sheet. A desktop has none, so `Share` shows a message there.
struct SharedContent {
    std::string picture;  // a JPEG file
    std::string link;
    std::string text;
};
void Share(SharedContent content);
/// Returns what was shared last.
const SharedContent& LastSharedContent();

}  // namespace Device
