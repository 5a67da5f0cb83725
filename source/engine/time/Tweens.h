#pragma once

#include <cstddef>
#include <functional>

class Behaviour;
class Object;
class OperationName;
struct Delay;

/// The part of tweens and delayed calls that only the engine uses.
namespace Tweens {

void Step();
/// Steps the tweens that were created since `Step`, so that the frame already shows their first value.
void StepNewTweens();
void Clear();
/// Counts the running tweens and delayed calls.
std::size_t Count();

/// Adds a call that is made after a delay and, if `interval` is above 0, repeated. The call is cancelled when the
/// behaviour is destroyed or returns to a pool.
int AddCall(Behaviour& behaviour, const OperationName& operation, std::function<void()> call, Delay delay,
            float interval);
/// Cancels the delayed calls of one operation, or all calls of the behaviour if `operation` is null.
void CancelCalls(const Behaviour& behaviour, const OperationName* operation);

}  // namespace Tweens
