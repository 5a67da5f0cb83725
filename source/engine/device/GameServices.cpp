/*
 * Answers requests for sign-in, achievements, scores and saved games, either by refusing them or
 * from maps kept in memory. Each request settles its result at once, but hands the callback to
 * `Device::RunOnMainThread`, so the caller's own code goes on before the answer arrives. The
 * queued functions hold copies of the results and no pointer to the services, so they stay valid
 * if `SetCurrent` destroys the object in the meantime.
 */
#include "engine/device/GameServices.h"

#include <algorithm>

#include "engine/data/Log.h"
#include "engine/device/Alert.h"
#include "engine/device/Device.h"

namespace {
constexpr const char* SERVICES_TITLE = "Game Services";
constexpr const char* NO_SERVICES_MESSAGE = "This computer has no game services.\nNobody is signed in.";

std::unique_ptr<GameServices> currentServices;

// An empty callback is dropped here, because calling an empty `std::function` would throw.
void CallLaterWithResult(GameServices::ResultCallback callback, bool success) {
    if (callback) Device::RunOnMainThread([callback = std::move(callback), success] { callback(success); });
}
}  // namespace

// The reference is valid only until the next `SetCurrent`, so callers should not store it.
GameServices& GameServices::Current() {
    if (!currentServices) currentServices = std::make_unique<NoGameServices>();
    return *currentServices;
}
void GameServices::SetCurrent(std::unique_ptr<GameServices> newServices) { currentServices = std::move(newServices); }

// ---- NoGameServices

void NoGameServices::SignIn(ResultCallback onDone) {
    Log::Info("Nobody can sign in: this computer has no game services");
    CallLaterWithResult(std::move(onDone), /*success=*/false);
}
void NoGameServices::ExplainFailure() { Alert::ShowMessage(SERVICES_TITLE, NO_SERVICES_MESSAGE); }
void NoGameServices::LoadAchievements(std::function<void(std::vector<std::string>)> onLoaded) {
    // The callback has no success flag, so a failure looks the same as a player without
    // achievements.
    if (onLoaded) Device::RunOnMainThread([onLoaded = std::move(onLoaded)] { onLoaded({}); });
}
void NoGameServices::ReportProgress(std::string, float, ResultCallback onDone) {
    CallLaterWithResult(std::move(onDone), /*success=*/false);
}
void NoGameServices::ReportScore(std::int64_t, std::string, ResultCallback onDone) {
    CallLaterWithResult(std::move(onDone), /*success=*/false);
}
void NoGameServices::ShowAchievements() { ExplainFailure(); }
void NoGameServices::ShowLeaderboards() { ExplainFailure(); }
void NoGameServices::OpenSave(std::string, ResultCallback onDone) {
    CallLaterWithResult(std::move(onDone), /*success=*/false);
}
void NoGameServices::WriteSave(CloudSave, ResultCallback onDone) {
    CallLaterWithResult(std::move(onDone), /*success=*/false);
}
void NoGameServices::ReadSave(std::string, std::function<void(bool, std::string)> onRead) {
    if (onRead) Device::RunOnMainThread([onRead = std::move(onRead)] { onRead(false, {}); });
}

// ---- MemoryGameServices

void MemoryGameServices::SignIn(ResultCallback onDone) {
    // A failed attempt also signs out a player who was signed in before.
    signedIn = isReachable;
    CallLaterWithResult(std::move(onDone), signedIn);
}

void MemoryGameServices::LoadAchievements(std::function<void(std::vector<std::string>)> onLoaded) {
    std::vector<std::string> names;
    // Does not depend on `isReachable`: a player who has signed in still gets the names after it
    // becomes false.
    if (signedIn)
        for (const auto& [name, percent] : progress) names.push_back(name);
    if (onLoaded)
        Device::RunOnMainThread([onLoaded = std::move(onLoaded), names = std::move(names)] { onLoaded(names); });
}

void MemoryGameServices::ReportProgress(std::string achievement, float percent, ResultCallback onDone) {
    const bool success = isReachable && signedIn;
    // Progress never falls: a new entry starts at 0, so reports of 40 and then 25 leave 40.
    if (success) progress[achievement] = std::max(progress[achievement], percent);
    CallLaterWithResult(std::move(onDone), success);
}

void MemoryGameServices::ReportScore(std::int64_t score, std::string leaderboard, ResultCallback onDone) {
    const bool success = isReachable && signedIn;
    if (success) scores.emplace_back(std::move(leaderboard), score);
    CallLaterWithResult(std::move(onDone), success);
}

void MemoryGameServices::OpenSave(std::string name, ResultCallback onDone) {
    const bool success = isReachable && signedIn;
    // Creates the entry if it is missing. The data of an existing one stays as it is.
    if (success) saves[name].name = name;
    CallLaterWithResult(std::move(onDone), success);
}

void MemoryGameServices::WriteSave(CloudSave save, ResultCallback onDone) {
    const bool success = isReachable && signedIn;
    // `std::move` is only a cast, so `save.name` is still intact when the key is looked up.
    if (success) saves[save.name] = std::move(save);
    CallLaterWithResult(std::move(onDone), success);
}

/// Passes the saved game to `onRead` in a later frame. Fails if nobody is signed in, if there is no such save, or if a
/// test has set `isReachable` to false.
void MemoryGameServices::ReadSave(std::string name, std::function<void(bool, std::string)> onRead) {
    const auto found = saves.find(name);
    const bool success = isReachable && signedIn && found != saves.end();
    // Copied now, so a `WriteSave` before the callback runs does not change the answer. `found`
    // may be read only on success, which rules out `end()`.
    std::string data = success ? found->second.data : std::string();
    if (onRead)
        Device::RunOnMainThread(
            [onRead = std::move(onRead), success, data = std::move(data)] { onRead(success, data); });
}
