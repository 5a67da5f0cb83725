#pragma once

#include "core/Singleton.h"

/// Shakes the view. The battle's camera is a child of this object.
class CameraShake : public Singleton<CameraShake> {
public:
    static constexpr float USE_DEFAULT = -1;  // passed to Shake: use the value of `intensity` or `shakeDuration`

    /// Swings the view once to both sides and back, in `customShakeDuration` seconds. The direction is diagonal: the
    /// view moves by `customIntensity` units sideways, and by as many up or down. Ends a previous swing.
    void Shake(float customIntensity = USE_DEFAULT, float customShakeDuration = USE_DEFAULT);
    /// Shakes the view for at least `totalSeconds`, one swing after the other. Ends early if the behaviour that runs
    /// this sequence is disabled.
    Sequence ShakeTheCamera(float customIntensity, float totalSeconds, float secondsPerSwing);
    /// Moves the view back to its usual position after a swing.
    void ResetPos();
    /// Returns the value with a random sign.
    static float GetPositiveOrNegativeValue(float value);
    /// Returns how far a swing moves the view to the side. Chooses one of the four diagonal directions at random.
    static vec3 GetToShakeVector3(float intensity);

private:
    float intensity = 3;         // how far a swing moves the view sideways, and also up or down, in units
    float shakeDuration = 0.3f;  // seconds of a swing
    int tweenId = Tween::NONE;
    DESCRIBE(CameraShake, (CachedTransformObject), intensity, shakeDuration, ResetPos)
};
