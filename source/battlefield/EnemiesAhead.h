#pragma once

#include <string>
#include <vector>

class Object;

/// Loads and unloads the textures of enemies while the summoner walks along the path of a stage. When she reaches a
/// path point, the textures for the next point are loaded, and those that are no longer needed are unloaded.
namespace EnemiesAhead {

/// Clears the list of enemies before a new battle is loaded.
void Clear();
/// Registers a template of an enemy in this stage. `collectionNames` are the collections with its textures. Returns
/// true if these need not be loaded together with the stage, because the enemy appears only at a later path point.
bool TryDeferLoading(const Object& enemyTemplate, const std::vector<std::string>& collectionNames);
/// Called when any trigger fires. If the summoner has reached a path point, which fires a trigger with its name, loads
/// the textures for the next point and unloads those that are no longer needed.
void OnTriggerFired(const std::string& trigger);

}  // namespace EnemiesAhead
