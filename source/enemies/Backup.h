#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/data/Space.h"
#include "records/ClassAndSkill.h"

class EnemyController;
class Object;
struct EnemySpawn;

/// Creates enemy groups that are not planned in the stage: enemies call them with a skill or a spell, or leave them
/// behind when they die.
namespace Backup {

/// Creates a record for such a group. Each record can be used only once.
EnemySpawn MakeEnemyGroup(const Object& caller, const std::string& purpose, EnemyClassType enemyClass, int amount);
/// Spawns the group from the enemies that are free in the pool. If `position` is empty, the caller must place them.
std::vector<EnemyController*> SpawnEnemies(const EnemySpawn& group, std::optional<vec3> position = {});
/// Makes an enemy give no mana and no experience. Otherwise players could earn endlessly from an enemy that calls
/// others.
void RemoveRewards(EnemyController* enemy);

}  // namespace Backup
