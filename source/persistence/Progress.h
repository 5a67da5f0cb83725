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
constexpr const char* LAST_REGULAR_LEVEL = "Level 12";  // the last level of the story
/// Additional levels after the end of the story. Winning LAST_REGULAR_LEVEL unlocks all of them.
constexpr const char* SPECIAL_LEVELS[] = {"Level 13", "Level 14", "Level 15"};
bool IsSpecialLevel(std::string_view levelName);
constexpr int STORY_STARS = 3, CHALLENGE_STARS = 1, STARS_PER_LEVEL = STORY_STARS + CHALLENGE_STARS;
constexpr int MAX_COINS = 999;

// ---- levels
/// Returns the list of the game's levels: the name, title and description of each. `isEndless` is true for levels in
/// which enemies come until the player loses.
std::vector<SceneData> GenerateNewSceneDatas(const std::vector<SceneInfoData::SceneInfo>& sceneInfos);
/// Returns a list with an unplayed entry for each level, or `std::nullopt` if there are no levels.
SaveSlot::Progresses GenerateNewSceneProgresses(const std::vector<SceneData>& levels);
/// Updates `savedList`, the player's progress in a saved game, to the levels that the game has now. Adds new levels,
/// and removes levels that no longer exist. The player's results in all other levels are kept.
void CheckSceneProgresses(SaveSlot::Progresses& savedList, const std::vector<SceneData>& levels);

/// Adds up the player's stars in all levels from `firstLevel` on, in Story mode and Challenge mode. If he has won a
/// level at several difficulties, only the best result in each mode counts.
int AccumulatedStars(const SaveSlot& slot, const std::string& firstLevel);
/// Counts the levels that can give stars: all from `firstLevel` on, except endless levels, in which enemies come until
/// the player loses. Returns 0 if `firstLevel` does not exist.
int TotalActiveLevels(const SaveSlot& slot, const std::string& firstLevel);
/// Returns the player's best number of stars in the last level of the story. Adds one star if he has also won this
/// level in Challenge mode.
int LastRegularLevelScore(const SaveSlot& slot);

/// Unlocks what the player can play after winning this level: the same level in Challenge mode, the next level, and the
/// levels that `settings.unlockLevels` lists for this win.
void CheckLevelUnlock(SaveSlot& slot, const GameData::GameSettings& settings, const std::string& levelName);
/// Unlocks the first level, and all levels that the player's wins unlock.
void InitLevelUnlock(SaveSlot& slot, const GameData::GameSettings& settings);

// ---- quests: `unlockedQuests` are those of the slot, `gameQuests` all quests of the game
/// Returns the first quest with this id, or null.
std::shared_ptr<SaveSlot::UnlockedQuest> GetUnlockedQuest(const SaveSlot::Quests& unlockedQuests,
                                                          const std::string& id);
/// Returns the quests of a saved game that has just been loaded. The list also contains new quests of the game if the
/// player's wins unlock them. If the player has already reached the goal of a quest, the quest is marked as completed.
SaveSlot::Quests InitUnlockedQuests(const SaveSlot& slot, const std::vector<GameData::Quest>& gameQuests);
/// Adds the quests that are unlocked by winning this level, and those that are always unlocked. New quests come first
/// in the list.
void CheckUnlockedQuests(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests,
                         const std::string& levelName);
/// Marks unlocked quests as completed if the player has already won their target levels, with enough stars and at the
/// required difficulty or a harder one.
void CompleteQuestsFromProgress(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests,
                                const SaveSlot& slot);
/// Called when the player has won a level. Marks the quests that asked for this win as completed. Each quest requires a
/// mode, a minimum difficulty and a minimum number of stars.
void CheckCompletedQuests(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests,
                          const std::string& levelName, Difficulty difficulty, Mode mode, int stars);
/// Sorts the quests into four groups: those with a reward to claim, those that the player has not seen yet, other open
/// quests, and those whose reward has been claimed. Within each group, the order is the reverse of `gameQuests`.
/// Removes quests that `gameQuests` does not contain.
void SortUnlockedQuests(SaveSlot::Quests& unlockedQuests, const std::vector<GameData::Quest>& gameQuests);

// ---- recruits
/// Whether the unit costs nothing, so that every player owns it.
bool IsOwnedFromStart(const GameData::UnitRecruit& recruit);
/// Returns the recruit (a unit that can be hired) of this class, or null if the list does not contain it.
std::shared_ptr<GameData::UnitRecruit> GetUnitRecruit(const SaveSlot::Recruits& unlockedRecruits,
                                                      PlayerClassType classType);
/// Updates the units for hire (recruits) in a saved game that has just been loaded. Adds units that the player's wins
/// unlock, and units that cost nothing. Prices come from `gameRecruits`, but a unit that the player has paid for keeps
/// its old price.
void InitUnlockedRecruits(SaveSlot::Recruits& unlockedRecruits, const SaveSlot& slot,
                          const std::vector<GameData::UnitRecruit>& gameRecruits);
/// Adds the units for hire (recruits) that winning this level unlocks, and those that are always unlocked. The list
/// receives copies of the records in `gameRecruits`.
void CheckUnlockedRecruits(SaveSlot::Recruits& unlockedRecruits, const std::vector<GameData::UnitRecruit>& gameRecruits,
                           const std::string& levelName);

}  // namespace Progress
