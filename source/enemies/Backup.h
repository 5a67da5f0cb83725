#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/data/Space.h"
#include "records/ClassAndSkill.h"

class EnemyController;
class Object;
struct EnemySpawn;

/// Groups that no author has planned: one of the enemies calls them by a skill or a spell, or leaves them behind.
namespace Backup {

/// A record of such a group, which fights whoever comes. Each use needs a new one.
EnemySpawn Record(const Object& caller, const std::string& purpose, EnemyClassType enemyClass, int amount);
/// Whoever is free in the pool. Without a place they still have to be given one.
std::vector<EnemyController*> Spawn(const EnemySpawn& record, std::optional<vec3> place = {});
/// Otherwise one could live on an enemy that calls others.
void GivesNothing(EnemyController* enemy);

}  // namespace Backup
