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

/// The easing functions and kinds of repetition of tweens.
ENUM(TweenType, notUsed, linear, easeOutQuad, easeInQuad, easeInOutQuad, easeInCubic, easeOutCubic, easeInOutCubic,
     easeInQuart, easeOutQuart, easeInOutQuart, easeInQuint, easeOutQuint, easeInOutQuint, easeInSine, easeOutSine,
     easeInOutSine, easeInExpo, easeOutExpo, easeInOutExpo, easeInCirc, easeOutCirc, easeInOutCirc, easeInBounce,
     easeOutBounce, easeInOutBounce, easeInBack, easeOutBack, easeInOutBack, easeInElastic, easeOutElastic,
     easeInOutElastic, punch, once, clamp, pingPong, animationCurve)

/// Returns how far a tween has come from its start value (0) to its end value (1) after this fraction of its duration.
/// The result may be below 0 or above 1.
float Ease(TweenType type, float timeFraction);

/// The options of a tween. By default it runs once, with constant speed, without delay, on game time.
struct TweenOptions {
    TweenType ease = TweenType::notUsed;
    std::shared_ptr<const Curve> curve;       // used when `ease` is animationCurve
    TweenType loopType = TweenType::notUsed;  // clamp repeats for ever from the start, pingPong back and forth
    float delay = 0;
    bool useEstimatedTime = false;  // uses real time: the tween also runs while the game is paused

    /// Called when the tween has finished. The tween no longer exists then.
    std::function<void()> then;
    /// The operation that is called by name when the tween has finished.
    std::string onComplete;
    Ref<Object> onCompleteTarget;
    Argument onCompleteParam;
    /// The operation that is called by name at every step.
    std::string onUpdate;
    Ref<Object> onUpdateTarget;
    Argument onUpdateParam;
};

/// The owner of a tween: nullptr, an object or a behaviour. The tween ends when its owner is destroyed or returns to a
/// pool. Pass `this` if `step` uses members of the behaviour.
struct TweenOwner {
    TweenOwner(std::nullptr_t) {}
    TweenOwner(Object* owner) : object(owner) {}
    TweenOwner(Behaviour* owner);
    template <class T>
    TweenOwner(const Ref<T>& owner) : TweenOwner(owner.Get()) {}

    Object* object = nullptr;
    Behaviour* behaviour = nullptr;
};

/// Values that change over time. A tween continues while its object is inactive, and ends when the object is destroyed
/// or returns to a pool. The functions that start one return its id, which is above 0. To call something later without
/// changing a value, use `Behaviour::CallLater`.
namespace Tween {

constexpr int NONE = -1;

/// Calls `step` in every frame with a value on the way from `from` to `to`.
int Value(TweenOwner owner, float from, float to, float seconds, std::function<void(float)> step, TweenOptions = {});
int Value(TweenOwner owner, vec3 from, vec3 to, float seconds, std::function<void(vec3)> step, TweenOptions = {});

/// Moves the object to a position in the world. The functions with `Local` change its local position.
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
/// Turns the object about its own z axis to an angle in degrees, the shortest way. Each whole turn in the angle is
/// made, too: 720 goes round twice.
int TurnZ(Object* object, float to, float seconds, TweenOptions = {});
/// Moves the object on a smooth curve through the points, which are world positions. Returns NONE if there are none.
int MoveAlong(Object* object, std::vector<vec3> points, float seconds, TweenOptions = {});

/// Cancels a tween or a delayed call.
void Cancel(int id);
/// Cancels all tweens of an object. Their completion callbacks do not run.
void CancelAll(const Object* owner);
/// Cancels all tweens of an object and of everything below it, also without their completion callbacks.
void CancelAllBelow(const Object* root);
void Pause(const Object* owner);
void Resume(const Object* owner);
bool IsTweening(const Object* owner);
bool IsTweening(int id);

}  // namespace Tween
