#pragma once
#include <functional>
#include <string>

namespace bake {

/// Calculates a formula such as "1.2*lean - 4". It can contain numbers, + - * / ( ), names of letters and digits, and
/// the functions sin and cos (in degrees), abs, min, max, length(x, y) and angle(x, y). `angle` returns by how many
/// degrees an arm that hangs down must turn to point x forward and y down. `valueOf` returns the value of a name and
/// may throw. Throws std::invalid_argument if the text is not a formula.
double Calculate(const std::string& formula, const std::function<double(const std::string&)>& valueOf);

}  // namespace bake
