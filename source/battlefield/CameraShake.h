#pragma once

#include "core/Singleton.h"

/// Shakes the view. The battle's camera is a child of this object.
class CameraShake : public Singleton<CameraShake> {
public:
    static constexpr float USE_DEFAULT = -1;  // stands for the value that the scene has set

    /// Swings the view once to both sides and back. Replaces a swing that has not ended.
    void Shake(float customIntensity = USE_DEFAULT, float customShakeDuration = USE_DEFAULT);
    /// Makes one swing after the other for `totalSeconds`. Ends early if the behaviour that has started this sequence
    /// is disabled: `Start(camera->ShakeTheCamera(1, 0.5f, 0.15f))`
    Sequence ShakeTheCamera(float customIntensity, float totalSeconds, float secondsPerSwing);
    /// Moves the camera back to its usual position after a swing.
    void ResetPos();
    /// Returns the value with a random sign.
    static float GetPositiveOrNegativeValue(float value);
    /// Returns the offset of a swing, in one of four random diagonal directions.
    static vec3 GetToShakeVector3(float intensity);

private:
    float intensity = 3;
    float shakeDuration = 0.3f;
    int tweenId = Tween::NONE;
    DESCRIBE(CameraShake, (CachedTransformObject), intensity, shakeDuration, ResetPos)
};
