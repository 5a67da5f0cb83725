#pragma once

#include <optional>

#include "core/CachedTransformObject.h"
#include "records/PathPoint.h"

/// Marks the end of the way: a circle, and a target that bobs over it. It shows while the summoner walks; with a reveal
/// trigger, not before that has fired.
class EndPointController : public CachedTransformObject {
public:
    static void Init(const PathPoint& point);
    /// The summoner walks; false: she has stopped to fight, or is there.
    static bool OnJor();
    static void OnJor(bool walks);
    static void Reveal(const std::string& triggerName);

    void OnCreated() override;

private:
    Sequence TweenTarget();
    void FadeInEndPoint() { Fade(1); }
    void FadeOutEndPoint() { Fade(0); }
    void Fade(float alpha);
    void Alpha(float alpha);

    inline static Ref<EndPointController> endPoint;
    float tweenHeight = 1.25f;  // how far the target rises
    Ref<AnimatedSprite> circleAnim, targetAnim;
    float oriPointZ = 0;
    std::optional<PathPoint> pointData;
    bool hidden = false;  // until its trigger fires
    bool _onJor = false;
    int fade = Tween::NONE;
    DESCRIBE(EndPointController, (CachedTransformObject), tweenHeight, hidden, _onJor)
};
