#pragma once

#include <string>
#include <vector>

#include "core/Singleton.h"

struct EnemySpawn;
struct SaveSlot;

/// Runs the endless stage: groups of enemies come in waves, faster and faster, then more groups at a time, until the
/// summoner dies. Only such a stage has this component.
class EndlessModeHandler : public Singleton<EndlessModeHandler> {
public:
    static constexpr const char* trigger = "ENDLESS-MODE";  // fires when an endless stage begins
    static constexpr const char* sepTag = " ENDLESS-";      // stands between a group's name and the number of its wave

    int TotalScore() const { return _totalScore; }
    void TotalScore(int score);
    /// The number of the current wave, or -1 before the first one.
    int WaveCount() const { return _waveCount; }
    /// Starts the wave with this number. Does nothing if it is the current one.
    void WaveCount(int wave);
    /// Fires when the endless battle begins (true) and when it ends (false).
    inline static Event<bool> onRunningChanged;
    inline static Event<int> onScoreChanged, onWaveStarted;
    /// Returns the trigger of a wave: "Wave 22" for number 21, as players count. A stage uses it for what belongs to
    /// this wave alone, such as a boss and his music.
    static std::string TriggerOf(int wave) { return "Wave " + std::to_string(wave + 1); }

    /// Whether a template of the stage is an enemy that comes only with a later wave. Its textures are loaded shortly
    /// before that wave.
    static bool CanLoadLater(const Object& enemyTemplate);

    /// Records that a copy of one of the stage's groups is on the battlefield. The group does not come again before
    /// this copy has been defeated.
    void AddToSpawnedList(const std::string& originalName, const std::string& copyName);
    void RemoveFromSpawnedList(const std::string& copyName);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    /// Returns the seconds until the next wave. They get fewer and fewer until they reach their minimum. Then a new
    /// cycle starts with the longest interval and one more group in each wave.
    float NextInterval();
    void SpawnGroups();
    /// Loads the textures of enemies that appear for the first time within the next few waves.
    void PreloadNewEnemies();
    void OnSaving(SaveSlot&, bool);
    /// Marks the figures of a group as used most recently, and loads them if necessary.
    void MarkFiguresAsUsed(const EnemySpawn& group);
    /// Unloads the figures that have not appeared for the longest time, if all figures together take too much memory.
    void UnloadUnusedFigures();

    /// A group on the battlefield: the name of the stage's record, and the name of the copy that was spawned.
    struct SpawnedGroup {
        std::string originalName, copyName;
    };

    int _totalScore = 0;
    int _waveCount = -1;
    float timer = 0;
    int decayCount = 0;                         // waves in the current cycle (see NextInterval)
    bool decayIsMax = false;                    // the current cycle is complete
    int fullWaveCount = 0;                      // completed cycles
    int nextWaveToPreload = 0;                  // the next wave whose new enemies have not been loaded
    std::vector<std::string> figuresByLastUse;  // names of the collections that enemies have used, the latest last
    std::vector<std::string> waveSpawns;  // names of the groups that may come; a repeated name is drawn more often
    std::vector<SpawnedGroup> spawnedList;
    DESCRIBE(EndlessModeHandler, (CachedTransformObject), _totalScore, _waveCount, timer, fullWaveCount)
};
