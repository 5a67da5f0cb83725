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
/// Advances the new tweens that were created too late for `Step` in this frame. So the picture already shows their
/// first values.
void StepNewTweens();
void Clear();
/// Returns the number of tweens and delayed calls that have not ended.
std::size_t Count();

/// Runs `call` after a delay, and then again every `interval` seconds. If `interval` is 0, runs it only once. The call
/// is cancelled when the behaviour is destroyed, or returned to the `Pool` of unused objects.
///
/// Returns an id with which `Tween::Cancel` cancels the call. `CancelCalls` finds the call by its `operation`.
int AddCall(Behaviour& behaviour, const OperationName& operation, std::function<void()> call, Delay delay,
            float interval);
/// Cancels the behaviour's delayed calls that were added with this `operation`, or all of them if it is null.
void CancelCalls(const Behaviour& behaviour, const OperationName* operation);

}  // namespace Tweens
