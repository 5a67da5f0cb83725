#pragma once

#include <memory>
#include <string>
#include <vector>

#include "persistence/SaveSlot.h"
#include "records/GameData.h"
#include "records/SceneDataHandler.h"

/// The rules of getting on in the game: what a won level opens, what counts, what stands first. They know records only,
/// no scene and no files.
namespace Progress {

using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;

constexpr Mode MODES[] = {Mode::Story, Mode::Challenge};
constexpr Difficulty DIFFICULTIES[] = {Difficulty::Easy, Difficulty::Medium, Difficulty::Hard};
constexpr const char* LAST_REGULAR_LEVEL = "Level 12";
/// Winning that one opens all of these.
constexpr const char* SPECIAL_LEVELS[] = {"Level 13", "Level 14", "Level 15"};
bool IsSpecialLevel(std::string_view levelName);
constexpr int STORY_STARS = 3, CHALLENGE_STARS = 1, STARS_PER_LEVEL = STORY_STARS + CHALLENGE_STARS;
constexpr int MOST_COINS = 999;

// ---- levels
/// What the list of levels says of some stages.
std::vector<SceneData> GenerateNewSceneDatas(const std::vector<SceneInfoData::SceneInfo>& sceneInfos);
/// One entry for each level, which nobody has played; none if there are no levels.
SaveSlot::Progresses GenerateNewSceneProgresses(const std::vector<SceneData>& levels);
/// Brings stored progress in line with the game's levels, which may have changed since: new levels join, old ones go,
/// and the order and the texts are those of the game. What the player has reached stays.
void CheckSceneProgresses(SaveSlot::Progresses& progresses, const std::vector<SceneData>& levels);

/// Stars are counted from the first level on, or from the beginning if the story has no such level.
int AccumulatedStars(const SaveSlot& slot, const std::string& firstLevel);
int TotalActiveLevels(const SaveSlot& slot, const std::string& firstLevel);
/// The best stars of the story's last regular level, and one more for its challenge.
int LastRegularLevelScore(const SaveSlot& slot);

/// What the first win of a level opens: its challenge, the next level, and whatever the settings say.
void CheckLevelUnlock(SaveSlot& slot, const GameData::GameSettings& settings, const std::string& levelName);
/// Opens the first level, and all that follows from the levels won so far.
void InitLevelUnlock(SaveSlot& slot, const GameData::GameSettings& settings);

// ---- quests: what the slot has of them, by what the game knows
/// The first of that id, or none.
std::shared_ptr<SaveSlot::UnlockedQuest> GetUnlockedQuest(const SaveSlot::Quests& quests, const std::string& id);
/// Those of a slot that has just been read, with all that its levels have opened and completed since it was written.
SaveSlot::Quests InitUnlockedQuests(const SaveSlot& slot, const std::vector<GameData::Quest>& all);
/// A won level opens quests. New ones come to the front.
void CheckUnlockedQuests(SaveSlot::Quests& quests, const std::vector<GameData::Quest>& all,
                         const std::string& levelName);
/// What a quest asks for may have been reached before it was opened, there or on a harder difficulty.
void CheckEarnedQuests(SaveSlot::Quests& quests, const std::vector<GameData::Quest>& all, const SaveSlot& slot);
/// A won level may be what quests have asked for.
void CheckCompletedQuests(SaveSlot::Quests& quests, const std::vector<GameData::Quest>& all,
                          const std::string& levelName, Difficulty difficulty, Mode mode, int stars);
/// Those with a reward to fetch first, then the new ones, the open ones, and the claimed ones; in each group the later
/// quest of the game comes first. Quests that the game no longer has fall out.
void SortUnlockedQuests(SaveSlot::Quests& quests, const std::vector<GameData::Quest>& all);

// ---- recruits
/// Who costs nothing belongs to everybody.
bool IsOwnedByAll(const GameData::UnitRecruit& recruit);
/// The first entry of that class, or none.
std::shared_ptr<GameData::UnitRecruit> GetUnitRecruit(const SaveSlot::Recruits& recruits, PlayerClassType classType);
/// Adds to those of a slot that has just been read what its levels have opened and what belongs to everybody. Colours
/// are those of the game, and so are the prices of those who can still be hired.
void InitUnlockedRecruits(SaveSlot::Recruits& recruits, const SaveSlot& slot,
                          const std::vector<GameData::UnitRecruit>& all);
/// A won level opens recruits. The slot gets its own copies, which can be bought.
void CheckUnlockedRecruits(SaveSlot::Recruits& recruits, const std::vector<GameData::UnitRecruit>& all,
                           const std::string& levelName);

}  // namespace Progress
