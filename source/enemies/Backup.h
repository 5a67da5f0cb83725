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

/// Returns a record that describes a new group of `amount` enemies of one class. The group gets its name from
/// `caller`, the object that needs the group, and from `purpose`, a word such as "backup".
EnemySpawn MakeEnemyGroup(const Object& caller, const std::string& purpose, EnemyClassType enemyClass, int amount);
/// Brings the enemies of the group into the battle and returns them. If there are too few unused enemies, the
/// group is smaller than its record says, or empty. Without a `position`, the caller must place the enemies.
std::vector<EnemyController*> SpawnEnemies(const EnemySpawn& group, std::optional<vec3> position = {});
/// Makes an enemy give no mana and no experience when it dies. Otherwise players could earn endlessly from an enemy
/// that calls others.
void RemoveRewards(EnemyController* enemy);

}  // namespace Backup
