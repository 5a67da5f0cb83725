#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/Singleton.h"
#include "persistence/SaveSlot.h"
#include "records/SceneDataHandler.h"

/// Manages the saved game that is being played: loads it, records the player's progress, and writes it when a screen or
/// the battle calls for it. All queries about the player's progress go through this class. Before a slot is chosen they
/// return null, 0 or empty lists.
class SaveDataController : public Singleton<SaveDataController> {
public:
    using Difficulty = SceneInfoData::Difficulty;
    using Mode = SceneInfoData::Mode;

    static constexpr int SLOTS = 3;
    static constexpr const char* GAME_SLOT = "GameSlot";  // followed by the slot's number, from 1 to 3
    static constexpr const char* LEADERBOARD_EASY = "endless_easy";
    static constexpr const char* LEADERBOARD_MEDIUM = "endless_medium";
    static constexpr const char* LEADERBOARD_HARD = "endless_hard";

    // ---- slots (SaveDataController.cpp)
    /// Returns a name such as "GameSlot1". The slot's file is named like this, with ".xml" added.
    static std::string SlotName(int slotIndex) { return GAME_SLOT + std::to_string(slotIndex); }
    /// Reads a slot without making it active. Returns null if the slot is empty or its file cannot be read.
    static std::shared_ptr<SaveSlot> GetLoadedGameData(int slotIndex);
    /// Returns the saved game as text: a version that could not be written yet, or else the content of the slot's file.
    /// Empty if there is neither.
    static std::string SlotText(int slotIndex);
    /// Whether the slot's file is damaged or comes from a newer version of the game. Such a file is never overwritten,
    /// and no game can begin in its slot until the player deletes it.
    static bool SlotIsUnreadable(int slotIndex);
    /// Whether the game could read this text if it were the slot's file.
    static bool CanBeRead(const std::string& xml, int slotIndex);
    /// Deletes a slot. A file that cannot be read is renamed instead, since somebody may be able to repair it.
    static void DeleteSlot(int slotIndex);
    /// Updates the slot's lists to the game's present levels. The player's results are kept.
    static void CheckSaveSlot(SaveSlot& slot);
    /// Makes a slot active. If `slot` is null, a new game begins, which has no file until it is saved.
    static void LoadGameData(std::shared_ptr<SaveSlot> slot, int slotIndex);
    /// Writes the active slot. `includeUpgrade` also saves the bought upgrades, which only the upgrade screens want. If
    /// the slot cannot be written, the player gets a message at the first failure, and the next save tries again.
    /// Returns false in that case.
    static bool SaveGameData(bool includeUpgrade);
    /// Null before a slot is chosen.
    static SaveSlot* ActiveSaveSlot();
    /// Whether the active slot is a new game that has never been saved.
    static bool IsNew() { return Instance() && _instance->isNew; }
    static int selectedGameSlot();
    /// Fires when a slot has become active. It fires before `OnLoaded`, so that the screens are up to date for the
    /// listeners of that event.
    constinit inline static Event<const SaveSlot&> onSlotChosen;
    Event<SaveDataController*> OnLoaded;
    /// Fires before the slot is written. Listeners copy their data into the slot; the bought upgrades only if the
    /// second argument is true. If a won battle has not been recorded yet, a listener records it now.
    constinit inline static Event<SaveSlot&, bool> onSaving;
    /// Resets the books of units and enemies, then reveals the entries that the won levels unlock.
    static void UpdateUnitEnemyCollection();
    /// Tell the books of units and enemies what to show: `onResetCollections` empties them, `onRevealCollectionEntries`
    /// reveals the entries that winning this level unlocks.
    constinit inline static Event<> onResetCollections;
    constinit inline static Event<const std::string&> onRevealCollectionEntries;

    // ---- levels (SaveDataController.Levels.cpp)
    /// Returns null if there is no such list or level.
    static std::vector<SceneProgress>* GetSceneProgresses(Difficulty difficulty, Mode mode);
    static SceneProgress* GetSceneProgress(const std::string& sceneName, Difficulty difficulty, Mode mode);
    /// Returns the level's stars in the current mode and difficulty.
    static int GetStarScores(const std::string& sceneName);
    /// Returns the stars of the current stage in the current mode and difficulty.
    static int CurrentStarScores();
    /// Returns the best score of the endless stage in the current difficulty. EndlessHighscore is the same.
    static int CurrentEndlessScores();
    static int EndlessHighscore() { return CurrentEndlessScores(); }
    /// Stores the score of an endless battle in the slot if it is the best so far.
    static void RecordEndlessScore(int score);
    /// Counts the levels that were won in this mode and difficulty with at least `minStars` stars.
    static int TotalCompletedLevels(Mode mode, Difficulty difficulty, int minStars);
    /// Whether the last regular level has been won.
    static bool isGameCompleted();
    /// Whether the level is unlocked in this mode, or in the current mode if none is given.
    static bool LevelIsUnlocked(const std::string& levelName);
    static bool LevelIsUnlocked(const std::string& levelName, Mode mode);
    static bool LevelIsEndless(const std::string& levelName);
    /// Sends the best scores of the endless stage to the leaderboards.
    static void ReportScores();
    /// Records a won battle, with all that it unlocks. Does not write the slot.
    static void ChangeStarScores(const std::string& sceneName, int starAmt);
    struct WonBattle {
        std::string sceneName;
        int newStars = 0;         // the level's stars if this win has increased them, otherwise 0
        bool isFirstWin = false;  // whether the level was won for the first time in this mode
        Mode mode = Mode::Story;
    };
    /// Fires when a battle has been won, so that the world map can show it.
    constinit inline static Event<const WonBattle&> onBattleWon;
    /// Fire with the level's stars: `onLevelComplete` at the first win in a mode and difficulty, `onLevelCompleteAgain`
    /// at all later ones.
    Event<int> onLevelComplete, onLevelCompleteAgain;
    /// Whether the world map still has to show that a level was unlocked, or that the story was completed. The world
    /// map resets both.
    static bool NewLevelUnlocked();
    static void NewLevelUnlocked(bool isUnlocked);
    static bool gameIsJustCompleted();
    static void gameIsJustCompleted(bool isCompleted);

    // ---- quests (from here on: SaveDataController.Unlocks.cpp)
    /// Returns the quests in the order in which the tavern shows them.
    static SaveSlot::Quests UnlockedQuests();
    /// Counts the quests that are new or have a reward to claim.
    static int NotifiableQuestCount();
    static const GameData::Quest* GetGameDataQuest(const std::string& id);
    static SaveSlot::UnlockedQuest* GetUnlockedQuest(const std::string& id);
    static void SeenQuest(const std::string& id);
    /// Marks a completed quest as claimed. The caller pays the reward.
    static void ClaimCompletedQuest(const std::string& id);

    // ---- units and recruits
    /// Returns the classes that are revealed in the book of units.
    static std::vector<PlayerClassType>& unlockedUnits();
    static GameData::UnitRecruit* GetUnlockedUnitRecruit(PlayerClassType classType);
    /// Whether the player may see the unit when choosing a deck.
    static bool UnitIsUnlocked(PlayerClassType classType);
    /// Whether the player may put the unit into the deck.
    static bool UnitIsSummonable(PlayerClassType classType);

    // ---- triggers that work once in a slot
    /// Reports an event that is explained to the player when it first happens. Fires `onStaticTrigger` each time until
    /// the listener that explains the event calls `MarkStaticTriggerUsed`.
    static void UseStaticTrigger(const std::string& trigger);
    static void MarkStaticTriggerUsed(const std::string& trigger);
    inline static Event<const std::string&> onStaticTrigger;
    /// Opens the rating panel after a win in one of the last levels, unless it was shown before. Returns whether it has
    /// opened.
    static bool PromptRatingUI(const std::string& levelDone);
    /// Updates the achievements that are calculated from the slot.
    static void CheckHardcodedAchievements();

    void OnCreated() override;
    /// Tries again to write what could not be saved. The player may have left the game to make room on the device, and
    /// may close it without returning.
    void OnPaused(bool) override;
    void OnDestroyed() override;

private:
    using Levels = std::vector<SceneData>;
    Levels& GetSceneData(Mode mode, Difficulty difficulty);

    void Load(std::shared_ptr<SaveSlot> slot, int slotIndex);
    std::shared_ptr<SaveSlot> CreateNewSaveSlot(int slotIndex);
    void Save(bool includeUpgrade);
    void WriteSlot(const SaveSlot& slot);
    /// Writes all texts in `unsavedSlotTexts`. Returns whether all of them are written now.
    bool WriteUnsavedSlots();
    /// Saves a foreign file from being overwritten: one that this game has neither read nor written, because the player
    /// or another device has copied it there. The file moves to a free slot, or gets another name if no slot is free.
    /// Returns whether the slot can be written now.
    bool MoveForeignFileAway(int slotIndex);

    void InitLevelUnlock();
    void RecordFirstWin(const std::string& sceneName);

    void InitUnlockedQuests();
    /// Copies the list of recruits from the slot to `staticUnlockedRecruits`. The slot may contain a class more than
    /// once, the copy does not.
    void CheckUnlockedRecruits();
    static void SetStaticUnlockedRecruitOwned(PlayerClassType classType);
    void InitUnlockedRecruits();
    /// The recruits of the active slot. The entries are shared with the slot, so that hiring a unit changes both.
    inline static SaveSlot::Recruits staticUnlockedRecruits;

    // The game's levels in the order of the world map.
    Levels sceneDatas, sceneDatas_medium, sceneDatas_hard;
    Levels sceneDatas_ch, sceneDatas_medium_ch, sceneDatas_hard_ch;

    std::shared_ptr<SaveSlot> _activeSaveSlot;
    int _selectedGameSlot = 0;
    std::map<int, std::string> unsavedSlotTexts;    // by slot: new versions that could not be written yet
    std::map<int, std::string> lastKnownFileTexts;  // by slot: the file's text when this game last read or wrote it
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
