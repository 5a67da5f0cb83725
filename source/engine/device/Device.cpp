#include "engine/device/Device.h"

#include <SDL.h>
#if __has_include(<ifaddrs.h>)
#include <ifaddrs.h>
#include <net/if.h>
#endif

#include <algorithm>
#include <cctype>
#include <mutex>
#include <vector>

#include "engine/World.h"
#include "engine/data/Log.h"
#include "engine/data/TypeOf.h"
#include "engine/device/Alert.h"
#include "engine/device/GameServices.h"
#include "engine/device/WebTransport.h"
#include "engine/draw/Screen.h"
#include "engine/interface/Letters.h"
#include "engine/interface/UIAtlas.h"
#include "engine/interface/UITouch.h"
#include "engine/scene/Population.h"
#include "engine/scene/Scene.h"

namespace {
struct PendingCalls {
    std::mutex mutex;
    std::vector<std::function<void()>> functions;
} pendingCalls;

struct State {
    Device::Platform platform = Device::Platform::Linux;
    bool inBackground = false, reportedInBackground = false;
    std::string lastAddress;
    Device::SharedContent lastSharedContent;
} state;

const HostEnvironment& Environment() { return World::Current().Environment(); }

/// Returns whether there is a network connection to other machines.
bool HasNetwork() {
#if __has_include(<ifaddrs.h>)
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return false;
    bool found = false;
    for (const ifaddrs* address = interfaces; address && !found; address = address->ifa_next) {
        const bool isConnected = (address->ifa_flags & IFF_RUNNING) && !(address->ifa_flags & IFF_LOOPBACK);
        const int family = address->ifa_addr ? address->ifa_addr->sa_family : AF_UNSPEC;
        found = isConnected && (family == AF_INET || family == AF_INET6);
    }
    freeifaddrs(interfaces);
    return found;
#else
    return true;  // cannot be checked without ifaddrs.h
#endif
}

/// Returns whether the address begins with http:// or https:// and a host. Spaces, double quotes and letters beyond
/// ASCII are not accepted.
bool IsWebAddress(std::string_view address) {
    std::string scheme(address.substr(0, 8));
    std::transform(scheme.begin(), scheme.end(), scheme.begin(), [](unsigned char c) { return std::tolower(c); });
    const std::size_t schemeLength = scheme.starts_with("https://") ? 8 : scheme.starts_with("http://") ? 7 : 0;
    if (schemeLength == 0) return false;
    const bool hasHost =
        schemeLength < address.size() && std::isalnum(static_cast<unsigned char>(address[schemeLength]));
    const auto isAllowed = [](unsigned char c) { return c > ' ' && c < 127 && c != '"'; };
    return hasHost && std::all_of(address.begin(), address.end(), isAllowed);
}
}  // namespace

void Device::Open(const HostEnvironment& environment) {
    state = {};
    if (!TypeOf<Platform>().Read(environment.platform, &state.platform))
        Log::Error("There is no platform \"{}\"", environment.platform);
    if (environment.hasWindow) Letters::StartLoadingFonts();
}

/// Cancels all requests and alerts, and frees what the interface has loaded.
void Device::Close() {
    Web::Close();
    Alert::Close();
    GameServices::SetCurrent(nullptr);
    UITouch::Reset();
    UIAtlas::UnloadAll();
    Letters::Close();
    const std::lock_guard lock(pendingCalls.mutex);
    pendingCalls.functions.clear();
}

void Device::RunOnMainThread(std::function<void()> function) {
    const std::lock_guard lock(pendingCalls.mutex);
    pendingCalls.functions.push_back(std::move(function));
}

/// If the game has gone to the background or returned, calls `OnPaused` of all behaviours that are on. Then calls the
/// functions that were given to `RunOnMainThread`.
void Device::DeliverEvents() {
    const bool hasChanged = state.inBackground != state.reportedInBackground;  // since the last calls of `OnPaused`
    if (hasChanged) {
        const bool isPaused = state.inBackground;
        state.reportedInBackground = isPaused;
        const std::vector<Behaviour*> behaviours = Scene::Behaviours();  // a copy, because `OnPaused` may create some
        for (Behaviour* behaviour : behaviours)
            if (behaviour->IsOn()) RunAndLogErrors(*behaviour, "OnPaused", [&] { behaviour->OnPaused(isPaused); });
    }

    std::vector<std::function<void()>> calls;
    {
        const std::lock_guard lock(pendingCalls.mutex);
        calls.swap(pendingCalls.functions);
    }
    for (const std::function<void()>& call : calls) {
        try {
            call();
        } catch (const std::exception& error) {
            Log::Error("A function called by RunOnMainThread failed: {}", error.what());
        }
    }
}

int Device::ScreenWidth() { return Screen::Width(); }
int Device::ScreenHeight() { return Screen::Height(); }
Rect Device::SafeArea() { return {0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())}; }
int Device::MemoryInMegabytes() { return Environment().memoryInMegabytes; }
Device::Platform Device::CurrentPlatform() { return state.platform; }
std::string Device::Language() { return Environment().language; }
bool Device::IsDebugBuild() { return Environment().isDebugBuild; }
/// Tests have no window. They must not depend on the network of the computer, so they set the answer themselves.
bool Device::IsOnline() { return Environment().hasWindow ? HasNetwork() : Environment().isOnline; }

void Device::KeepScreenOn(bool keepOn) {
    if (!Environment().hasWindow) return;
    if (keepOn)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

void Device::InBackground(bool isInBackground) { state.inBackground = isInBackground; }
bool Device::InBackground() { return state.inBackground; }
/// Calls `OnPaused` of all behaviours that are on, because some of them save there.
void Device::PauseForExit() {
    state.inBackground = true;
    state.reportedInBackground = false;  // so that `DeliverEvents` calls `OnPaused` in any case
    DeliverEvents();
}

/// Opens a page in the browser. Without a window, as in tests, only remembers the address.
bool Device::OpenAddress(std::string_view address) {
    if (address.empty()) return false;
    if (!IsWebAddress(address)) {
        Log::Warning("\"{}\" is no web address", address);
        return false;
    }
    state.lastAddress = address;
    return !Environment().hasWindow || SDL_OpenURL(state.lastAddress.c_str()) == 0;
}
std::string Device::LastOpenedAddress() { return state.lastAddress; }

void Device::Share(SharedContent content) {
    state.lastSharedContent = std::move(content);
    Alert::ShowMessage("Share", "This computer has nobody to share with.");
}
const Device::SharedContent& Device::LastSharedContent() { return state.lastSharedContent; }
