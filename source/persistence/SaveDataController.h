#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/Singleton.h"
#include "persistence/SaveSlot.h"
#include "records/SceneDataHandler.h"

/// Keeps the saved game that is played: makes it active, notes what the player reaches, and writes it when a screen or
/// the battle asks. Everybody who wants to know what the player has asks here; before a slot is chosen that is nothing.
class SaveDataController : public Singleton<SaveDataController> {
public:
    using Difficulty = SceneInfoData::Difficulty;
    using Mode = SceneInfoData::Mode;

    static constexpr int SLOTS = 3;
    static constexpr const char* GAME_SLOT = "GameSlot";  // and 1 to 3
    static constexpr const char* LEADERBOARD_EASY = "endless_easy";
    static constexpr const char* LEADERBOARD_MEDIUM = "endless_medium";
    static constexpr const char* LEADERBOARD_HARD = "endless_hard";

    // ---- slots (SaveDataController.cpp)
    /// "GameSlot1", and with ".xml" its file.
    static std::string SlotName(int slotIndex) { return GAME_SLOT + std::to_string(slotIndex); }
    /// Reads a slot without making it active. None if it is empty, or if its file cannot be read.
    static std::shared_ptr<SaveSlot> GetLoadedGameData(int slotIndex);
    /// The text of a slot: its file, or what the device had no room for. Empty if there is neither.
    static std::string SlotText(int slotIndex);
    /// There is a file, but it is damaged or from a newer game. It is the player's: nothing writes over it, and no game
    /// can begin there until the player gives it up.
    static bool SlotIsUnreadable(int slotIndex);
    /// Could the game read this text again if it were a slot's file?
    static bool CanBeRead(const std::string& xml, int slotIndex);
    /// Empties a slot. What cannot be read is kept aside under another name: somebody may be able to mend it.
    static void DeleteSlot(int slotIndex);
    /// Gives a slot the levels that the game has now. What was reached in them stays.
    static void CheckSaveSlot(SaveSlot& slot);
    /// Makes a slot active; without one a new game begins, which has no file until it is saved.
    static void LoadGameData(std::shared_ptr<SaveSlot> slot, int slotIndex);
    /// Writes the active slot. Only the upgrade screens include what has been upgraded. If it cannot be written, the
    /// player is told once in each game and plays on from memory; the next save tries again. False if it has to.
    static bool SaveGameData(bool includeUpgrade);
    /// None before a slot is chosen.
    static SaveSlot* ActiveSaveSlot();
    /// The active slot has just begun, and nothing of it has been written yet.
    static bool IsNew() { return Instance() && _instance->isNew; }
    static int selectedGameSlot();
    /// A slot has become active. The screens are told first, so that everybody else finds them as the slot has them.
    constinit inline static Event<const SaveSlot&> onChosen;
    Event<SaveDataController*> OnLoaded;
    /// Whoever keeps a part of the slot puts it in, the upgrades only if they are included. What has been won and does
    /// not count yet counts now.
    constinit inline static Event<SaveSlot&, bool> onSaving;
    /// Has the books of units and enemies begin anew, and show what each won level reveals.
    static void UpdateUnitEnemyCollection();
    constinit inline static Event<> onCompletedNone;
    constinit inline static Event<const std::string&> onCompletedLevel;

    // ---- levels (SaveDataController.Levels.cpp)
    /// None if there is no such list or level.
    static std::vector<SceneProgress>* GetSceneProgresses(Difficulty difficulty, Mode mode);
    static SceneProgress* GetSceneProgress(const std::string& sceneName, Difficulty difficulty, Mode mode);
    /// In the mode and difficulty of the moment.
    static int GetStarScores(const std::string& sceneName);
    /// Of the stage that is played.
    static int CurrentStarScores();
    static int CurrentEndlessScores();
    static int EndlessHighscore() { return CurrentEndlessScores(); }
    /// A score of the running battle: if it is the best so far, the slot has it from now on.
    static void KeepEndlessScore(int score);
    static int TotalCompletedLevels(Mode mode, Difficulty diff, int starCountCheck);
    /// The last regular level has been won.
    static bool isGameCompleted();
    static bool LevelIsUnlocked(const std::string& levelName);
    static bool LevelIsUnlocked(const std::string& levelName, Mode mode);
    static bool LevelIsEndless(const std::string& levelName);
    /// Sends the best scores of the endless stage to the leaderboards.
    static void ReportScores();
    /// A battle has been won. Nothing is written yet.
    static void ChangeStarScores(const std::string& sceneName, int starAmt);
    struct Win {
        std::string sceneName;
        int newStars = 0;      // if they are more than before
        bool isFirst = false;  // in any difficulty
        Mode mode = Mode::Story;
    };
    /// The world map has something to show.
    constinit inline static Event<const Win&> onWin;
    /// The first win of a level in its mode and difficulty, and every later one, with the level's stars.
    Event<int> onLevelComplete, onLevelCompleteAgain;
    /// The world map has a new level to show, or the end of the story; it takes these back.
    static bool NewLevelUnlocked();
    static void NewLevelUnlocked(bool unlocked);
    static bool gameIsJustCompleted();
    static void gameIsJustCompleted(bool completed);

    // ---- quests (SaveDataController.Unlocks.cpp, as all that follows)
    /// In the order in which the tavern shows them.
    static SaveSlot::Quests UnlockedQuests();
    /// New ones, and those with a reward to fetch.
    static int NotifiableQuestCount();
    static const GameData::Quest* GetGameDataQuest(const std::string& id);
    static SaveSlot::UnlockedQuest* GetUnlockedQuest(const std::string& id);
    static void SeenQuest(const std::string& id);
    /// The caller pays the reward.
    static void ClaimCompletedQuest(const std::string& id);

    // ---- units and recruits
    /// The classes that the book of units has revealed.
    static std::vector<PlayerClassType>& unlockedUnits();
    static GameData::UnitRecruit* GetUnlockedUnitRecruit(PlayerClassType classType);
    /// May be shown to the player when a deck is chosen.
    static bool UnitIsUnlocked(PlayerClassType classType);
    /// May be taken into the deck.
    static bool UnitIsSummonable(PlayerClassType classType);

    // ---- once in a slot
    /// Something has happened that is explained the first time. Whoever explains it has it kept.
    static void UseStaticTrigger(const std::string& trigger);
    static void KeepStaticTrigger(const std::string& trigger);
    inline static Event<const std::string&> onStaticTrigger;
    /// Asks for a rating after the last levels. True if the panel has opened.
    static bool PromptRatingUI(const std::string& levelDone);
    /// Counts the achievements that follow from the slot.
    static void CheckHardcodedAchievements();

    void OnCreated() override;
    /// Whoever was told to make room leaves the game for that, and may close it.
    void OnPaused(bool) override;
    void OnDestroyed() override;

private:
    using Levels = std::vector<SceneData>;
    Levels& GetSceneData(Mode mode, Difficulty difficulty);

    void Load(std::shared_ptr<SaveSlot> slot, int slotIndex);
    std::shared_ptr<SaveSlot> CreateNewSaveSlot(int slotIndex);
    void Save(bool includeUpgrade);
    void Write(const SaveSlot& slot);
    /// True if nothing has to wait any longer.
    bool WriteWhatWaits();
    /// A file that this game does not know came later, with its disk or from another device. It is the player's: it
    /// moves to a free slot, or else aside.
    bool MakeWay(int slotIndex);

    void InitLevelUnlock();
    void WinForTheFirstTime(const std::string& sceneName);

    void InitUnlockedQuests();
    /// Takes those of the slot, where a class may stand more than once.
    void CheckUnlockedRecruits();
    static void SetStaticUnlockedRecruitOwned(PlayerClassType classType);
    void InitUnlockedRecruits();
    /// The recruits of the game that is played. The tavern hires them here, and in the slot at once.
    inline static SaveSlot::Recruits staticUnlockedRecruits;

    // The levels in the order of the world map; empty if there are none.
    Levels sceneDatas, sceneDatas_medium, sceneDatas_hard;
    Levels sceneDatas_ch, sceneDatas_medium_ch, sceneDatas_hard_ch;

    std::shared_ptr<SaveSlot> _activeSaveSlot;
    int _selectedGameSlot = 0;
    std::map<int, std::string> unwritten;   // by slot; newer than its file
    std::map<int, std::string> knownFiles;  // by slot: as this game has read or written them
    bool isNew = false, lastSaveFailed = false;
    // The game works with these lists; the slot gets them when it is saved.
    std::vector<std::string> usedStaticTrigger;
    SaveSlot::Quests _unlockedQuests;
    std::vector<PlayerClassType> _unlockedUnits;
    bool _newLevelUnlocked = false;
    bool _gameIsJustCompleted = false;

    DESCRIBE(SaveDataController, (CachedTransformObject), sceneDatas, _activeSaveSlot, _selectedGameSlot,
             usedStaticTrigger, _unlockedQuests, _unlockedUnits, _newLevelUnlocked, _gameIsJustCompleted, SaveGameData,
             NotifiableQuestCount, SeenQuest, ClaimCompletedQuest)
};
