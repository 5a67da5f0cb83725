#include <cmath>
#include <numbers>

#include "engine/time/Tween.h"

namespace {
constexpr float PI = std::numbers::pi_v<float>;
constexpr float SWING_PERIOD = 0.3f;     // one swing of Elastic and Punch, as a fraction of the tween's time
constexpr float OVERSHOOT = 1.70158f;    // lets Back swing beyond the start value by a tenth of the way
constexpr float IN_OUT_FACTOR = 1.525f;  // increases OVERSHOOT for easeInOutBack

// ---- the ease-in function of each family. It returns how far the value has come after the fraction `t` of its time

template <int POWER>
float Power(float t) {
    float result = t;
    for (int i = 1; i < POWER; ++i) result *= t;
    return result;
}
float Sine(float t) { return 1 - std::cos(t * PI / 2); }
float Expo(float t) { return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1)); }
float Circ(float t) { return 1 - std::sqrt(1 - t * t); }
float Back(float t) { return t * t * ((OVERSHOOT + 1) * t - OVERSHOOT); }
/// Only for easeInOutBack.
float BackInOut(float t) { return t * t * ((OVERSHOOT * IN_OUT_FACTOR + 1) * t - OVERSHOOT * IN_OUT_FACTOR); }

/// Swings around the start value 0, wider and wider, and stops at the end value 1.
float Elastic(float t) {
    if (t <= 0 || t >= 1) return t <= 0 ? 0.0f : 1.0f;
    const float swingWidth = std::pow(2.0f, 10 * (t - 1));  // grows to 1

    // A sine wave is at its peak after a quarter of its period. This shift puts a peak at the end of the time.
    const float timeLeft = 1 - t;
    const float shiftedTime = timeLeft - SWING_PERIOD / 4;
    return -swingWidth * std::sin(shiftedTime * 2 * PI / SWING_PERIOD);
}

/// Returns the height of a bouncing ball, but backwards in time. Forwards, the ball falls from the height 1 to the
/// ground at 0, and then bounces three times: up to 1/4, 1/16 and 1/64.
float Bounce(float t) {
    const float ballTime = 1 - t;

    // The fall takes 1 unit of time, and the bounces take 1, 0.5 and 0.25 units. Together, these are 2.75 units.
    constexpr float UNITS = 2.75f;
    constexpr float FALL_END = 1 / UNITS, FIRST_BOUNCE_END = 2 / UNITS, SECOND_BOUNCE_END = 2.5f / UNITS;

    // A ball falls by GRAVITY * time * time. With this value, the ball has fallen from the height 1 to 0 at FALL_END.
    constexpr float GRAVITY = UNITS * UNITS;

    // Returns the height of the ball during a bounce. The ball reaches the top of the bounce at `topTime`. `lostHeight`
    // is how much lower this top is than the height 1, where the fall began.
    const auto ballHeight = [ballTime](float topTime, float lostHeight) {
        const float timeFromTop = ballTime - topTime;
        const float distanceBelowTop = GRAVITY * timeFromTop * timeFromTop;
        return 1 - (lostHeight + distanceBelowTop);
    };

    // The top of a bounce is in the middle of its time. For example, the first bounce lasts from 1 to 2 units,
    // with the top at 1.5.
    if (ballTime < FALL_END) return ballHeight(/*topTime=*/0, /*lostHeight=*/0);
    if (ballTime < FIRST_BOUNCE_END) return ballHeight(1.5f / UNITS, 1 - 1 / 4.0f);
    if (ballTime < SECOND_BOUNCE_END) return ballHeight(2.25f / UNITS, 1 - 1 / 16.0f);
    return ballHeight(2.625f / UNITS, 1 - 1 / 64.0f);
}

/// Swings around the start value and ends there.
float Punch(float t) {
    if (t <= 0 || t >= 1) return 0;
    return std::pow(2.0f, -10 * t) * std::sin(t * 2 * PI / SWING_PERIOD);
}
}  // namespace

float Ease(TweenType type, float timeFraction) {
    using enum TweenType;
    static constexpr struct {
        TweenType in, out, inOut;
        float (*easeIn)(float);
    } FAMILIES[] = {{easeInQuad, easeOutQuad, easeInOutQuad, Power<2>},
                    {easeInCubic, easeOutCubic, easeInOutCubic, Power<3>},
                    {easeInQuart, easeOutQuart, easeInOutQuart, Power<4>},
                    {easeInQuint, easeOutQuint, easeInOutQuint, Power<5>},
                    {easeInSine, easeOutSine, easeInOutSine, Sine},
                    {easeInExpo, easeOutExpo, easeInOutExpo, Expo},
                    {easeInCirc, easeOutCirc, easeInOutCirc, Circ},
                    {easeInBounce, easeOutBounce, easeInOutBounce, Bounce},
                    {easeInElastic, easeOutElastic, easeInOutElastic, Elastic},
                    {easeInBack, easeOutBack, notUsed, Back},
                    {notUsed, notUsed, easeInOutBack, BackInOut}};

    if (type == punch) return Punch(timeFraction);
    if (type == notUsed) return timeFraction;  // constant speed

    // Ease-out is ease-in backwards. Ease-in-out joins both.
    for (const auto& [in, out, inOut, easeIn] : FAMILIES) {
        if (type == in) return easeIn(timeFraction);
        if (type == out) return 1 - easeIn(1 - timeFraction);
        if (type == inOut)
            return timeFraction < 0.5f ? easeIn(2 * timeFraction) / 2 : 1 - easeIn(2 - 2 * timeFraction) / 2;
    }
    return timeFraction;  // `linear`, and types that are no easing functions
}
