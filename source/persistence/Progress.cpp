#include "persistence/Progress.h"

#include <algorithm>

#include "records/Helper.Lists.h"
#include "records/PlayerClassType.h"

namespace {
/// Returns -1 if there is no such list or level.
int IndexOf(const SaveSlot::Progresses& progresses, const std::string& sceneName) {
    const SceneProgress* found = SaveSlot::GetSceneProgress(progresses, sceneName);
    return found ? static_cast<int>(found - progresses->data()) : -1;
}

/// Whether the level has been won at any difficulty.
bool IsWon(const SceneProgress& level) { return level.isCompleted || level.levelIsDone; }
}  // namespace

namespace Progress {

// ---- levels

bool IsSpecialLevel(std::string_view levelName) {
    return std::find(std::begin(SPECIAL_LEVELS), std::end(SPECIAL_LEVELS), levelName) != std::end(SPECIAL_LEVELS);
}

std::vector<SceneData> GenerateNewSceneDatas(const std::vector<SceneInfoData::SceneInfo>& sceneInfos) {
    std::vector<SceneData> levels;
    for (const SceneInfoData::SceneInfo& stage : sceneInfos)
        levels.push_back({stage.sceneName, stage.sceneNameForDisplay, stage.description, stage.isEndless()});
    return levels;
}

SaveSlot::Progresses GenerateNewSceneProgresses(const std::vector<SceneData>& levels) {
    if (levels.empty()) return {};
    std::vector<SceneProgress> progresses;
    for (const SceneData& level : levels) {
        SceneProgress& progress = progresses.emplace_back();
        progress.sceneName = level.name;
        progress.sceneNameForDisplay = level.nameForDisplay;
        progress.description = level.description;
        progress.isEndless = level.isEndless;
    }
    return progresses;
}

void CheckSceneProgresses(SaveSlot::Progresses& progresses, const std::vector<SceneData>& levels) {
    if (levels.empty()) return;
    SaveSlot::Progresses current = GenerateNewSceneProgresses(levels);
    if (progresses) {
        for (SceneProgress& progress : *current) {
            // If a level has two entries, the later one counts.
            const auto stored = std::find_if(progresses->rbegin(), progresses->rend(), [&](const SceneProgress& other) {
                return other.sceneName == progress.sceneName;
            });
            if (stored == progresses->rend()) continue;
            static_cast<NakedSceneProgress&>(progress) = *stored;
            progress.isUnlocked = stored->isUnlocked;
        }
    }
    progresses = std::move(current);
}

int AccumulatedStars(const SaveSlot& slot, const std::string& firstLevel) {
    int total = 0;
    for (Mode mode : MODES) {
        const SaveSlot::Progresses& easy = slot.ProgressesOf(Difficulty::Easy, mode);
        if (!easy) continue;
        for (std::size_t i = std::max(0, IndexOf(easy, firstLevel)); i < easy->size(); ++i) {
            int stars = (*easy)[i].stars;
            for (Difficulty difficulty : {Difficulty::Medium, Difficulty::Hard}) {
                const SceneProgress* other =
                    SaveSlot::GetSceneProgress(slot.ProgressesOf(difficulty, mode), (*easy)[i].sceneName);
                if (other && other->stars > stars) stars = mode == Mode::Story ? other->stars : CHALLENGE_STARS;
            }
            total += stars;
        }
    }
    return total;
}

int TotalActiveLevels(const SaveSlot& slot, const std::string& firstLevel) {
    const int first = IndexOf(slot.sceneProgresses, firstLevel);
    if (first < 0) return 0;
    const std::vector<SceneProgress>& levels = *slot.sceneProgresses;
    const auto endless = std::count_if(levels.begin(), levels.end(), [](const auto& level) { return level.isEndless; });
    return static_cast<int>(levels.size()) - first - static_cast<int>(endless);
}

int LastRegularLevelScore(const SaveSlot& slot) {
    int stars = 0, challenge = 0;
    for (Difficulty difficulty : DIFFICULTIES) {
        const auto won = [&](Mode mode) {
            const auto* level = SaveSlot::GetSceneProgress(slot.ProgressesOf(difficulty, mode), LAST_REGULAR_LEVEL);
            return level && level->isCompleted ? level : nullptr;
        };
        if (const SceneProgress* level = won(Mode::Story)) stars = std::max(stars, level->stars);
        if (won(Mode::Challenge)) challenge = 1;
    }
    return stars + challenge;
}

void CheckLevelUnlock(SaveSlot& slot, const GameData::GameSettings& settings, const std::string& levelName) {
    if (SceneProgress* challenge = SaveSlot::GetSceneProgress(slot.sceneProgresses_ch, levelName))
        challenge->isUnlocked = true;
    const int won = IndexOf(slot.sceneProgresses, levelName);
    if (won >= 0 && won + 1 < static_cast<int>(slot.sceneProgresses->size()))
        (*slot.sceneProgresses)[won + 1].isUnlocked = true;
    if (!settings.unlockLevels) return;
    for (const auto& [level, unlockBy] : *settings.unlockLevels) {
        if (unlockBy != levelName) continue;
        if (SceneProgress* opened = SaveSlot::GetSceneProgress(slot.sceneProgresses, level)) opened->isUnlocked = true;
    }
}

void InitLevelUnlock(SaveSlot& slot, const GameData::GameSettings& settings) {
    const int first = IndexOf(slot.sceneProgresses, settings.unlockLevelFrom);
    if (!settings.useLevelUnlock || first < 0) return;
    std::vector<SceneProgress>& story = *slot.sceneProgresses;
    story[first].isUnlocked = true;

    bool hasGap = false;  // an unwon level was found; `completeLevels` does not apply to later ones
    for (int i = 0; i < static_cast<int>(story.size()); ++i) {
        if (!hasGap && i < static_cast<int>(settings.completeLevels.size()) && settings.completeLevels[i])
            story[i].isUnlocked = story[i].isCompleted = true;
        if (i < first) continue;
        if (IsWon(story[i]))
            CheckLevelUnlock(slot, settings, story[i].sceneName);
        else
            hasGap = true;
    }
}

// ---- quests

std::shared_ptr<SaveSlot::UnlockedQuest> GetUnlockedQuest(const SaveSlot::Quests& quests, const std::string& id) {
    const auto* quest = Helper::FirstWith(quests, &SaveSlot::UnlockedQuest::id, id);
    return quest ? *quest : nullptr;
}

void CheckUnlockedQuests(SaveSlot::Quests& quests, const std::vector<GameData::Quest>& all,
                         const std::string& levelName) {
    SaveSlot::Quests opened;
    for (const GameData::Quest& quest : all) {
        if (!quest.unlocked && quest.unlockByLevel != levelName) continue;
        if (GetUnlockedQuest(quests, quest.id)) continue;
        opened.push_back(std::make_shared<SaveSlot::UnlockedQuest>());
        opened.back()->id = quest.id;
    }
    quests.insert(quests.begin(), opened.begin(), opened.end());
}

void CheckCompletedQuests(SaveSlot::Quests& quests, const std::vector<GameData::Quest>& all,
                          const std::string& levelName, Difficulty difficulty, Mode mode, int stars) {
    for (const GameData::Quest& quest : all) {
        if (quest.targetLevel != levelName || quest.levelMode != mode) continue;
        if (difficulty < quest.levelDiff || stars < quest.starsReq) continue;
        if (const auto unlocked = GetUnlockedQuest(quests, quest.id)) unlocked->completed = true;
    }
}

SaveSlot::Quests InitUnlockedQuests(const SaveSlot& slot, const std::vector<GameData::Quest>& all) {
    SaveSlot::Quests quests = slot.unlockedQuests.value_or(SaveSlot::Quests());
    std::erase_if(quests, [](const auto& quest) { return quest->id.empty(); });
    if (slot.sceneProgresses)
        for (const SceneProgress& level : *slot.sceneProgresses)
            if (IsWon(level)) CheckUnlockedQuests(quests, all, level.sceneName);
    CheckEarnedQuests(quests, all, slot);
    SortUnlockedQuests(quests, all);
    return quests;
}

void CheckEarnedQuests(SaveSlot::Quests& quests, const std::vector<GameData::Quest>& all, const SaveSlot& slot) {
    for (const GameData::Quest& quest : all) {
        const auto unlocked = GetUnlockedQuest(quests, quest.id);
        if (!unlocked) continue;
        const bool isEarned = std::ranges::any_of(DIFFICULTIES, [&](Difficulty difficulty) {
            const SceneProgress* target =
                SaveSlot::GetSceneProgress(slot.ProgressesOf(difficulty, quest.levelMode), quest.targetLevel);
            return difficulty >= quest.levelDiff && target && target->isCompleted && target->stars >= quest.starsReq;
        });
        if (quest.completed || isEarned) unlocked->completed = true;
    }
}

void SortUnlockedQuests(SaveSlot::Quests& quests, const std::vector<GameData::Quest>& all) {
    SaveSlot::Quests sorted;
    for (auto quest = all.rbegin(); quest != all.rend(); ++quest)
        if (auto unlocked = GetUnlockedQuest(quests, quest->id)) sorted.push_back(std::move(unlocked));
    const auto group = [](const std::shared_ptr<SaveSlot::UnlockedQuest>& quest) {
        if (quest->completed) return quest->claimed ? 3 : 0;
        return quest->isSeen ? 2 : 1;
    };
    std::stable_sort(sorted.begin(), sorted.end(),
                     [&](const auto& one, const auto& other) { return group(one) < group(other); });
    quests = std::move(sorted);
}

// ---- recruits

bool IsOwnedByAll(const GameData::UnitRecruit& recruit) { return recruit.price <= 0; }

std::shared_ptr<GameData::UnitRecruit> GetUnitRecruit(const SaveSlot::Recruits& recruits, PlayerClassType classType) {
    const auto* recruit = Helper::FirstWith(recruits, &GameData::UnitRecruit::classType, classType);
    return recruit ? *recruit : nullptr;
}

void CheckUnlockedRecruits(SaveSlot::Recruits& recruits, const std::vector<GameData::UnitRecruit>& all,
                           const std::string& levelName) {
    for (const GameData::UnitRecruit& recruit : all)
        if ((recruit.unlocked || recruit.unlockedBy == levelName) && !GetUnitRecruit(recruits, recruit.classType))
            recruits.push_back(std::make_shared<GameData::UnitRecruit>(recruit));
}

void InitUnlockedRecruits(SaveSlot::Recruits& recruits, const SaveSlot& slot,
                          const std::vector<GameData::UnitRecruit>& all) {
    for (Difficulty difficulty : DIFFICULTIES)
        for (Mode mode : MODES)
            if (const SaveSlot::Progresses& levels = slot.ProgressesOf(difficulty, mode))
                for (const SceneProgress& level : *levels)
                    if (level.isCompleted) CheckUnlockedRecruits(recruits, all, level.sceneName);

    for (const GameData::UnitRecruit& recruit : all) {
        auto unlocked = GetUnitRecruit(recruits, recruit.classType);
        if (!unlocked && IsOwnedByAll(recruit))
            unlocked = recruits.emplace_back(std::make_shared<GameData::UnitRecruit>(recruit));
        if (!unlocked) continue;
        unlocked->textColorTint = recruit.textColorTint;
        // A hired unit keeps the price that was paid for it. A price of 0 cannot be right and is replaced.
        if (!unlocked->owned || unlocked->price <= 0) unlocked->price = recruit.price;
        if (IsOwnedByAll(recruit)) unlocked->owned = true;
    }
}

}  // namespace Progress
