#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/data/Space.h"
#include "records/ClassAndSkill.h"

class EnemyController;
class Object;
struct EnemySpawn;

/// Creates enemy groups that are not planned in the stage. Enemies call such groups with a skill or a spell, or leave
/// them behind when they die.
namespace Backup {

/// Describes a group of enemies of one class. `purpose` becomes a part of the group's name. Each description can be
/// used only once.
EnemySpawn MakeEnemyGroup(const Object& caller, const std::string& purpose, EnemyClassType enemyClass, int amount);
/// Takes the enemies of the group from the pool. Fewer come if not enough are free. Without a `position`, the caller
/// must place them.
std::vector<EnemyController*> SpawnEnemies(const EnemySpawn& group, std::optional<vec3> position = {});
/// Makes an enemy give no mana and no experience when it dies. Otherwise players could earn endlessly from an enemy
/// that calls others.
void RemoveRewards(EnemyController* enemy);

}  // namespace Backup
