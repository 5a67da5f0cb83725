#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"
#include "records/EnemySpawn.h"

class EnemyController;

/// An enemy that has it sometimes calls others in place of a blow.
class ActiveSkill_Reinforcement : public Behaviour {
public:
    float initialCoolDownTime = 2;  // of a fight
    float skillTimeInterval = 6;    // from one call to the next
    std::string skillAnimName, skillSoundName;
    EnemyClassType enemyClass = EnemyClassType::Dire_Wolf;
    int amountToSpawn = 0;
    int reinforcementCount = 0;  // so many calls in a life
    float spawnDistance = 5;     // behind the places where they fight

    /// From now on whoever is called comes to these in turn.
    void AssignSpawnPoints(const std::vector<EnemySpawn::ToSerializeVector3>& points);
    /// Its clock only runs in a fight.
    void CanRunSkillTimer(bool canRun) { canRunSkillTimer = canRun; }
    bool SkillIsReady() const { return reinforcementCount > 0 && skillTimer <= 0; }
    /// A call that nobody can follow does not count.
    void UseSkill();
    void Reset() { reinforcementCount = oriReinforcementCount; }

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override { skillTimer = initialCoolDownTime; }

private:
    using Enemies = std::vector<EnemyController*>;
    void PlaceAtSpawnPoint(const Enemies& called);
    bool PlaceBehindTheFight(const Enemies& called);
    void Welcome(EnemyController* enemy, vec3 position) const;

    Ref<EnemyController> enemyCont;
    bool canRunSkillTimer = false;
    float skillTimer = 0;  // what is left until it is ready
    int oriReinforcementCount = 0;
    std::vector<vec3> spawnPoints;
    std::size_t spawnPointIndex = 0;
    DESCRIBE(ActiveSkill_Reinforcement, (), initialCoolDownTime, skillTimeInterval, skillAnimName, skillSoundName,
             enemyClass, amountToSpawn, reinforcementCount, spawnDistance)
};
