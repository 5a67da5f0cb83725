#include <cmath>
#include <numbers>

#include "engine/time/Tween.h"

namespace {
constexpr float PI = std::numbers::pi_v<float>;
constexpr float PERIOD = 0.3f;  // of Elastic and Punch
constexpr float FARTHER = 1.70158f;

// The ease-in function of each family, from 0 to 1. Ease-out and ease-in-out are derived from it.

template <int POWER>
float Power(float t) {
    float result = t;
    for (int i = 1; i < POWER; ++i) result *= t;
    return result;
}
float Sine(float t) { return 1 - std::cos(t * PI / 2); }
float Expo(float t) { return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1)); }
float Circ(float t) { return 1 - std::sqrt(1 - t * t); }
float Back(float t) { return t * t * ((FARTHER + 1) * t - FARTHER); }
float BackBoth(float t) { return t * t * ((FARTHER * 1.525f + 1) * t - FARTHER * 1.525f); }
float Elastic(float t) {
    if (t <= 0 || t >= 1) return t <= 0 ? 0.0f : 1.0f;
    return -std::pow(2.0f, 10 * (t - 1)) * std::sin((1 - t - PERIOD / 4) * 2 * PI / PERIOD);
}
/// Bounces three times, higher each time, and then rises to the end.
float Bounce(float t) {
    constexpr float HEIGHT = 7.5625f, STEP = 2.75f;
    const float left = 1 - t;
    const auto hop = [left](float middle, float foot) {
        return 1 - (HEIGHT * (left - middle) * (left - middle) + foot);
    };
    if (left < 1 / STEP) return hop(0, 0);
    if (left < 2 / STEP) return hop(1.5f / STEP, 0.75f);
    if (left < 2.5f / STEP) return hop(2.25f / STEP, 0.9375f);
    return hop(2.625f / STEP, 0.984375f);
}

/// Swings around the start value and ends there.
float Punch(float t) {
    if (t <= 0 || t >= 1) return 0;
    return std::pow(2.0f, -10 * t) * std::sin(t * 2 * PI / PERIOD);
}
}  // namespace

float Ease(TweenType type, float t) {
    using enum TweenType;
    static constexpr struct {
        TweenType in, out, both;
        float (*begin)(float);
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
                    {notUsed, notUsed, easeInOutBack, BackBoth}};

    if (type == punch) return Punch(t);
    if (type == notUsed) return t;
    for (const auto& [in, out, both, begin] : FAMILIES) {
        if (type == in) return begin(t);
        if (type == out) return 1 - begin(1 - t);
        if (type == both) return t < 0.5f ? begin(2 * t) / 2 : 1 - begin(2 - 2 * t) / 2;
    }
    return t;
}
