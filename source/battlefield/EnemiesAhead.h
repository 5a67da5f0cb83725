#pragma once

#include <string>
#include <vector>

class Object;

/// Decides which enemy figures are in memory while the summoner walks through a stage. The figures of a later point are
/// loaded when she reaches the point before it. Figures that are no longer needed are unloaded.
namespace EnemiesAhead {

/// Clears the list of enemies before a new battle is loaded.
void Clear();
/// Registers an enemy template of the stage, with the names of its pictures. Returns true if the pictures need not be
/// loaded together with the stage.
bool TryDeferLoading(const Object& enemyTemplate, const std::vector<std::string>& collectionNames);
/// Called when a trigger fires. If it belongs to a path point, loads and unloads figures for the way ahead.
void OnPointReached(const std::string& trigger);

}  // namespace EnemiesAhead
