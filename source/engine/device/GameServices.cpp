#include "engine/device/GameServices.h"

#include <algorithm>

#include "engine/data/Log.h"
#include "engine/device/Alert.h"
#include "engine/device/Device.h"

namespace {
constexpr const char* SERVICES = "Game Services";
constexpr const char* NONE_HERE = "This computer has no game services.\nNobody is signed in.";

std::unique_ptr<GameServices> services;

void Answer(GameServices::Done then, bool success) {
    if (then) Device::Tell([then = std::move(then), success] { then(success); });
}
}  // namespace

GameServices& GameServices::Current() {
    if (!services) services = std::make_unique<NoGameServices>();
    return *services;
}
void GameServices::Use(std::unique_ptr<GameServices> others) { services = std::move(others); }

// ---- NoGameServices

void NoGameServices::SignIn(Done then) {
    Log::Info("Nobody can sign in: this computer has no game services");
    Answer(std::move(then), false);
}
void NoGameServices::ExplainFailure() { Alert::Notice(SERVICES, NONE_HERE); }
void NoGameServices::LoadAchievements(std::function<void(std::vector<std::string>)> then) {
    if (then) Device::Tell([then = std::move(then)] { then({}); });
}
void NoGameServices::ReportProgress(std::string, float, Done then) { Answer(std::move(then), false); }
void NoGameServices::ReportScore(std::int64_t, std::string, Done then) { Answer(std::move(then), false); }
void NoGameServices::ShowAchievements() { ExplainFailure(); }
void NoGameServices::ShowLeaderboards() { ExplainFailure(); }
void NoGameServices::OpenSave(std::string, Done then) { Answer(std::move(then), false); }
void NoGameServices::WriteSave(CloudSave, Done then) { Answer(std::move(then), false); }
void NoGameServices::ReadSave(std::string, std::function<void(bool, std::string)> then) {
    if (then) Device::Tell([then = std::move(then)] { then(false, {}); });
}

// ---- MemoryGameServices

void MemoryGameServices::SignIn(Done then) {
    signedIn = reachable;
    Answer(std::move(then), signedIn);
}

void MemoryGameServices::LoadAchievements(std::function<void(std::vector<std::string>)> then) {
    std::vector<std::string> names;
    if (signedIn)
        for (const auto& [name, percent] : progress) names.push_back(name);
    if (then) Device::Tell([then = std::move(then), names = std::move(names)] { then(names); });
}

void MemoryGameServices::ReportProgress(std::string achievement, float percent, Done then) {
    const bool success = reachable && signedIn;
    if (success) progress[achievement] = std::max(progress[achievement], percent);
    Answer(std::move(then), success);
}

void MemoryGameServices::ReportScore(std::int64_t score, std::string leaderboard, Done then) {
    const bool success = reachable && signedIn;
    if (success) scores.emplace_back(std::move(leaderboard), score);
    Answer(std::move(then), success);
}

void MemoryGameServices::OpenSave(std::string name, Done then) {
    const bool success = reachable && signedIn;
    if (success) saves[name].name = name;
    Answer(std::move(then), success);
}

void MemoryGameServices::WriteSave(CloudSave save, Done then) {
    const bool success = reachable && signedIn;
    if (success) saves[save.name] = std::move(save);
    Answer(std::move(then), success);
}

void MemoryGameServices::ReadSave(std::string name, std::function<void(bool, std::string)> then) {
    const auto found = saves.find(name);
    const bool success = reachable && signedIn && found != saves.end();
    std::string data = success ? found->second.data : std::string();
    if (then) Device::Tell([then = std::move(then), success, data = std::move(data)] { then(success, data); });
}
