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
/// Tells all behaviours if the game has gone to the background or returned. Then calls the functions that were given to
/// `RunOnMainThread`, such as the callbacks of alerts, services and the web. Called near the beginning of every frame.
void DeliverEvents();
/// Calls a function on the main thread, at the next `DeliverEvents`. This may be used from any thread, all other
/// functions here only from the main thread.
void RunOnMainThread(std::function<void()> function);

// ---- properties. They can change: a window may be resized, a phone may lose its network
/// Return the size of the screen in the pixels that layouts use, see `Screen::Width`. The height is at least 768.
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

/// If true, the screen stays on even if the player does not touch it for a long time.
void KeepScreenOn(bool keepOn);

/// Whether the game is in the background. Set by events of the system and by tests. The next `DeliverEvents` then calls
/// `OnPaused` of all enabled behaviours. A window that loses the focus is not in the background, unless it is in full
/// screen.
void InBackground(bool isInBackground);
bool InBackground();
/// Calls `OnPaused(true)` of all enabled behaviours at once, so that they save before the game closes. Does so even if
/// the game is in the background already, because it may have continued there.
void PauseForExit();

/// Opens a page in the system's browser. Returns false if the address does not begin with http or https, or if the
/// browser cannot be opened.
bool OpenAddress(std::string_view address);
/// Returns the address that was opened last, or an empty string. Without a window, `OpenAddress` only stores the
/// address.
std::string LastOpenedAddress();

/// What the player shares with others through the system. A desktop cannot do that, so `Share` shows a message there.
struct SharedContent {
    std::string picture;  // a JPEG file
    std::string link;
    std::string text;
};
void Share(SharedContent content);
/// Returns what the player shared last.
const SharedContent& LastSharedContent();

}  // namespace Device
