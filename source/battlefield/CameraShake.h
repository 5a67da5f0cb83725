#pragma once

#include "core/Singleton.h"

/// Shakes the view. The battle's camera is a child of this object.
class CameraShake : public Singleton<CameraShake> {
public:
    static constexpr float USE_DEFAULT = -1;  // passed to Shake: use the value of `intensity` or `shakeDuration`

    /// Swings the view once: diagonally to one side, to the opposite side, and back. `customIntensity` is how far the
    /// view moves both horizontally and vertically, in units. `customShakeDuration` is the length of the swing in
    /// seconds. Ends a previous swing.
    void Shake(float customIntensity = USE_DEFAULT, float customShakeDuration = USE_DEFAULT);
    /// Shakes the view for at least `totalSeconds`, by calling Shake for one swing after the other.
    Sequence ShakeTheCamera(float customIntensity, float totalSeconds, float secondsPerSwing);
    /// Moves the view back to its usual position after a swing.
    void ResetPos();
    /// Returns the value with a random sign.
    static float GetPositiveOrNegativeValue(float value);
    /// Returns a movement in a random diagonal direction: `intensity` units to the left or right, and as many up or
    /// down.
    static vec3 GetToShakeVector3(float intensity);

private:
    float intensity = 3;         // how far a swing moves the view sideways, and also up or down, in units
    float shakeDuration = 0.3f;  // seconds of a swing
    int tweenId = Tween::NONE;
    DESCRIBE(CameraShake, (CachedTransformObject), intensity, shakeDuration, ResetPos)
};
