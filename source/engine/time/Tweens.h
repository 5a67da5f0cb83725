#pragma once

#include <cstddef>
#include <functional>

class Behaviour;
class Object;
class OperationName;
struct Delay;

/// What only the engine does to tweens and delayed calls.
namespace Tweens {

void Step();
/// Those that have begun since the step show their first value, too, before the picture is drawn.
void ShowNew();
void Clear();
/// With the calls that come later.
std::size_t Count();

/// Calls that come later, once or again and again. They end with the behaviour and with the life that it has now.
int AddCall(Behaviour& behaviour, const OperationName& operation, std::function<void()> call, Delay delay, float every);
/// Of one operation, or all of the behaviour.
void CancelCalls(const Behaviour& behaviour, const OperationName* operation);

}  // namespace Tweens
