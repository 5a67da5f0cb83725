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
/// Advances the tweens that were created during or after `Step` in this frame, so that their first values are visible
/// in this frame.
void StepNewTweens();
void Clear();
/// Returns the number of tweens and delayed calls that have not ended.
std::size_t Count();

/// Runs `call` after a delay. If `interval` is above 0, repeats it each time this number of seconds has passed.
/// `CancelCalls` finds the call by `operation`, a member function such as `&Door::Open`. The call is cancelled
/// when the behaviour is destroyed or returned to its `Pool`.
int AddCall(Behaviour& behaviour, const OperationName& operation, std::function<void()> call, Delay delay,
            float interval);
/// Cancels the behaviour's delayed calls that were added with this `operation`, or all of them if it is null.
void CancelCalls(const Behaviour& behaviour, const OperationName* operation);

}  // namespace Tweens
