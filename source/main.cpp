#include <SDL_locale.h>
#include <SDL_stdinc.h>
#include <malloc.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <thread>

#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/device/Desktop.h"
#include "engine/draw/Screen.h"

namespace {
using Clock = std::chrono::steady_clock;
using std::chrono::duration;

/// If the next frame is due sooner than this, it begins at once. With vertical sync, frames end about on time anyway.
constexpr duration<double> MIN_SLEEP_SECONDS{0.002};

/// Returns the folder for the saved games. Ignores a relative XDG_DATA_HOME, because the folder would depend on where
/// the game is started.
std::filesystem::path SaveFolder() {
    const char* dataFolder = std::getenv("XDG_DATA_HOME");
    const char* homeFolder = std::getenv("HOME");
    const std::filesystem::path baseFolder = dataFolder && *dataFolder == '/' ? std::filesystem::path(dataFolder)
                                             : homeFolder ? std::filesystem::path(homeFolder) / ".local/share"
                                                          : std::filesystem::current_path();
    return baseFolder / "Marrowvale";
}

/// Returns the player's preferred language, such as "en", or an empty text if it is unknown.
std::string PreferredLanguage() {
    SDL_Locale* locales = SDL_GetPreferredLocales();
    const std::string languageCode = locales && locales->language ? locales->language : "";
    SDL_free(locales);
    return languageCode;
}

/// Describes this computer to the engine. Tests describe one without a window.
HostEnvironment DetectHostEnvironment() {
    HostEnvironment hostEnvironment;
    hostEnvironment.language = PreferredLanguage();
    hostEnvironment.hasWindow = true;
    hostEnvironment.isOnline = true;
    hostEnvironment.isDebugBuild = std::getenv("MARROWVALE_DEVELOPER") != nullptr;
    // The number of memory pages times their size. Dividing by 1024 twice turns bytes into megabytes.
    hostEnvironment.memoryInMegabytes =
        static_cast<int>(sysconf(_SC_PHYS_PAGES) / 1024 * (sysconf(_SC_PAGESIZE) / 1024));
    hostEnvironment.contentFolder = std::filesystem::canonical("/proc/self/exe").parent_path() / "content";
    hostEnvironment.saveFolder = SaveFolder();
    return hostEnvironment;
}

/// Runs frames at the target frame rate until the game ends.
void RunFrames(World& world) {
    auto frameStart = Clock::now();
    while (!world.HasEnded()) {
        const auto now = Clock::now();
        world.Frame(duration<float>(now - frameStart).count());
        frameStart = now;
        if (Screen::SkipsFrameDelay()) continue;  // the game is loading
        const auto nextFrameTime = now + duration<double>(1.0 / Time::TargetFrameRate());
        const bool isTimeLeft = nextFrameTime - Clock::now() > MIN_SLEEP_SECONDS;
        if (isTimeLeft) std::this_thread::sleep_until(std::chrono::time_point_cast<Clock::duration>(nextFrameTime));
    }
}
}  // namespace

int main() {
    // Return the memory of large images to the system at once, and keep smaller blocks for reuse.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    mallopt(M_TRIM_THRESHOLD, 16 << 20);
    try {
        World world(DetectHostEnvironment());
        Desktop::SaveWhenSessionEnds();
        Chance::SetRunSeed(static_cast<std::int32_t>(std::random_device()()));  // so that each run is different
        Screen::SetTitleAndIcon("Marrowvale", "Sprites/Icon");
        if (!Scene::Load("Scenes/init")) {
            std::fprintf(stderr, "Marrowvale's content is missing: run ./play, which makes it.\n");
            return 1;
        }
        do RunFrames(world);
        while (!world.TryClose());  // false if the game still has to show an alert, for example that it cannot save
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Marrowvale cannot run: %s\n", error.what());
        return 1;
    }
}
