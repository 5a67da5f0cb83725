#pragma once

#include <optional>

#include "core/CachedTransformObject.h"
#include "records/PathPoint.h"

/// The mark at the end of the summoner's path: a circle, and a target that moves up and down above the circle. The mark
/// disappears while the summoner fights, and when she has arrived. A stage can hide the mark until a certain trigger
/// fires.
class EndPointController : public CachedTransformObject {
public:
    /// Places the mark at the last point of the summoner's path.
    static void Init(const PathPoint& point);
    /// Whether the summoner is walking ("on her journey"). False when she has stopped to fight or has arrived.
    static bool OnJor();
    /// Called when the summoner walks on (true) or stops (false). Shows or hides the mark.
    static void OnJor(bool summonerWalks);
    /// Called when a trigger (a named event of the stage) fires. The mark at the end of the summoner's path can be
    /// hidden until a certain trigger. If this is the one, the mark may appear from now on.
    static void Reveal(const std::string& triggerName);

    void OnCreated() override;

private:
    Sequence TweenTarget();
    void FadeInEndPoint() { Fade(1); }
    void FadeOutEndPoint() { Fade(0); }
    void Fade(float alpha);
    void Alpha(float alpha);

    inline static Ref<EndPointController> endPoint;
    float tweenHeight = 1.25f;  // how far the target sprite moves up and down, in units
    Ref<AnimatedSprite> circleAnim, targetAnim;
    /// The local z at which `targetAnim` is lowest. This sprite moves up and down above the end of the summoner's path.
    float oriPointZ = 0;
    std::optional<PathPoint> pointData;
    bool hidden = false;  // the mark is invisible until a certain event of the stage reveals it
    bool _onJor = false;  // the summoner is walking ("on her journey")
    int fadeTweenId = Tween::NONE;
    DESCRIBE(EndPointController, (CachedTransformObject), tweenHeight, hidden, _onJor)
};
