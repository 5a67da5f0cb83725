#pragma once

#include <string>
#include <vector>

class Object;

/// Loads and unloads the textures of enemies while the summoner walks along the path of a stage. When she reaches a
/// path point, the textures for the next point are loaded, and those that are no longer needed are unloaded.
namespace EnemiesAhead {

/// Clears the list of enemies before a new battle is loaded.
void Clear();
/// Registers the template of an enemy in this stage. `collectionNames` are the texture collections that the enemy uses.
/// Returns true if the enemy appears only at a later path point, so that its textures can be loaded later.
bool TryDeferLoading(const Object& enemyTemplate, const std::vector<std::string>& collectionNames);
/// Called when a trigger, a named event of the stage, has fired. If the event is that the summoner has reached a path
/// point, loads the enemies' textures for the next point and unloads those that are no longer needed.
void OnTriggerFired(const std::string& trigger);

}  // namespace EnemiesAhead
