#include <cmath>
#include <numbers>

#include "engine/time/Tween.h"

namespace {
constexpr float PI = std::numbers::pi_v<float>;
constexpr float BACK = 1.70158f;
constexpr float BACK_BOTH = BACK * 1.525f;

float Power(float t, int power) {
    float result = t;
    while (--power > 0) result *= t;
    return result;
}
float In(float t, int power) { return Power(t, power); }
float Out(float t, int power) { return 1 - Power(1 - t, power); }

/// Two halves, each the given movement at half size.
template <class Move>
float Both(float t, Move in) {
    return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
}

/// Falls, then hops three times, each time lower.
float BounceOut(float t) {
    constexpr float HEIGHT = 7.5625f, STEP = 2.75f;
    const auto hop = [t](float middle, float foot) { return HEIGHT * (t - middle) * (t - middle) + foot; };
    if (t < 1 / STEP) return hop(0, 0);
    if (t < 2 / STEP) return hop(1.5f / STEP, 0.75f);
    if (t < 2.5f / STEP) return hop(2.25f / STEP, 0.9375f);
    return hop(2.625f / STEP, 0.984375f);
}
float BounceIn(float t) { return 1 - BounceOut(1 - t); }
float ExpoIn(float t) { return t <= 0 ? 0 : std::pow(2.0f, 10 * (t - 1)); }
float CircIn(float t) { return 1 - std::sqrt(1 - t * t); }
float BackIn(float t) { return t * t * ((BACK + 1) * t - BACK); }
float BackBothIn(float t) { return t * t * ((BACK_BOTH + 1) * t - BACK_BOTH); }
float ElasticOut(float t) {
    if (t <= 0 || t >= 1) return t <= 0 ? 0.0f : 1.0f;
    constexpr float PERIOD = 0.3f;
    return std::pow(2.0f, -10 * t) * std::sin((t - PERIOD / 4) * 2 * PI / PERIOD) + 1;
}
float ElasticIn(float t) { return 1 - ElasticOut(1 - t); }
/// A blow: swings about the start and ends there.
float Punch(float t) {
    if (t <= 0 || t >= 1) return 0;
    constexpr float PERIOD = 0.3f;
    return std::pow(2.0f, -10 * t) * std::sin(t * 2 * PI / PERIOD);
}
}  // namespace

float Ease(TweenType type, float t) {
    using enum TweenType;
    switch (type) {
        case easeInQuad:
            return In(t, 2);
        case easeOutQuad:
            return Out(t, 2);
        case easeInOutQuad:
            return Both(t, [](float h) { return In(h, 2); });
        case easeInCubic:
            return In(t, 3);
        case easeOutCubic:
            return Out(t, 3);
        case easeInOutCubic:
            return Both(t, [](float h) { return In(h, 3); });
        case easeInQuart:
            return In(t, 4);
        case easeOutQuart:
            return Out(t, 4);
        case easeInOutQuart:
            return Both(t, [](float h) { return In(h, 4); });
        case easeInQuint:
            return In(t, 5);
        case easeOutQuint:
            return Out(t, 5);
        case easeInOutQuint:
            return Both(t, [](float h) { return In(h, 5); });
        case easeInSine:
            return 1 - std::cos(t * PI / 2);
        case easeOutSine:
            return std::sin(t * PI / 2);
        case easeInOutSine:
            return (1 - std::cos(t * PI)) / 2;
        case easeInExpo:
            return ExpoIn(t);
        case easeOutExpo:
            return 1 - ExpoIn(1 - t);
        case easeInOutExpo:
            return Both(t, ExpoIn);
        case easeInCirc:
            return CircIn(t);
        case easeOutCirc:
            return 1 - CircIn(1 - t);
        case easeInOutCirc:
            return Both(t, CircIn);
        case easeInBounce:
            return BounceIn(t);
        case easeOutBounce:
            return BounceOut(t);
        case easeInOutBounce:
            return Both(t, BounceIn);
        case easeInBack:
            return BackIn(t);
        case easeOutBack:
            return 1 - BackIn(1 - t);
        case easeInOutBack:
            return Both(t, BackBothIn);
        case easeInElastic:
            return ElasticIn(t);
        case easeOutElastic:
            return ElasticOut(t);
        case easeInOutElastic:
            return Both(t, ElasticIn);
        case punch:
            return Punch(t);
        default:
            return t;
    }
}
