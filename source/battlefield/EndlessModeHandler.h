#pragma once

#include <string>
#include <vector>

#include "core/Singleton.h"

struct EnemySpawn;
struct SaveSlot;

/// The stage that has no goal: groups of enemies come in waves, faster and faster, then more of them at a time, until
/// the summoner falls. It lives on the stage of such a battle.
class EndlessModeHandler : public Singleton<EndlessModeHandler> {
public:
    static constexpr const char* trigger = "ENDLESS-MODE";
    static constexpr const char* sepTag = " ENDLESS-";

    int TotalScore() const { return _totalScore; }
    void TotalScore(int score);
    /// The number of the current wave; -1 before the first.
    int WaveCount() const { return _waveCount; }
    /// Another number starts that wave.
    void WaveCount(int wave);
    inline static Event<bool> onRuns;
    inline static Event<int> onScore, onWave;
    /// "Wave 22" for number 21, as players count. A stage hangs on it what belongs to one wave alone: a boss, his
    /// music.
    static std::string TriggerOf(int wave) { return "Wave " + std::to_string(wave + 1); }

    /// Whether a template of the stage is somebody who comes only with a wave that is still far away: such pictures
    /// wait for that wave to draw near.
    static bool ComesLater(const Object& model);

    /// A group that is on the field does not come again until it is wiped out.
    void AddToSpawnedList(const std::string& spawnName, const std::string& withTag);
    void RemoveFromSpawnedList(const std::string& spawnName);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    /// Seconds until the next wave: shorter and shorter, until the cycle begins anew with one more group a wave.
    float NextInterval();
    void SpawnGroups();
    /// Loads the pictures of those who come for the first time within the next few waves.
    void ExpectNewcomers();
    void OnSaving(SaveSlot&, bool);
    /// A group comes now.
    void Remember(const EnemySpawn& group);
    /// Lets go of the pictures of those who have not come for the longest time, if all take more room than there is.
    void MakeRoom();

    struct Spawned {
        std::string pool, withTag;
    };

    int _totalScore = 0;
    int _waveCount = -1;
    float timer = 0;
    int decayCount = 0;
    bool decayIsMax = false;
    int fullWaveCount = 0;                // cycles that are over
    int expectedWave = 0;                 // the next whose newcomers have not been loaded
    std::vector<std::string> seen;        // the collections of those who have come, the latest last
    std::vector<std::string> waveSpawns;  // the groups that may come; some several times
    std::vector<Spawned> spawnedList;
    DESCRIBE(EndlessModeHandler, (CachedTransformObject), _totalScore, _waveCount, timer, fullWaveCount)
};
