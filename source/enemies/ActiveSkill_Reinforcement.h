#pragma once

#include <string>
#include <vector>

#include "enemies/BaseActiveSkill.h"
#include "records/EnemySpawn.h"

/// An enemy that has it sometimes calls others in place of a blow.
class ActiveSkill_Reinforcement : public TimedActiveSkill {
public:
    EnemyClassType enemyClass{};
    int amountToSpawn = 0;
    int reinforcementCount = 0;  // so many calls in a life
    float spawnDistance = 5;     // behind the places where they fight

    ActiveSkill_Reinforcement() { initialCoolDownTime = 2; }
    EnemyActiveSkill Kind() const override { return EnemyActiveSkill::Reinforcement; }
    bool SkillIsReady() const override { return reinforcementCount > 0 && TimedActiveSkill::SkillIsReady(); }
    /// From now on whoever is called comes to these in turn.
    void AssignSpawnPoints(const std::vector<EnemySpawn::ToSerializeVector3>& points);
    /// A call that nobody can follow does not count.
    void UseSkill();
    void UseSkill(int) override { UseSkill(); }
    void Reset() override;

    void OnCreated() override;

private:
    using Enemies = std::vector<EnemyController*>;
    void OnAssigned(const EnemySpawn& spawn);
    void PlaceAtSpawnPoint(const Enemies& called);
    bool PlaceBehindTheFight(const Enemies& called);
    void Welcome(EnemyController* enemy, vec3 position) const;

    int oriReinforcementCount = 0;
    std::vector<vec3> spawnPoints;
    std::size_t spawnPointIndex = 0;
    DESCRIBE(ActiveSkill_Reinforcement, (TimedActiveSkill), enemyClass, amountToSpawn, reinforcementCount,
             spawnDistance)
};
