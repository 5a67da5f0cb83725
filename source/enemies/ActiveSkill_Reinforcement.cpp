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
    Enemy()->onJoinedGroup.Add(this, &ActiveSkill_Reinforcement::OnOwnerJoinedGroup);
}

void ActiveSkill_Reinforcement::Reset() {
    reinforcementCount = oriReinforcementCount;
    spawnPoints.clear();
}

void ActiveSkill_Reinforcement::OnOwnerJoinedGroup(const EnemySpawn& spawn) {
    if (!spawn.activeSkill_reinforcement_points.empty()) AssignSpawnPoints(spawn.activeSkill_reinforcement_points);
}

void ActiveSkill_Reinforcement::AssignSpawnPoints(const std::vector<EnemySpawn::ToSerializeVector3>& points) {
    spawnPoints.clear();
    for (const auto& point : points) spawnPoints.push_back(point.pos);
    spawnPointIndex = 0;
}

/// Calls `amountToSpawn` enemies to help this one. A call does not count if no enemy is available or there is no room.
void ActiveSkill_Reinforcement::UseSkill() {
    if (!SkillIsReady() || amountToSpawn < 1) return;
    const Enemies calledEnemies =
        Backup::SpawnEnemies(Backup::MakeEnemyGroup(*object, "backup", enemyClass, amountToSpawn));
    if (calledEnemies.empty()) return;
    if (spawnPoints.empty()) {
        const bool hasFoundRoom = PlaceAwayFromTarget(calledEnemies);
        if (!hasFoundRoom) return;
    } else {
        PlaceAroundSpawnPoint(calledEnemies);
    }
    --reinforcementCount;  // the calls that are left; at 0, the skill is never ready
    RestartCooldown();
}

/// Places the called enemies in a circle around the next spawn point. The points are used in turn.
void ActiveSkill_Reinforcement::PlaceAroundSpawnPoint(const Enemies& calledEnemies) {
    const auto positions =
        PathPointController::CirclePositions(static_cast<int>(calledEnemies.size()), spawnPoints[spawnPointIndex]);
    for (std::size_t i = 0; i < calledEnemies.size(); ++i) PlaceAndSendToFight(calledEnemies[i], positions[i]);
    spawnPointIndex = (spawnPointIndex + 1) % spawnPoints.size();
}

/// Places the called enemies near the caller, if possible on the side away from the caller's target. Returns false if
/// there is no room.
bool ActiveSkill_Reinforcement::PlaceAwayFromTarget(const Enemies& calledEnemies) {
    const vec3 callerPosition = object->Position();
    const Object* target = Enemy()->CurTarget();
    const vec3 targetPosition = target ? target->Position() : callerPosition;
    // The directions away from the target: 1 is right or up, and -1 is left or down.
    const int awayX = targetPosition.x < callerPosition.x ? 1 : -1;
    const int awayZ = targetPosition.z < callerPosition.z ? 1 : -1;
    const vec3 stepsAway = spawnDistance * vec3(awayX, 0, awayZ);

    bool hasPlacedAny = false;
    for (EnemyController* enemy : calledEnemies) {
        // Find a free place to fight: first on the side away from the target, then on all sides.
        constexpr float anywhere = 0;  // 0 allows any distance from the player's main character
        BattlePoint* freePlace = GameController::GetNearestBattlePoint(callerPosition, anywhere, awayX, awayZ,
                                                                       /*alsoAllowedPoint=*/nullptr);
        if (!freePlace) freePlace = GameController::GetNearestBattlePoint(callerPosition, anywhere);
        if (!freePlace) {
            enemy->Enabled(false);  // there is no room, so the enemy leaves the battle
            continue;
        }

        // The enemy appears some steps further away from the target, and runs to the fight.
        enemy->SetBattlePoint(freePlace);
        PlaceAndSendToFight(enemy, freePlace->globalPos + stepsAway);
        hasPlacedAny = true;
    }
    return hasPlacedAny;
}

/// Places a called enemy, turns it like its caller, and lets it attack.
void ActiveSkill_Reinforcement::PlaceAndSendToFight(EnemyController* enemy, vec3 position) const {
    Backup::RemoveRewards(enemy);
    if (const AnimatedSprite* figure = Enemy()->Sprite()) enemy->SetFacingScale(figure->Scale().x < 0 ? 1 : -1);
    enemy->object->Position(position);
    enemy->FindTarget();
}
