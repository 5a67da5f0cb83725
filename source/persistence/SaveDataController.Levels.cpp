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
    return slot ? slot->BestEndlessScore(MainController::Difficulty()) : 0;
}

void SaveDataController::RecordEndlessScore(int score) {
    SaveSlot* slot = ActiveSaveSlot();
    if (!slot) return;
    int& bestScore = slot->BestEndlessScore(MainController::Difficulty());
    bestScore = std::max(bestScore, score);
}

int SaveDataController::TotalCompletedLevels(Mode mode, Difficulty difficulty, int minStars) {
    const std::vector<SceneProgress>* levels = GetSceneProgresses(difficulty, mode);
    if (!levels) return 0;
    return static_cast<int>(std::count_if(levels->begin(), levels->end(), [&](const SceneProgress& level) {
        return level.isCompleted && level.stars >= minStars;
    }));
}

bool SaveDataController::isGameCompleted() {
    const SceneProgress* lastLevel = GetSceneProgress(Progress::LAST_REGULAR_LEVEL, Difficulty::Easy, Mode::Story);
    return lastLevel && lastLevel->levelIsDone;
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
void SaveDataController::NewLevelUnlocked(bool hasUnseenLevel) {
    if (Instance()) _instance->_newLevelUnlocked = hasUnseenLevel;
}
bool SaveDataController::gameIsJustCompleted() { return Instance() && _instance->_gameIsJustCompleted; }
void SaveDataController::gameIsJustCompleted(bool isCompleted) {
    if (Instance()) _instance->_gameIsJustCompleted = isCompleted;
}

// ---- a won battle

/// Records a won battle with its stars, and unlocks levels, recruits and quests. Does not write the slot to its file.
void SaveDataController::ChangeStarScores(const std::string& sceneName, int starAmt) {
    const Mode mode = MainController::Mode();
    const Difficulty difficulty = MainController::Difficulty();
    SceneProgress* progress = GetSceneProgress(sceneName, difficulty, mode);
    if (!progress) return;

    WonBattle wonBattle{.sceneName = sceneName, .mode = mode};
    if (mode == Mode::Challenge) {
        progress->stars = Progress::CHALLENGE_STARS;
    } else if (starAmt > progress->stars) {
        progress->stars = std::min(starAmt, Progress::STORY_STARS);
        wonBattle.newStars = progress->stars;  // the level's new total
    }

    gameIsJustCompleted(false);  // a listener of `onBattleWon` sets this if the win completes the story
    const bool wasWonAtThisDifficulty = progress->isCompleted;
    if (wasWonAtThisDifficulty) {
        _instance->onLevelCompleteAgain(progress->stars);
    } else {
        _instance->onLevelComplete(progress->stars);
        progress->isCompleted = true;
        wonBattle.isFirstWin = !progress->levelIsDone;  // not won at any other difficulty, either
        if (wonBattle.isFirstWin) _instance->RecordFirstWin(sceneName);
    }
    onBattleWon(wonBattle);

    if (const GameData* gameData = MainController::GameData()) {
        SaveSlot::Quests& quests = _instance->_unlockedQuests;
        Progress::CheckUnlockedRecruits(staticUnlockedRecruits, gameData->unitRecruits, sceneName);
        Progress::CheckUnlockedQuests(quests, gameData->quests, sceneName);
        // The goals of the new quests may have been reached by earlier wins.
        Progress::CompleteQuestsFromProgress(quests, gameData->quests, *ActiveSaveSlot());
        Progress::CheckCompletedQuests(quests, gameData->quests, sceneName, difficulty, mode, progress->stars);
        Progress::SortUnlockedQuests(quests, gameData->quests);
    }
}

/// Called when a level is won for the first time in this mode, no matter at which difficulty. Unlocks other levels, and
/// the entries in the books of units and enemies.
void SaveDataController::RecordFirstWin(const std::string& sceneName) {
    const Mode mode = MainController::Mode();
    // `levelIsDone` means: won at any difficulty. So all difficulties get the same value.
    for (Difficulty difficulty : Progress::DIFFICULTIES)
        if (SceneProgress* progress = GetSceneProgress(sceneName, difficulty, mode)) progress->levelIsDone = true;
    if (const GameData* data = MainController::GameData(); data && data->gameSettings)
        Progress::CheckLevelUnlock(*_activeSaveSlot, *data->gameSettings, sceneName);
    onRevealCollectionEntries(sceneName);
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
bool UsesGameCenter() { return Device::CurrentPlatform() == Device::Platform::IPhone; }

/// Signs the player in to the online service that has the leaderboards. An iPhone uses another service than all other
/// devices.
void AuthUser() {
    if (UsesGameCenter()) {
        if (auto* center = GameCenterManager::Instance()) center->AuthUser();
    } else if (auto* spawner = BaseGameServiceSpawner::Instance()) {
        spawner->Init();  // signs in if the player has allowed this
    }
}

/// Sends a score to a leaderboard, unless the score is 0.
void SubmitScore_R(const std::string& leaderboard, int score) {
    if (score <= 0) return;
    if (UsesGameCenter())
        GameServices::Current().ReportScore(score, leaderboard);
    else if (auto* services = BaseGameServiceManager::Instance())
        services->SubmitScore(leaderboard, score);
}
}  // namespace

/// Sends the best scores of the endless stage to the leaderboards. Each difficulty has its own leaderboard.
void SaveDataController::ReportScores() {
    AuthUser();  // signs the player in
    const SaveSlot& slot = *ActiveSaveSlot();
    const std::pair<const char*, int> leaderboardScores[] = {{LEADERBOARD_EASY, slot.scores},
                                                             {LEADERBOARD_MEDIUM, slot.scores_normal},
                                                             {LEADERBOARD_HARD, slot.scores_hard}};
    // SubmitScore_R leaves out scores of 0.
    for (const auto& [leaderboard, score] : leaderboardScores) SubmitScore_R(leaderboard, score);
}
