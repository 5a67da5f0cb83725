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
/// If the game has gone to the background or returned, calls `OnPaused` of all behaviours that are on. Then calls the
/// functions that were given to `RunOnMainThread`. Called near the beginning of every frame.
void DeliverEvents();
/// Calls a function on the main thread, near the beginning of the next frame. `RunOnMainThread` may be called from any
/// thread, the other functions of Device only from the main thread.
void RunOnMainThread(std::function<void()> function);

// ---- properties. They can change: a window may be resized, a phone may lose its network
/// Returns the width of the game's picture in pixels, before it is shrunk to fit a small window.
int ScreenWidth();
/// Returns the height of the game's picture in pixels, which is at least 768. In a smaller window, the picture is
/// shrunk to fit.
int ScreenHeight();
/// Returns the part of the screen that is not hidden by a phone's front camera or rounded corners, in pixels from the
/// lower left corner. So far, this is always the whole screen.
Rect SafeArea();
int MemoryInMegabytes();
Platform CurrentPlatform();
/// Returns the code of the system's language: "en".
std::string Language();
bool IsDebugBuild();
bool IsOnline();

/// If true, the screen stays on even if the player does not touch it for a long time.
void KeepScreenOn(bool keepOn);

/// Tells the game whether it is in the background now. If that has changed, the next frame calls `OnPaused` of all
/// behaviours that are on.
void InBackground(bool isInBackground);
/// Whether the game is in the background. That is so if its window is minimized, or if it is in full screen and another
/// window has the focus.
bool InBackground();
/// Lets the game save before it closes: calls `OnPaused(true)` of all behaviours that are on, without waiting for the
/// next frame. This also happens if the game is already in the background.
void PauseForExit();

/// Opens a page in the system's browser. Returns false if the address is not a valid one with http or https, or if the
/// browser cannot be opened.
bool OpenAddress(std::string_view address);
/// Returns the address that `OpenAddress` has opened last, or an empty string. For tests, where no browser opens.
std::string LastOpenedAddress();

/// A message that the player sends to others, for example about an achievement.
struct SharedContent {
    std::string picture;  // the content of a JPEG file
    std::string link;
    std::string text;
};
/// Only shows a message that this computer cannot share anything, because desktops have no dialog for it. On devices
/// with such a dialog, this function should open it. This does not exist yet.
void Share(SharedContent content);
/// Returns the content of the last call of `Share`.
const SharedContent& LastSharedContent();

}  // namespace Device
