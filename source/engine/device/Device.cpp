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
struct Inbox {
    std::mutex mutex;
    std::vector<std::function<void()>> waiting;
} news;

struct State {
    Device::Platform platform = Device::Platform::Linux;
    bool inBackground = false, toldInBackground = false;
    std::string lastAddress;
    Device::Shared lastShared;
} state;

const Surroundings& Around() { return World::Current().Around(); }

/// Returns whether there is a network connection to other machines.
bool HasNetwork() {
#if __has_include(<ifaddrs.h>)
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return false;
    bool found = false;
    for (const ifaddrs* it = interfaces; it && !found; it = it->ifa_next) {
        const bool isUp = (it->ifa_flags & IFF_RUNNING) && !(it->ifa_flags & IFF_LOOPBACK);
        found = isUp && it->ifa_addr && (it->ifa_addr->sa_family == AF_INET || it->ifa_addr->sa_family == AF_INET6);
    }
    freeifaddrs(interfaces);
    return found;
#else
    return true;
#endif
}

bool IsWebAddress(std::string_view address) {
    std::string start(address.substr(0, 8));
    std::transform(start.begin(), start.end(), start.begin(), [](unsigned char c) { return std::tolower(c); });
    const std::size_t host = start.starts_with("https://") ? 8 : start.starts_with("http://") ? 7 : std::string::npos;
    return host < address.size() && std::isalnum(static_cast<unsigned char>(address[host])) &&
           std::all_of(address.begin(), address.end(), [](unsigned char c) { return c > ' ' && c < 127 && c != '"'; });
}
}  // namespace

void Device::Open(const Surroundings& surroundings) {
    state = {};
    if (!TypeOf<Platform>().Read(surroundings.platform, &state.platform))
        Log::Error("There is no platform \"{}\"", surroundings.platform);
    if (surroundings.window) Letters::Prepare();
}

void Device::Close() {
    Web::Close();
    Alert::Close();
    GameServices::Use(nullptr);
    UITouch::Close();
    UIAtlas::Forget();
    Letters::Close();
    const std::lock_guard lock(news.mutex);
    news.waiting.clear();
}

void Device::Tell(std::function<void()> it) {
    const std::lock_guard lock(news.mutex);
    news.waiting.push_back(std::move(it));
}

void Device::DeliverNews() {
    if (state.inBackground != state.toldInBackground) {
        const bool paused = state.toldInBackground = state.inBackground;
        const std::vector<Behaviour*> behaviours = Scene::Behaviours();
        for (Behaviour* behaviour : behaviours)
            if (behaviour && behaviour->IsOn()) RunStep(*behaviour, "OnPaused", [&] { behaviour->OnPaused(paused); });
    }
    std::vector<std::function<void()>> arrived;
    {
        const std::lock_guard lock(news.mutex);
        arrived.swap(news.waiting);
    }
    for (const std::function<void()>& it : arrived) {
        try {
            it();
        } catch (const std::exception& error) {
            Log::Error("News could not be taken: {}", error.what());
        }
    }
}

int Device::ScreenWidth() { return Screen::Width(); }
int Device::ScreenHeight() { return Screen::Height(); }
Rect Device::SafeArea() { return {0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())}; }
int Device::MemoryInMegabytes() { return Around().memoryInMegabytes; }
Device::Platform Device::Kind() { return state.platform; }
std::string Device::Language() { return Around().language; }
bool Device::IsDebugBuild() { return Around().debugBuild; }
bool Device::IsOnline() { return Around().window ? HasNetwork() : Around().online; }

void Device::StayAwake(bool awake) {
    if (!Around().window) return;
    if (awake)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

void Device::InBackground(bool inBackground) { state.inBackground = inBackground; }
bool Device::InBackground() { return state.inBackground; }
void Device::PutAway() {
    state.inBackground = true;
    state.toldInBackground = false;
    DeliverNews();
}

bool Device::OpenAddress(std::string_view address) {
    if (address.empty()) return false;
    if (!IsWebAddress(address)) {
        Log::Warning("\"{}\" is no web address", address);
        return false;
    }
    state.lastAddress = address;
    return !Around().window || SDL_OpenURL(state.lastAddress.c_str()) == 0;
}
std::string Device::LastAddress() { return state.lastAddress; }

void Device::Share(Shared shared) {
    state.lastShared = std::move(shared);
    Alert::Notice("Share", "This computer has nobody to share with.");
}
const Device::Shared& Device::LastShared() { return state.lastShared; }
