#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/data/Space.h"
#include "records/ClassAndSkill.h"

class EnemyController;
class Object;
struct EnemySpawn;

/// Creates groups of enemies that are not planned in the stage: those that other enemies call for help or leave behind
/// when they die.
namespace Backup {

/// Returns the record of a new group, which consists of `amount` enemies of one class. `caller` is the object that
/// needs the group, such as an enemy that calls for help. The group's name is the name of `caller`, followed by
/// `purpose`.
EnemySpawn MakeEnemyGroup(const Object& caller, const std::string& purpose, EnemyClassType enemyClass, int amount);
/// Takes the enemies of the group from the pool and returns them. There are fewer than described if the pool does not
/// have enough. Without a `position`, the caller must place them.
std::vector<EnemyController*> SpawnEnemies(const EnemySpawn& group, std::optional<vec3> position = {});
/// Makes an enemy give no mana and no experience when it dies. Otherwise players could earn endlessly from an enemy
/// that calls others.
void RemoveRewards(EnemyController* enemy);

}  // namespace Backup
