#pragma once

#include <cstddef>
#include <functional>

class Behaviour;
class Object;
class OperationName;
struct Delay;

/// The functions for tweens and delayed calls that only the engine itself uses. The game uses `Tween`.
namespace Tweens {

/// Advances all tweens, and makes the delayed calls whose time has come.
void Step();
/// Advances the tweens that were created after `Step` in this frame. Their first values are then visible in this frame.
void StepNewTweens();
void Clear();
/// Returns the number of running tweens and waiting delayed calls.
std::size_t Count();

/// Adds a call that is made after a delay. If `interval` is above 0, it is repeated after this number of seconds. The
/// call is cancelled when the behaviour is destroyed or returned to its `Pool`.
int AddCall(Behaviour& behaviour, const OperationName& operation, std::function<void()> call, Delay delay,
            float interval);
/// Cancels the delayed calls of one operation, or all calls of the behaviour if `operation` is null.
void CancelCalls(const Behaviour& behaviour, const OperationName* operation);

}  // namespace Tweens
