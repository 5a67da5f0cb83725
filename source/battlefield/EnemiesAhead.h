#pragma once

#include <string>
#include <vector>

class Object;

/// Loads and unloads the textures of enemies while the summoner walks through a stage. The enemies of a path point are
/// loaded when she reaches the point before it. Textures that are no longer needed are unloaded.
namespace EnemiesAhead {

/// Clears the list of enemies before a new battle is loaded.
void Clear();
/// Registers an enemy template of the stage, and the collections with its textures. Returns true if the textures need
/// not be loaded together with the stage, because the enemy appears only at a later path point.
bool TryDeferLoading(const Object& enemyTemplate, const std::vector<std::string>& collectionNames);
/// Called when a trigger fires. If the trigger belongs to a path point, loads the textures for the next point and
/// unloads those that are no longer needed.
void OnPointReached(const std::string& trigger);

}  // namespace EnemiesAhead
