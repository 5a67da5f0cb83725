#pragma once

#include <memory>
#include <string>
#include <vector>

#include "persistence/SaveSlot.h"
#include "records/GameData.h"
#include "records/SceneDataHandler.h"

/// The rules of progress in the game: what a won level unlocks, how stars are counted, how quests are sorted. These
/// functions work on records only, without scenes or files.
namespace Progress {

using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;

constexpr Mode MODES[] = {Mode::Story, Mode::Challenge};
constexpr Difficulty DIFFICULTIES[] = {Difficulty::Easy, Difficulty::Medium, Difficulty::Hard};
constexpr const char* LAST_REGULAR_LEVEL = "Level 12";
/// Winning the last regular level unlocks all of these.
constexpr const char* SPECIAL_LEVELS[] = {"Level 13", "Level 14", "Level 15"};
bool IsSpecialLevel(std::string_view levelName);
constexpr int STORY_STARS = 3, CHALLENGE_STARS = 1, STARS_PER_LEVEL = STORY_STARS + CHALLENGE_STARS;
constexpr int MAX_COINS = 999;

// ---- levels
/// Creates the list of levels from the stages.
std::vector<SceneData> GenerateNewSceneDatas(const std::vector<SceneInfoData::SceneInfo>& sceneInfos);
/// Returns an unplayed entry for each level, or no list if there are no levels.
SaveSlot::Progresses GenerateNewSceneProgresses(const std::vector<SceneData>& levels);
/// Matches a stored list of results to the game's present levels: adds new levels, removes old ones, and takes the
/// order and the texts from the game. The player's results are kept.
void CheckSceneProgresses(SaveSlot::Progresses& progresses, const std::vector<SceneData>& levels);

/// Adds up the best stars of each level over all difficulties, in both modes. Counts from `firstLevel` on, or from the
/// beginning if there is no such level.
int AccumulatedStars(const SaveSlot& slot, const std::string& firstLevel);
/// Counts the levels from `firstLevel` on, without endless ones. Returns 0 if there is no such level.
int TotalActiveLevels(const SaveSlot& slot, const std::string& firstLevel);
/// Returns the best stars of the last regular level, plus one if its challenge has been won.
int LastRegularLevelScore(const SaveSlot& slot);

/// Unlocks the levels that the first win of a level opens: its challenge, the next level, and those in the settings.
void CheckLevelUnlock(SaveSlot& slot, const GameData::GameSettings& settings, const std::string& levelName);
/// Unlocks the first level, and all levels that the levels won so far have opened.
void InitLevelUnlock(SaveSlot& slot, const GameData::GameSettings& settings);

// ---- quests: `unlockedQuests` are those of the slot, `gameQuests` all quests of the game
/// Returns the first quest with this id, or null.
std::shared_ptr<SaveSlot::UnlockedQuest> GetUnlockedQuest(const SaveSlot::Quests& unlockedQuests,
                                                          const std::string& id);
/// Returns the quests of a slot that has just been loaded. The game may have new quests since then, so this also adds
/// the quests that the slot's won levels unlock, and marks all quests as completed whose goals have been reached.
SaveSlot::Quests InitUnlockedQuests(const SaveSlot& slot, const std::vector<GameData::Quest>& gameQuests);
/// Adds the quests that winning this level unlocks, at the front of the list.
void CheckUnlockedQuests(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests,
                         const std::string& levelName);
/// Marks unlocked quests as completed if the slot's results already reach their goals, at the required difficulty or a
/// harder one.
void CompleteQuestsFromProgress(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests,
                                const SaveSlot& slot);
/// Marks the quests as completed whose goals are reached by this win.
void CheckCompletedQuests(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests,
                          const std::string& levelName, Difficulty difficulty, Mode mode, int stars);
/// Sorts the quests: first those with a reward to claim, then new, open and claimed ones. Within each group the later
/// quest of the game data comes first. Removes quests that the game no longer has.
void SortUnlockedQuests(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests);

// ---- recruits
/// Whether the unit costs nothing, so that every player owns it.
bool IsOwnedFromStart(const GameData::UnitRecruit& recruit);
/// Returns the first entry of this class, or null.
std::shared_ptr<GameData::UnitRecruit> GetUnitRecruit(const SaveSlot::Recruits& unlockedRecruits,
                                                      PlayerClassType classType);
/// Updates the recruits of a slot that has just been loaded: adds those that its won levels unlock, and those that
/// every player owns. Colours are taken from the game, and so are the prices of units that have not been hired.
void InitUnlockedRecruits(SaveSlot::Recruits& unlockedRecruits, const SaveSlot& slot,
                          const std::vector<GameData::UnitRecruit>& gameRecruits);
/// Adds the recruits that winning this level unlocks. The slot gets copies of its own, which store whether the unit has
/// been hired.
void CheckUnlockedRecruits(SaveSlot::Recruits& unlockedRecruits, const std::vector<GameData::UnitRecruit>& gameRecruits,
                           const std::string& levelName);

}  // namespace Progress
