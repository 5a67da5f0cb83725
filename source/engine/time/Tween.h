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

/// The values for two options of a tween, which changes a value gradually.
///
/// `TweenOptions::ease` is how the speed changes:
///   notUsed, linear   constant speed
///   ease..            the speed changes at the start (`In`), at the end (`Out`), or at both (`InOut`)
///   punch             swings around the start value and ends there
///   animationCurve    follows `TweenOptions::curve`
///
/// `TweenOptions::loopType` is how the tween repeats:
///   notUsed, once     runs only once
///   clamp             jumps back to the start value and runs again
///   pingPong          runs back and forth
ENUM(TweenType, notUsed, linear, easeOutQuad, easeInQuad, easeInOutQuad, easeInCubic, easeOutCubic, easeInOutCubic,
     easeInQuart, easeOutQuart, easeInOutQuart, easeInQuint, easeOutQuint, easeInOutQuint, easeInSine, easeOutSine,
     easeInOutSine, easeInExpo, easeOutExpo, easeInOutExpo, easeInCirc, easeOutCirc, easeInOutCirc, easeInBounce,
     easeOutBounce, easeInOutBounce, easeInBack, easeOutBack, easeInOutBack, easeInElastic, easeOutElastic,
     easeInOutElastic, punch, once, clamp, pingPong, animationCurve)

/// Returns how far a tween has come after this fraction of its duration: 0 is its start value, and 1 its end value.
/// Some types also go below 0 or above 1 on their way.
float Ease(TweenType type, float timeFraction);

/// The options of a tween. By default it runs once, with constant speed, without delay, on game time.
struct TweenOptions {
    TweenType ease = TweenType::notUsed;
    std::shared_ptr<const Curve> curve;  // how the value changes over time if `ease` is `animationCurve`
    /// How the tween repeats. By default, it runs only once. With `pingPong`, it runs back and forth. With `clamp`, it
    /// jumps back to the start value each time, although the name suggests something else.
    TweenType loopType = TweenType::notUsed;
    float delay = 0;
    bool isRealTime = false;  // if true, the tween runs in real time, and so also while the game is paused

    /// Called when the tween has finished. The tween no longer exists then.
    std::function<void()> then;
    /// The name of a member function that is called when the tween has finished. The function runs on all behaviours
    /// of `onCompleteTarget` that have it. It does not run while that object is inactive.
    std::string onComplete;
    Ref<Object> onCompleteTarget;
    Argument onCompleteParam;
    /// The name of a member function that is called in every frame of the tween. The function runs on all behaviours
    /// of `onUpdateTarget` that have it. It does not run while that object is inactive.
    std::string onUpdate;
    Ref<Object> onUpdateTarget;
    Argument onUpdateParam;
};

/// The owner of a tween: an object, a behaviour, or null for none. The tween ends when its owner is destroyed, or
/// returned to the `Pool` of unused objects. Pass `this` if the callback of the tween uses members of a behaviour.
struct TweenOwner {
    TweenOwner(std::nullptr_t) {}
    TweenOwner(Object* owner) : object(owner) {}
    TweenOwner(Behaviour* owner);
    template <class T>
    TweenOwner(const Ref<T>& owner) : TweenOwner(owner.Get()) {}

    Object* object = nullptr;
    Behaviour* behaviour = nullptr;
};

/// A tween changes a value gradually, for example the position of an object. The tween continues while its object is
/// inactive. It ends when the object is destroyed, or returned to the `Pool` of unused objects.
///
/// The functions that start a tween return its id, which is above 0. To call something later without changing a value,
/// use `Behaviour::CallLater`.
namespace Tween {

constexpr int NONE = -1;  // the id of no tween

/// Calls `step` in every frame with the current value, which changes from `from` to `to`.
int Value(TweenOwner owner, float from, float to, float seconds, std::function<void(float)> step, TweenOptions = {});
int Value(TweenOwner owner, vec3 from, vec3 to, float seconds, std::function<void(vec3)> step, TweenOptions = {});

/// Moves the object to a position in the world. `MoveLocal` moves it to a position relative to its parent.
int Move(Object* object, vec3 to, float seconds, TweenOptions = {});
int MoveLocal(Object* object, vec3 to, float seconds, TweenOptions = {});
int MoveLocalX(Object* object, float to, float seconds, TweenOptions = {});
int MoveLocalY(Object* object, float to, float seconds, TweenOptions = {});
int MoveLocalZ(Object* object, float to, float seconds, TweenOptions = {});
int Scale(Object* object, vec3 to, float seconds, TweenOptions = {});
int ScaleX(Object* object, float to, float seconds, TweenOptions = {});
int ScaleY(Object* object, float to, float seconds, TweenOptions = {});
/// Turns the object to these angles in the world, in degrees. It turns the shortest way.
int Turn(Object* object, vec3 to, float seconds, TweenOptions = {});
/// Turns the object about its own z axis to the angle `to`, in degrees. The object turns the shortest way, plus one
/// full turn for each 360 degrees in `to`. For example, an object at 0 degrees turns twice if `to` is 720.
int TurnZ(Object* object, float to, float seconds, TweenOptions = {});
/// Moves the object on a smooth curve through these positions in the world. Returns NONE if `points` is empty.
int MoveAlong(Object* object, std::vector<vec3> points, float seconds, TweenOptions = {});

/// Cancels a tween or a delayed call.
void Cancel(int id);
/// Cancels all tweens of an object, but not its delayed calls. `TweenOptions::then` is not called.
void CancelAll(const Object* owner);
/// Cancels all tweens of this object and of all objects below it, but not their delayed calls.
void CancelAllBelow(const Object* root);
void Pause(const Object* owner);
void Resume(const Object* owner);
bool IsTweening(const Object* owner);
bool IsTweening(int id);

}  // namespace Tween
