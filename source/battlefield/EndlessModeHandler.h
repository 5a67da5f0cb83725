#pragma once

#include <string>
#include <vector>

#include "core/Singleton.h"

struct EnemySpawn;
struct SaveSlot;

/// Runs the endless stage: groups of enemies come in waves until the summoner dies. The waves come in cycles: during
/// each cycle they follow each other faster and faster, and the waves of the next cycle consist of more groups. Only an
/// endless stage has this component.
class EndlessModeHandler : public Singleton<EndlessModeHandler> {
public:
    /// Scripted events with this trigger start as soon as an endless stage has been built.
    static constexpr const char* trigger = "ENDLESS-MODE";
    /// Waves spawn copies of the stage's enemy groups. This text is part of the name of each copy: for example,
    /// "Wolves ENDLESS-3_0" is a copy of the group "Wolves".
    static constexpr const char* sepTag = " ENDLESS-";

    int TotalScore() const { return _totalScore; }
    void TotalScore(int score);
    /// Returns the number of the current wave, counted from 0, or -1 before the first wave.
    int WaveCount() const { return _waveCount; }
    /// Starts the wave with this number, counted from 0. Does nothing if it is the current wave.
    void WaveCount(int wave);
    /// Fires with true when an endless battle is about to begin, and with false when the battle has ended.
    inline static Event<bool> onRunningChanged;
    inline static Event<int> onScoreChanged, onWaveStarted;
    /// Returns the name of the trigger that fires when a wave begins: "Wave 1" for number 0. A stage can use this
    /// trigger to add something to a single wave, such as a boss.
    static std::string TriggerOf(int wave) { return "Wave " + std::to_string(wave + 1); }

    /// Returns whether the textures of `enemyTemplate` can be loaded after the stage has begun. This is so for enemies
    /// that do not come with the first waves.
    static bool CanLoadLater(const Object& enemyTemplate);

    /// Records that a copy of one of the stage's enemy groups is on the battlefield. The group does not come again
    /// before this copy has been defeated.
    void AddToSpawnedList(const std::string& originalName, const std::string& copyName);
    void RemoveFromSpawnedList(const std::string& copyName);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    /// Returns the seconds until the next wave. The interval becomes shorter and shorter, down to a minimum. Then a new
    /// cycle begins, with the longest interval and one more group in each wave.
    float NextInterval();
    void SpawnGroups();
    /// Starts to load the textures of enemies that come for the first time with one of the next waves.
    void PreloadNewEnemies();
    void OnSaving(SaveSlot&, bool);
    /// Records that the textures of this group's enemies are in use now. Loads them if necessary.
    void MarkFiguresAsUsed(const EnemySpawn& group);
    /// If the textures of all figures take too much memory, unloads those of enemies that have not appeared for the
    /// longest time.
    void UnloadUnusedFigures();

    /// An enemy group on the battlefield. It is a copy of a group in the stage's data, and has a name of its own.
    struct SpawnedGroup {
        std::string originalName, copyName;
    };

    int _totalScore = 0;
    int _waveCount = -1;
    float timer = 0;
    int decayCount = 0;       // waves so far in this cycle; during a cycle, they come faster and faster
    bool decayIsMax = false;  // the current wave is the last one of its cycle
    /// The number of completed cycles. A cycle is a series of waves that come faster and faster. Then the next cycle
    /// begins, slowly again, but with more enemy groups in each wave.
    int fullWaveCount = 0;
    int nextWaveToPreload = 0;  // the next wave for which textures will be loaded in advance
    /// The names of all texture collections that enemies have used, in the order of their latest use.
    std::vector<std::string> collectionsByLastUse;
    std::vector<std::string> waveSpawns;  // groups that can appear; a name listed twice is chosen more often
    std::vector<SpawnedGroup> spawnedList;
    DESCRIBE(EndlessModeHandler, (CachedTransformObject), _totalScore, _waveCount, timer, fullWaveCount)
};
