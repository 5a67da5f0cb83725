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

/// Swings around the start value, wider and wider. The last swing ends at the end value.
float Elastic(float t) {
    if (t <= 0 || t >= 1) return t <= 0 ? 0.0f : 1.0f;
    const float swingWidth = std::pow(2.0f, 10 * (t - 1));                        // grows to 1
    const float swingAngle = (1 - t - SWING_PERIOD / 4) * 2 * PI / SWING_PERIOD;  // ends at -PI / 2
    return -swingWidth * std::sin(swingAngle);
}

/// Moves like a ball that falls and bounces three times, but backwards.
float Bounce(float t) {
    constexpr float TIME_UNITS = 2.75f;  // the fall takes 1 unit of time, and the bounces take 1, 0.5 and 0.25
    constexpr float GRAVITY = TIME_UNITS * TIME_UNITS;  // lets the ball fall from the height 1 to 0 in 1 unit of time
    const float ballTime = 1 - t;

    // Returns the height of the ball during a bounce that reaches `topHeight` at `topTime`, the middle of the bounce.
    const auto ballHeight = [ballTime](float topTime, float topHeight) {
        const float distanceBelowTop = GRAVITY * (ballTime - topTime) * (ballTime - topTime);
        const float distanceBelowStart = distanceBelowTop + (1 - topHeight);  // the ball starts at the height 1
        return 1 - distanceBelowStart;
    };

    if (ballTime < 1 / TIME_UNITS) return ballHeight(0, 1);                              // the fall
    if (ballTime < 2 / TIME_UNITS) return ballHeight(1.5f / TIME_UNITS, 1 / 4.0f);       // the first bounce
    if (ballTime < 2.5f / TIME_UNITS) return ballHeight(2.25f / TIME_UNITS, 1 / 16.0f);  // the second bounce
    return ballHeight(2.625f / TIME_UNITS, 1 / 64.0f);                                   // the third bounce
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
