#pragma once

#include <array>
#include <vector>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class Drawable;
class UiAnimateController;

// Behaviours for experiments. No layout of the game uses them.

/// Two commands that help to edit a layout.
class TestAlter : public Behaviour {
    /// Moves this object from position 0 to the middle of an interface of 1024 x 768 units. Its children stay where
    /// they are on the screen. Despite the function's name, no other objects are moved.
    void ReposAllObjects();
    /// Sets the sprite's pivot to its middle, and moves the middle of the collider to the object's position.
    void ReposUI();
    DESCRIBE(TestAlter, (), ReposAllObjects, ReposUI)
};

/// Moves its object to a target along an arc when the space key is pressed.
class TestScript2 : public Behaviour {
public:
    void OnCreated() override;
    void OnFrame() override;
    /// Moves the object along an arc from `start` to `end` in `time` seconds. A greater `height` makes the arc higher,
    /// and a greater `widthPerc` makes its top flatter.
    void MoveTargetToPoint2(vec3 start, vec3 end, float widthPerc, float height, float time);
    /// Moves the object along an arc from `start` to `end` in `time` seconds. A greater `height` makes the arc higher,
    /// and a greater `widthPerc` makes its top flatter. Unlike `MoveTargetToPoint2`, plans all steps of the movement at
    /// once.
    void MoveTargetToPoint(vec3 start, vec3 end, float widthPerc, float height, float time);
    /// Returns 31 points of a Bezier curve from `a` to `d`. The points `b` and `c` pull the curve towards them.
    static std::vector<vec3> GetBezierPath(vec3 a, vec3 b, vec3 c, vec3 d);

private:
    void PrepareArc(vec3 start, vec3 end, float widthPerc, float height);
    /// Returns the angles, in degrees, to which the sprite `body` turns on the way from this point of the arc to the
    /// next one.
    vec3 BodyAnglesAt(int pointIndex) const;
    void SetTweenArcFirstHalf();
    void SetTweenArcSecondHalf();
    void TweenArc(float arcPosition);
    void Disable();

    float widthPerc = 0.25f, height = 0, time = 0.5f;
    Ref<Object> moveToTransform;
    Ref<Drawable> body;  // turns in the direction of the movement
    vec3 initPos{0};
    std::vector<vec3> bezierDefault;
    int maxIndex = 0;  // index of the highest point of the arc
    float duration = 0;
    int arcIndex = -1;
    DESCRIBE(TestScript2, (), widthPerc, height, time, moveToTransform, body, maxIndex, arcIndex)
};

/// Plays an animation from its first frame when the player presses this object.
class TestUIAnim : public Behaviour, public Touchable {
public:
    void OnPress(bool isPressed) override;

private:
    Ref<UiAnimateController> animObj;
    DESCRIBE(TestUIAnim, (), animObj)
};

/// Makes an object wider in each frame.
class TestCode : public Behaviour {
public:
    void OnFrame() override;

private:
    Ref<Object> goTransform;
    DESCRIBE(TestCode, (), goTransform)
};

/// Logs the position of its object in each frame. Begins when the object or one of its parents is moved, rotated or
/// scaled for the first time.
class TransformChecker : public Behaviour {
public:
    void OnCreated() override { initialTransformVersion = object->TransformVersion(); }
    void OnFrame() override;

private:
    std::uint32_t initialTransformVersion = 0;
    DESCRIBE(TransformChecker, ())
};
