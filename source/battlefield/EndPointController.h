#pragma once

#include <optional>

#include "core/CachedTransformObject.h"
#include "records/PathPoint.h"

/// The mark at the end of the summoner's path: a circle, and a target that moves up and down above it. It is visible
/// while the summoner walks. If the point has a reveal trigger, it stays hidden until that fires.
class EndPointController : public CachedTransformObject {
public:
    static void Init(const PathPoint& point);
    /// Whether the summoner is walking. False when she has stopped to fight or has arrived.
    static bool OnJor();
    /// Called when the summoner walks on (true) or stops (false). Shows or hides the mark.
    static void OnJor(bool summonerWalks);
    /// Shows a hidden mark if this is its reveal trigger.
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
    bool hidden = false;  // until the reveal trigger fires
    bool _onJor = false;  // the summoner is walking
    int fadeTweenId = Tween::NONE;
    DESCRIBE(EndPointController, (CachedTransformObject), tweenHeight, hidden, _onJor)
};
