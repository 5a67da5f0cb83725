#pragma once

#include <string>
#include <vector>

#include "enemies/BaseActiveSkill.h"
#include "records/EnemySpawn.h"

/// Lets an enemy sometimes call other enemies, instead of making a plain attack.
class ActiveSkill_Reinforcement : public TimedActiveSkill {
public:
    EnemyClassType enemyClass{};
    int amountToSpawn = 0;
    int reinforcementCount = 0;  // how many more times the enemy can call others before it dies
    /// A called enemy appears this many world units from the place where it will fight, both along x and along z. Not
    /// used if `AssignSpawnPoints` has set points.
    float spawnDistance = 5;

    ActiveSkill_Reinforcement() { initialCoolDownTime = 2; }
    EnemyActiveSkill Kind() const override { return EnemyActiveSkill::Reinforcement; }
    bool SkillIsReady() const override { return reinforcementCount > 0 && TimedActiveSkill::SkillIsReady(); }
    /// Sets the points around which the called enemies appear. Each call uses the next point.
    void AssignSpawnPoints(const std::vector<EnemySpawn::ToSerializeVector3>& points);
    /// Calls enemies to help this one. If none is available or there is no room, the enemy can try again later.
    void UseSkill();
    void UseSkill(int) override { UseSkill(); }
    void Reset() override;

    void OnCreated() override;

private:
    using Enemies = std::vector<EnemyController*>;
    void OnOwnerJoinedGroup(const EnemySpawn& spawn);
    void PlaceAroundSpawnPoint(const Enemies& calledEnemies);
    bool PlaceAwayFromTarget(const Enemies& calledEnemies);
    void PlaceAndSendToFight(EnemyController* enemy, vec3 position) const;

    int oriReinforcementCount = 0;
    std::vector<vec3> spawnPoints;
    std::size_t spawnPointIndex = 0;
    DESCRIBE(ActiveSkill_Reinforcement, (TimedActiveSkill), enemyClass, amountToSpawn, reinforcementCount,
             spawnDistance)
};
