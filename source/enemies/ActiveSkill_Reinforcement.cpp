#include "enemies/ActiveSkill_Reinforcement.h"

#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "enemies/Backup.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(ActiveSkill_Reinforcement);

void ActiveSkill_Reinforcement::OnCreated() {
    TimedActiveSkill::OnCreated();
    oriReinforcementCount = reinforcementCount;
    Enemy()->onAssigned.Add(this, &ActiveSkill_Reinforcement::OnAssigned);
}

void ActiveSkill_Reinforcement::Reset() {
    reinforcementCount = oriReinforcementCount;
    spawnPoints.clear();
}

void ActiveSkill_Reinforcement::OnAssigned(const EnemySpawn& spawn) {
    if (!spawn.activeSkill_reinforcement_points.empty()) AssignSpawnPoints(spawn.activeSkill_reinforcement_points);
}

void ActiveSkill_Reinforcement::AssignSpawnPoints(const std::vector<EnemySpawn::ToSerializeVector3>& points) {
    spawnPoints.clear();
    for (const auto& point : points) spawnPoints.push_back(point.pos);
    spawnPointIndex = 0;
}

void ActiveSkill_Reinforcement::UseSkill() {
    if (!SkillIsReady() || amountToSpawn < 1) return;
    const Enemies called = Backup::Spawn(Backup::Record(*object, "backup", enemyClass, amountToSpawn));
    if (called.empty()) return;
    if (!spawnPoints.empty())
        PlaceAtSpawnPoint(called);
    else if (!PlaceBehindTheFight(called))
        return;
    --reinforcementCount;
    Recharge();
}

void ActiveSkill_Reinforcement::PlaceAtSpawnPoint(const Enemies& called) {
    const auto places =
        PathPointController::CirclePositions(static_cast<int>(called.size()), spawnPoints[spawnPointIndex]);
    for (std::size_t i = 0; i < called.size(); ++i) Welcome(called[i], places[i]);
    spawnPointIndex = (spawnPointIndex + 1) % spawnPoints.size();
}

/// Places the called enemies on the side away from the target, if there is room. Returns false if there is no room at
/// all.
bool ActiveSkill_Reinforcement::PlaceBehindTheFight(const Enemies& called) {
    const vec3 here = object->Position();
    const Object* target = Enemy()->CurTarget();
    const vec3 there = target ? target->Position() : here;
    const int awayX = there.x < here.x ? 1 : -1, awayZ = there.z < here.z ? 1 : -1;
    const vec3 behind = spawnDistance * vec3(awayX, 0, awayZ);

    bool anybody = false;
    for (EnemyController* enemy : called) {
        BattlePoint* place = GameController::GetNearestBattlePoint(here, 0, awayX, awayZ, nullptr);
        if (!place) place = GameController::GetNearestBattlePoint(here, 0);
        if (!place) {
            enemy->Enabled(false);  // back to the pool, because no unit would ever reach it
            continue;
        }
        enemy->SetBattlePoint(place);
        Welcome(enemy, place->globalPos + behind);
        anybody = true;
    }
    return anybody;
}

void ActiveSkill_Reinforcement::Welcome(EnemyController* enemy, vec3 position) const {
    Backup::GivesNothing(enemy);
    if (const AnimatedSprite* figure = Enemy()->Sprite()) enemy->SetFacingScale(figure->Scale().x < 0 ? 1 : -1);
    enemy->object->Position(position);
    enemy->FindTarget();
}
