#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/Singleton.h"
#include "persistence/SaveSlot.h"
#include "records/SceneDataHandler.h"

/// Manages the saved game that is being played: loads it, records the player's progress, and writes it to its file.
/// There are three slots for saved games. Before one is chosen, queries about the player's progress return null, 0 or
/// empty lists.
class SaveDataController : public Singleton<SaveDataController> {
public:
    using Difficulty = SceneInfoData::Difficulty;
    using Mode = SceneInfoData::Mode;

    static constexpr int SLOTS = 3;
    static constexpr const char* GAME_SLOT = "GameSlot";  // a saved game's name is this text and a number from 1 to 3
    static constexpr const char* LEADERBOARD_EASY = "endless_easy";
    static constexpr const char* LEADERBOARD_MEDIUM = "endless_medium";
    static constexpr const char* LEADERBOARD_HARD = "endless_hard";

    // ---- slots (SaveDataController.cpp)
    /// Returns the name of a saved game, for example "GameSlot1". This game is stored in the file "GameSlot1.xml".
    static std::string SlotName(int slotIndex) { return GAME_SLOT + std::to_string(slotIndex); }
    /// Reads the saved game in this slot, but does not start it: `LoadGameData` does that. Returns null if the slot is
    /// empty or its file cannot be read.
    static std::shared_ptr<SaveSlot> GetLoadedGameData(int slotIndex);
    /// Returns the saved game in this slot as XML text, or an empty text if the slot is empty. If the last save could
    /// not be written to the file, returns the text of that save.
    static std::string SlotText(int slotIndex);
    /// Whether the slot's file is damaged or comes from a newer version of the game. Such a file is never overwritten,
    /// and no game can begin in its slot until the player deletes it.
    static bool SlotIsUnreadable(int slotIndex);
    /// Whether `xml` is a saved game that this version of the game can read. `slotIndex` is only used in error
    /// messages.
    static bool CanBeRead(const std::string& xml, int slotIndex);
    /// Deletes a slot. A file that cannot be read is renamed instead, since somebody may be able to repair it.
    static void DeleteSlot(int slotIndex);
    /// Updates the slot's lists of levels, because the game may have changed since the slot was saved. The player's
    /// results are kept.
    static void CheckSaveSlot(SaveSlot& slot);
    /// Lets the player continue the saved game `slot`. If `slot` is null, starts a new game. The new game has no file
    /// until it is saved.
    static void LoadGameData(std::shared_ptr<SaveSlot> slot, int slotIndex);
    /// Writes the active slot to its file, with the bought upgrades if `includeUpgrade` is true. Returns false if the
    /// file could not be written. The next save then tries again.
    static bool SaveGameData(bool includeUpgrade);
    /// Returns the saved game that is being played, or null before one is chosen.
    static SaveSlot* ActiveSaveSlot();
    /// Whether the active slot is a new game that has never been saved.
    static bool IsNew() { return Instance() && _instance->isNew; }
    static int selectedGameSlot();
    /// Fires when a saved game or a new game has been started. The menus then update themselves. `OnLoaded` fires
    /// directly afterwards.
    constinit inline static Event<const SaveSlot&> onSlotChosen;
    Event<SaveDataController*> OnLoaded;
    /// Fires before the slot is written to its file. Listeners store their data in the slot, the first argument. The
    /// second argument says whether the bought upgrades are saved, too.
    constinit inline static Event<SaveSlot&, bool> onSaving;
    /// Updates the books in which the player reads about units and enemies. They show only the entries that the won
    /// levels unlock.
    static void UpdateUnitEnemyCollection();
    /// Fires when the books in which the player reads about units and enemies must hide all their entries.
    constinit inline static Event<> onResetCollections;
    /// Fires with the name of a won level. The books about units and enemies then reveal the entries that this level
    /// unlocks.
    constinit inline static Event<const std::string&> onRevealCollectionEntries;

    // ---- levels (SaveDataController.Levels.cpp)
    /// Returns the player's progress in all levels, in this mode and at this difficulty. Returns null if no game has
    /// been started yet, or if the saved game has no such list.
    static std::vector<SceneProgress>* GetSceneProgresses(Difficulty difficulty, Mode mode);
    /// Returns the player's progress in one level, or null if there is no such level.
    static SceneProgress* GetSceneProgress(const std::string& sceneName, Difficulty difficulty, Mode mode);
    /// Returns how many stars the player has won in this level, in the current mode and difficulty.
    static int GetStarScores(const std::string& sceneName);
    /// Returns how many stars the player has won in the current level, in the current mode and difficulty.
    static int CurrentStarScores();
    /// Returns the player's best score at the current difficulty in the endless stage. In this stage, enemies come
    /// until the player loses.
    static int CurrentEndlessScores();
    static int EndlessHighscore() { return CurrentEndlessScores(); }
    /// Stores the score of a battle in the endless stage, where enemies come until the player loses. Only the best
    /// score at each difficulty is kept.
    static void RecordEndlessScore(int score);
    /// Counts the levels that were won in this mode and difficulty with at least `minStars` stars.
    static int TotalCompletedLevels(Mode mode, Difficulty difficulty, int minStars);
    /// Whether the player has won the level that ends the story.
    static bool isGameCompleted();
    /// Whether the level is unlocked in the current mode.
    static bool LevelIsUnlocked(const std::string& levelName);
    static bool LevelIsUnlocked(const std::string& levelName, Mode mode);
    static bool LevelIsEndless(const std::string& levelName);
    /// Sends the player's best scores in the endless stage to the leaderboards. In this stage, enemies come until the
    /// player loses.
    static void ReportScores();
    /// Records a won battle with its stars. Unlocks new levels, quests, and units that the player can hire. Does not
    /// write the slot to its file.
    static void ChangeStarScores(const std::string& sceneName, int starAmt);
    struct WonBattle {
        std::string sceneName;
        /// The level's new number of stars at the current difficulty if this win has increased it, otherwise 0. Always
        /// 0 in Challenge mode.
        int newStars = 0;
        bool isFirstWin = false;  // whether the level was won for the first time in this mode
        Mode mode = Mode::Story;
    };
    /// Fires when a won battle has been recorded, so that the world map can show it.
    constinit inline static Event<const WonBattle&> onBattleWon;
    /// Fires with the level's stars when a level is won for the first time in this mode and difficulty.
    Event<int> onLevelComplete;
    /// Fires with the level's stars when a level is won that was already won in this mode and difficulty.
    Event<int> onLevelCompleteAgain;
    /// Whether a new level is unlocked that the world map has not shown yet. The world map resets this.
    static bool NewLevelUnlocked();
    static void NewLevelUnlocked(bool hasUnseenLevel);
    /// Whether the last battle has completed the story, and the world map has not shown this yet. The world map resets
    /// this.
    static bool gameIsJustCompleted();
    static void gameIsJustCompleted(bool isCompleted);

    // ---- quests (from here on: SaveDataController.Unlocks.cpp)
    /// Returns the quests that the player has unlocked, in the order in which the quest panel shows them.
    static SaveSlot::Quests UnlockedQuests();
    /// Counts the quests that are new or have a reward to claim.
    static int NotifiableQuestCount();
    static const GameData::Quest* GetGameDataQuest(const std::string& id);
    static SaveSlot::UnlockedQuest* GetUnlockedQuest(const std::string& id);
    static void SeenQuest(const std::string& id);
    /// Marks a completed quest as claimed. The caller pays the reward.
    static void ClaimCompletedQuest(const std::string& id);

    // ---- units and recruits
    /// Returns the unit classes that the player's wins have unlocked in the book of units. He may still have to hire
    /// some of these units.
    static std::vector<PlayerClassType>& unlockedUnits();
    static GameData::UnitRecruit* GetUnlockedUnitRecruit(PlayerClassType classType);
    /// Whether the unit is unlocked. The player can then see the unit when he chooses his units for a battle, even if
    /// he must still hire it.
    static bool UnitIsUnlocked(PlayerClassType classType);
    /// Whether the player can take the unit into a battle, because he has hired it or because it needs no hiring.
    static bool UnitIsSummonable(PlayerClassType classType);

    // ---- triggers that work once in a slot
    /// Called when something happens that may have to be explained to the player, such as the death of a unit.
    /// `trigger` is the name of this event. Fires `onStaticTrigger`, unless the event has already been explained.
    static void UseStaticTrigger(const std::string& trigger);
    /// Stores that the event `trigger`, for example the first death of a unit, has been explained to the player.
    static void MarkStaticTriggerUsed(const std::string& trigger);
    /// Fires with the name of an event that has not been explained to the player yet, such as "Unit_Lost". Listeners
    /// can show a tutorial.
    inline static Event<const std::string&> onStaticTrigger;
    /// Asks the player to rate the game after winning one of the last levels, unless he was asked before. Returns
    /// whether he is asked.
    static bool PromptRatingUI(const std::string& levelDone);
    /// Updates the achievements for the levels won on Hard, and for the result in the level that ends the story.
    static void CheckHardcodedAchievements();

    void OnCreated() override;
    /// Called when the game goes to the background or returns. Tries again to write saved games that could not be
    /// written before.
    void OnPaused(bool) override;
    void OnDestroyed() override;

private:
    using Levels = std::vector<SceneData>;
    Levels& GetSceneData(Mode mode, Difficulty difficulty);

    void Load(std::shared_ptr<SaveSlot> slot, int slotIndex);
    std::shared_ptr<SaveSlot> CreateNewSaveSlot(int slotIndex);
    void Save(bool includeUpgrade);
    void WriteSlot(const SaveSlot& slot);
    /// Writes the saved games in `unsavedSlotTexts` to their files. Returns whether all of them could be written.
    bool WriteUnsavedSlots();
    /// Keeps the game from overwriting a file that the player has copied to this slot while the game was running. Such
    /// a file is moved to a free slot or renamed. Returns whether the slot can be written now.
    bool MoveForeignFileAway(int slotIndex);

    void InitLevelUnlock();
    void RecordFirstWin(const std::string& sceneName);

    void InitUnlockedQuests();
    /// Fills `staticUnlockedRecruits` with the units for hire (recruits) of the saved game. Each class of units gets
    /// only one entry, even if the saved game has several.
    void CheckUnlockedRecruits();
    static void SetStaticUnlockedRecruitOwned(PlayerClassType classType);
    void InitUnlockedRecruits();
    /// The units that the player can hire or has hired. The saved game contains the same records, not copies of them.
    inline static SaveSlot::Recruits staticUnlockedRecruits;

    // The game's levels in the order of the world map.
    Levels sceneDatas, sceneDatas_medium, sceneDatas_hard;
    Levels sceneDatas_ch, sceneDatas_medium_ch, sceneDatas_hard_ch;

    std::shared_ptr<SaveSlot> _activeSaveSlot;
    int _selectedGameSlot = 0;
    std::map<int, std::string> unsavedSlotTexts;    // by slot number: saved games still to be written to their files
    std::map<int, std::string> lastKnownFileTexts;  // by slot number: the file's text when last read or written
    bool isNew = false, hasLastSaveFailed = false;
    // Working copies. They are stored in the slot when it is saved.
    std::vector<std::string> usedStaticTrigger;
    SaveSlot::Quests _unlockedQuests;
    std::vector<PlayerClassType> _unlockedUnits;

    bool _newLevelUnlocked = false;
    bool _gameIsJustCompleted = false;

    DESCRIBE(SaveDataController, (CachedTransformObject), sceneDatas, _activeSaveSlot, _selectedGameSlot,
             usedStaticTrigger, _unlockedQuests, _unlockedUnits, _newLevelUnlocked, _gameIsJustCompleted, SaveGameData,
             NotifiableQuestCount, SeenQuest, ClaimCompletedQuest)
};
