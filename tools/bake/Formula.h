#pragma once
#include <functional>
#include <string>

namespace bake {

/// Works out "1.2*lean - 4", with + - * / ( ), names, and the functions sin, cos (of degrees), abs, min, max,
/// length(x, y) and angle(x, y): the degrees that turn something hanging down towards x forward, y down.
/// `valueOf` is asked for names and may throw. Throws std::invalid_argument on what is no formula.
double Calculate(const std::string& formula, const std::function<double(const std::string&)>& valueOf);

}  // namespace bake
