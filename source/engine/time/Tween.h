#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/data/Argument.h"
#include "engine/data/Curve.h"
#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/scene/Ref.h"

class Behaviour;
class Object;

/// How a tween moves from its start to its end, and how it repeats.
ENUM(TweenType, notUsed, linear, easeOutQuad, easeInQuad, easeInOutQuad, easeInCubic, easeOutCubic, easeInOutCubic,
     easeInQuart, easeOutQuart, easeInOutQuart, easeInQuint, easeOutQuint, easeInOutQuint, easeInSine, easeOutSine,
     easeInOutSine, easeInExpo, easeOutExpo, easeInOutExpo, easeInCirc, easeOutCirc, easeInOutCirc, easeInBounce,
     easeOutBounce, easeInOutBounce, easeInBack, easeOutBack, easeInOutBack, easeInElastic, easeOutElastic,
     easeInOutElastic, punch, once, clamp, pingPong, animationCurve)

/// Where a tween stands after a fraction of its time; may leave 0 to 1.
float Ease(TweenType type, float fraction);

/// What may be asked of a tween. Left alone it runs once, evenly, at once, on game time.
struct TweenOptions {
    TweenType ease = TweenType::notUsed;
    std::shared_ptr<const Curve> curve;       // used when `ease` is animationCurve
    TweenType loopType = TweenType::notUsed;  // clamp begins anew for ever, pingPong goes back and forth for ever
    float delay = 0;
    bool useEstimatedTime = false;  // real time: runs while the game is paused

    /// Runs when the tween has landed and is gone.
    std::function<void()> then;
    /// The same as a call by name.
    std::string onComplete;
    Ref<Object> onCompleteTarget;
    Argument onCompleteParam;
    /// A call by name at every step.
    std::string onUpdate;
    Ref<Object> onUpdateTarget;
    Argument onUpdateParam;
};

/// Who a tween belongs to: nobody, an object, or a behaviour and the life that it has now. Where `step` uses the
/// behaviour's own members, that is `this`.
struct TweenOwner {
    TweenOwner(std::nullptr_t) {}
    TweenOwner(Object* owner) : object(owner) {}
    TweenOwner(Behaviour* owner);
    template <class T>
    TweenOwner(const Ref<T>& owner) : TweenOwner(owner.Get()) {}

    Object* object = nullptr;
    Behaviour* behaviour = nullptr;
};

/// Values that move over time. They go on while their object is inactive, and end when it is destroyed or returns to a
/// pool. Every answer is an id above 0. What shall merely be done later, a behaviour does with `CallLater`.
namespace Tween {

constexpr int NONE = -1;

int Value(TweenOwner owner, float from, float to, float seconds, std::function<void(float)> step, TweenOptions = {});
int Value(TweenOwner owner, vec3 from, vec3 to, float seconds, std::function<void(vec3)> step, TweenOptions = {});

int Move(Object* object, vec3 to, float seconds, TweenOptions = {});
int MoveLocal(Object* object, vec3 to, float seconds, TweenOptions = {});
int MoveLocalX(Object* object, float to, float seconds, TweenOptions = {});
int MoveLocalY(Object* object, float to, float seconds, TweenOptions = {});
int MoveLocalZ(Object* object, float to, float seconds, TweenOptions = {});
int Scale(Object* object, vec3 to, float seconds, TweenOptions = {});
int ScaleX(Object* object, float to, float seconds, TweenOptions = {});
int ScaleY(Object* object, float to, float seconds, TweenOptions = {});
/// Turns the object the shortest way to these angles in the world, in degrees.
int Turn(Object* object, vec3 to, float seconds, TweenOptions = {});
/// Turns the object about its own z axis the shortest way to an angle in degrees; each whole turn of it goes round.
int TurnZ(Object* object, float to, float seconds, TweenOptions = {});
/// Along a curve through the points (world places), smooth at each.
int MoveAlong(Object* object, std::vector<vec3> points, float seconds, TweenOptions = {});

/// Of a tween or a late call.
void Cancel(int id);
/// Everything that moves an object, and completions that have not run.
void CancelAll(const Object* owner);
/// The same for an object and everything below it.
void CancelAllBelow(const Object* top);
void Pause(const Object* owner);
void Resume(const Object* owner);
bool IsTweening(const Object* owner);
bool IsTweening(int id);

}  // namespace Tween
