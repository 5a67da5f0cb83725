#pragma once

#include "core/Singleton.h"

/// Shakes the view: the battle's camera hangs below it.
class CameraShake : public Singleton<CameraShake> {
public:
    static constexpr float USUAL = -1;

    /// One swing. It ends the one before.
    void Shake(float customIntensity = USUAL, float customShakeDuration = USUAL);
    /// Swing after swing, for as long as whoever starts it is there: `Start(camera->ShakeTheCamera(1, 0.5f, 0.15f))`
    Sequence ShakeTheCamera(float customIntensity, float duration, float swing);
    void ResetPos();
    /// By lot.
    static float GetPositiveOrNegativeValue(float value);
    /// How far a swing goes, in one of four directions.
    static vec3 GetToShakeVector3(float intensity);

private:
    float intensity = 3;
    float shakeDuration = 0.3f;
    int tweenId = Tween::NONE;
    DESCRIBE(CameraShake, (CachedTransformObject), intensity, shakeDuration, ResetPos)
};
