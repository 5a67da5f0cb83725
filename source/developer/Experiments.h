#pragma once

#include <array>
#include <vector>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class Drawable;
class UiAnimateController;

// What the authors try things out with. No layout of the game has any of it.

/// Two commands for drawing up a layout.
class TestAlter : public Behaviour {
    /// Puts the object in the middle of the design, while its children stay where they are.
    void ReposAllObjects();
    /// Puts the pivot of its sprite and its collider in the middle.
    void ReposUI();
    DESCRIBE(TestAlter, (), ReposAllObjects, ReposUI)
};

/// Flies to a target along an arc whenever the space key is pressed.
class TestScript2 : public Behaviour {
public:
    void OnCreated() override;
    void OnFrame() override;
    void MoveTargetToPoint2(vec3 start, vec3 end, float widthPerc, float height, float time);
    /// The same arc with all its moves set off at once.
    void MoveTargetToPoint(vec3 start, vec3 end, float widthPerc, float height, float time);
    /// 31 points from `a` to `d`.
    static std::vector<vec3> GetBezierPath(vec3 a, vec3 b, vec3 c, vec3 d);

private:
    void LayArc(vec3 start, vec3 end, float widthPerc, float height);
    /// How the body is turned on the way from a point of the arc.
    vec3 AnglesAt(int index) const;
    void SetTweenArcFirstHalf();
    void SetTweenArcSecondHalf();
    void TweenArc(float value);
    void Disable();

    float widthPerc = 0.25f, height = 0, time = 0.5f;
    Ref<Object> moveToTransform;
    Ref<Drawable> body;  // turns along the way
    vec3 initPos{0};
    std::vector<vec3> bezierDefault;
    int maxIndex = 0;  // of the highest point
    float duration = 0;
    int arcIndex = -1;
    DESCRIBE(TestScript2, (), widthPerc, height, time, moveToTransform, body, maxIndex, arcIndex)
};

/// Plays an animation from its first picture when it is pressed.
class TestUIAnim : public Behaviour, public Touchable {
public:
    void OnPress(bool isPressed) override;

private:
    Ref<UiAnimateController> animObj;
    DESCRIBE(TestUIAnim, (), animObj)
};

/// Makes an object wider and wider.
class TestCode : public Behaviour {
public:
    void OnFrame() override;

private:
    Ref<Object> goTransform;
    DESCRIBE(TestCode, (), goTransform)
};

/// Logs where its object is, from the first time that it moves.
class TransformChecker : public Behaviour {
public:
    void OnCreated() override { movesBefore = object->Moves(); }
    void OnFrame() override;

private:
    std::uint32_t movesBefore = 0;
    DESCRIBE(TransformChecker, ())
};
