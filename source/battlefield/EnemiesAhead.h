#pragma once

#include <string>
#include <vector>

class Object;

/// Decides which enemy figures are in memory while the summoner walks through a stage. The figures of a later point are
/// loaded when she reaches the point before it. Figures that are no longer needed are unloaded.
namespace EnemiesAhead {

/// Clears the list of enemies before a new battle is loaded.
void Forget();
/// Adds a template of the stage with all its pictures. Returns true if the pictures can be loaded later.
bool ComesLater(const Object& model, const std::vector<std::string>& pictures);
/// Called when a trigger fires. If it belongs to a path point, loads and unloads figures for the way ahead.
void Reach(const std::string& trigger);

}  // namespace EnemiesAhead
