#include <algorithm>

#include "core/MainController.h"
#include "engine/device/Device.h"
#include "engine/device/GameServices.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"
#include "services/BaseGameServiceManager.h"
#include "services/BaseGameServiceSpawner.h"
#include "services/GameCenterManager.h"

// ---- queries

std::vector<SceneProgress>* SaveDataController::GetSceneProgresses(Difficulty difficulty, Mode mode) {
    SaveSlot* slot = ActiveSaveSlot();
    SaveSlot::Progresses* progresses = slot ? &slot->ProgressesOf(difficulty, mode) : nullptr;
    return progresses && *progresses ? &**progresses : nullptr;
}

SceneProgress* SaveDataController::GetSceneProgress(const std::string& sceneName, Difficulty difficulty, Mode mode) {
    SaveSlot* slot = ActiveSaveSlot();
    return slot ? SaveSlot::GetSceneProgress(slot->ProgressesOf(difficulty, mode), sceneName) : nullptr;
}

int SaveDataController::GetStarScores(const std::string& sceneName) {
    const SceneProgress* progress = GetSceneProgress(sceneName, MainController::Difficulty(), MainController::Mode());
    return progress ? progress->stars : 0;
}

int SaveDataController::CurrentStarScores() { return GetStarScores(MainController::NextStageName()); }

int SaveDataController::CurrentEndlessScores() {
    SaveSlot* slot = ActiveSaveSlot();
    return slot ? slot->ScoresOf(MainController::Difficulty()) : 0;
}

void SaveDataController::KeepEndlessScore(int score) {
    SaveSlot* slot = ActiveSaveSlot();
    if (!slot) return;
    int& best = slot->ScoresOf(MainController::Difficulty());
    best = std::max(best, score);
}

int SaveDataController::TotalCompletedLevels(Mode mode, Difficulty diff, int starCountCheck) {
    const std::vector<SceneProgress>* levels = GetSceneProgresses(diff, mode);
    if (!levels) return 0;
    return static_cast<int>(std::count_if(levels->begin(), levels->end(), [&](const SceneProgress& level) {
        return level.isCompleted && level.stars >= starCountCheck;
    }));
}

bool SaveDataController::isGameCompleted() {
    const SceneProgress* last = GetSceneProgress(Progress::LAST_REGULAR_LEVEL, Difficulty::Easy, Mode::Story);
    return last && last->levelIsDone;
}

bool SaveDataController::LevelIsUnlocked(const std::string& levelName) {
    return LevelIsUnlocked(levelName, MainController::Mode());
}

bool SaveDataController::LevelIsUnlocked(const std::string& levelName, Mode mode) {
    const GameData* data = MainController::GameData();
    if (!data || !data->gameSettings || !data->gameSettings->useLevelUnlock) return true;
    const SceneProgress* level = GetSceneProgress(levelName, Difficulty::Easy, mode);
    return level && level->isUnlocked;
}

bool SaveDataController::LevelIsEndless(const std::string& levelName) {
    const SceneProgress* level = GetSceneProgress(levelName, Difficulty::Easy, Mode::Story);
    return level && level->isEndless;
}

bool SaveDataController::NewLevelUnlocked() { return Instance() && _instance->_newLevelUnlocked; }
void SaveDataController::NewLevelUnlocked(bool unlocked) {
    if (Instance()) _instance->_newLevelUnlocked = unlocked;
}
bool SaveDataController::gameIsJustCompleted() { return Instance() && _instance->_gameIsJustCompleted; }
void SaveDataController::gameIsJustCompleted(bool completed) {
    if (Instance()) _instance->_gameIsJustCompleted = completed;
}

// ---- a won battle

void SaveDataController::ChangeStarScores(const std::string& sceneName, int starAmt) {
    const Mode mode = MainController::Mode();
    const Difficulty difficulty = MainController::Difficulty();
    SceneProgress* progress = GetSceneProgress(sceneName, difficulty, mode);
    if (!progress) return;

    Win win{.sceneName = sceneName, .mode = mode};
    if (mode == Mode::Challenge) {
        progress->stars = Progress::CHALLENGE_STARS;
    } else if (starAmt > progress->stars) {
        progress->stars = std::min(starAmt, Progress::STORY_STARS);
        win.newStars = progress->stars;
    }

    gameIsJustCompleted(false);
    if (progress->isCompleted) {
        _instance->onLevelCompleteAgain(progress->stars);
    } else {
        _instance->onLevelComplete(progress->stars);
        progress->isCompleted = true;
        win.isFirst = !progress->levelIsDone;
        if (win.isFirst) _instance->WinForTheFirstTime(sceneName);
    }
    onWin(win);

    if (const GameData* data = MainController::GameData()) {
        SaveSlot::Quests& quests = _instance->_unlockedQuests;
        Progress::CheckUnlockedRecruits(staticUnlockedRecruits, data->unitRecruits, sceneName);
        Progress::CheckUnlockedQuests(quests, data->quests, sceneName);
        Progress::CheckEarnedQuests(quests, data->quests, *ActiveSaveSlot());
        Progress::CheckCompletedQuests(quests, data->quests, sceneName, difficulty, mode, progress->stars);
        Progress::SortUnlockedQuests(quests, data->quests);
    }
}

void SaveDataController::WinForTheFirstTime(const std::string& sceneName) {
    const Mode mode = MainController::Mode();
    for (Difficulty difficulty : Progress::DIFFICULTIES)
        if (SceneProgress* progress = GetSceneProgress(sceneName, difficulty, mode)) progress->levelIsDone = true;
    if (const GameData* data = MainController::GameData(); data && data->gameSettings)
        Progress::CheckLevelUnlock(*_activeSaveSlot, *data->gameSettings, sceneName);
    onCompletedLevel(sceneName);
}

void SaveDataController::InitLevelUnlock() {
    GameData* data = MainController::GameData();
    if (!data) return;
    if (!data->gameSettings) data->InitGameSettings();
    if (!data->gameSettings->unlockLevels) data->gameSettings->SetupUnlockLevels();
    Progress::InitLevelUnlock(*_activeSaveSlot, *data->gameSettings);
}

// ---- the leaderboards of the endless stage

namespace {
bool IsPhoneWithSocialService() { return Device::CurrentPlatform() == Device::Platform::IPhone; }

void AuthUser() {
    if (IsPhoneWithSocialService()) {
        if (auto* center = GameCenterManager::Instance()) center->AuthUser();
    } else if (auto* spawner = BaseGameServiceSpawner::Instance()) {
        spawner->Init();
    }
}

void SubmitScore_R(const std::string& leaderboard, int score) {
    if (score <= 0) return;
    if (IsPhoneWithSocialService())
        GameServices::Current().ReportScore(score, leaderboard);
    else if (auto* services = BaseGameServiceManager::Instance())
        services->SubmitScore(leaderboard, score);
}
}  // namespace

void SaveDataController::ReportScores() {
    AuthUser();
    const SaveSlot& slot = *ActiveSaveSlot();
    const std::pair<const char*, int> boards[] = {{LEADERBOARD_EASY, slot.scores},
                                                  {LEADERBOARD_MEDIUM, slot.scores_normal},
                                                  {LEADERBOARD_HARD, slot.scores_hard}};
    for (const auto& [leaderboard, score] : boards) SubmitScore_R(leaderboard, score);
}
