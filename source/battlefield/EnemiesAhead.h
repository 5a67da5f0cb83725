#pragma once

#include <string>
#include <vector>

class Object;

/// Whose figures lie in memory on the way through a stage. Whom the summoner meets at a later point is loaded when she
/// reaches the point before it, and who comes no more makes room.
namespace EnemiesAhead {

/// A new battle is made ready.
void Forget();
/// Asked for each template of the stage, with all that it shows: can that wait?
bool ComesLater(const Object& model, const std::vector<std::string>& pictures);
/// A trigger has fired. It may be a point of her way.
void Reach(const std::string& trigger);

}  // namespace EnemiesAhead
