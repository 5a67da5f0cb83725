#include "Motion.h"

#include <cmath>
#include <stdexcept>

#include "Formula.h"

namespace bake {
namespace {

/// The steps per frame in which springs are simulated, and the rounds that a loop is played until its springs repeat.
constexpr int SPRING_STEPS = 4, SETTLING_ROUNDS = 3;

/// As shares of the time that a foot is on the ground: when it is flat after the heel has come down, and when the heel
/// rises again.
constexpr double HEEL = 0.2, TOES = 0.6;

double Eased(Ease ease, double t) {
    switch (ease) {
        case Ease::Fast:
            return t * t * std::sqrt(t);
        case Ease::Soft:
            return 1 - (1 - t) * (1 - t);
        case Ease::Even:
            return t;
        case Ease::Spring:
            return 1 - std::cos(t * 2.5 * M_PI) * std::exp(-4 * t) * (1 - t);
        case Ease::Jump:
            return 0;
        default:
            return t * t * (3 - 2 * t);
    }
}

/// Returns a value between two keys. At a key with Ease::Flow, the speed follows from the keys before and after it.
double Between(const Motion& motion, int from, int to, double t, const std::string& name) {
    const int count = int(motion.keys.size());
    auto key = [&](int index) -> const Key& { return motion.keys[(index + count) % count]; };
    auto valueAt = [&](int index) { return key(index).pose.numbers.at(name); };
    auto timeAt = [&](int index) { return key(index).at + motion.frames * std::floor(double(index) / count); };
    const double start = valueAt(from), end = valueAt(to);
    const bool leavesInFlow = key(from).ease == Ease::Flow, arrivesInFlow = key(to).ease == Ease::Flow;
    if (!leavesInFlow && !arrivesInFlow) return start + (end - start) * Eased(key(to).ease, t);

    const double span = timeAt(to) - timeAt(from);
    auto speedAt = [&](int index) {
        if (!motion.loop && (index == 0 || index == count - 1)) return 0.0;
        return (valueAt(index + 1) - valueAt(index - 1)) / (timeAt(index + 1) - timeAt(index - 1)) * span;
    };
    const double leaving = leavesInFlow ? speedAt(from) : 0, arriving = arrivesInFlow ? speedAt(to) : 0;
    const double t2 = t * t, t3 = t2 * t;
    return start * (2 * t3 - 3 * t2 + 1) + leaving * (t3 - 2 * t2 + t) + end * (3 * t2 - 2 * t3) + arriving * (t3 - t2);
}

void Walk(const Stride& stride, double round, Pose& pose) {
    const double phase = round + stride.start - std::floor(round + stride.start);
    double forward, lift = 0, tip;
    if (phase < stride.ground) {
        const double t = phase / stride.ground;
        forward = 0.5 - t;
        tip = std::max(0.0, 1 - t / HEEL) - std::pow(std::max(0.0, (t - TOES) / (1 - TOES)), 2);
    } else {
        const double t = (phase - stride.ground) / (1 - stride.ground);
        forward = -0.5 + Eased(Ease::Smooth, t);
        lift = std::sin(t * M_PI);
        tip = -1 + 2 * Eased(Ease::Smooth, t);
    }
    pose.numbers["step" + stride.foot] += forward * stride.length;
    pose.numbers["lift" + stride.foot] += lift * stride.lift;
    if (stride.roll) pose.numbers.at("toe" + stride.foot) += tip * stride.roll;
}

Pose PoseAt(const Motion& motion, const std::vector<Derived>& derived, double frame) {
    if (motion.loop) frame = std::fmod(frame, motion.frames);
    const int count = int(motion.keys.size());
    int from = 0;
    while (from + 1 < count && motion.keys[from + 1].at <= frame) from++;
    const int to = from + 1 < count ? from + 1 : motion.loop ? count : from;

    Pose pose = motion.keys[from].pose;
    if (to != from) {
        const double start = motion.keys[from].at, end = to < count ? motion.keys[to].at : motion.frames;
        const double t = (frame - start) / (end - start);
        for (auto& [name, value] : pose.numbers) value = Between(motion, from, to, t, name);
    }
    for (auto& wave : motion.waves) {
        pose.numbers[wave.of] += wave.height * std::sin((frame / wave.period + wave.start) * 2 * M_PI);
    }
    for (auto& stride : motion.strides) Walk(stride, frame / motion.frames, pose);
    auto valueOf = [&](const std::string& name) {
        auto found = pose.numbers.find(name);
        if (found == pose.numbers.end()) throw std::invalid_argument("unknown value " + name);
        return found->second;
    };
    for (auto& value : derived) pose.numbers[value.name] = Calculate(value.formula, valueOf);
    return pose;
}

}  // namespace

std::vector<Pose> Frames(const Motion& motion, const std::vector<Derived>& derived,
                         const std::vector<Spring>& springs) {
    struct Loose {
        double place = 0, speed = 0;
    };
    std::vector<Loose> loose(springs.size());
    std::vector<Pose> frames;
    const double step = 1 / (motion.rate * SPRING_STEPS);
    const int rounds = motion.loop && !springs.empty() ? SETTLING_ROUNDS : 1;
    for (int tick = 0; tick < rounds * motion.frames * SPRING_STEPS; tick++) {
        const bool isFrame = tick % SPRING_STEPS == 0 && tick >= (rounds - 1) * motion.frames * SPRING_STEPS;
        if (springs.empty() && !isFrame) continue;
        Pose pose = PoseAt(motion, derived, double(tick) / SPRING_STEPS);
        const std::map<std::string, double> firm = pose.numbers;
        auto valueOf = [&](const std::string& name) {
            auto found = firm.find(name);
            if (found == firm.end()) throw std::invalid_argument("unknown value " + name);
            return found->second;
        };
        for (std::size_t i = 0; i < springs.size(); i++) {
            const double hold = Calculate(springs[i].of, valueOf), pull = 2 * M_PI * springs[i].speed;
            auto& [place, speed] = loose[i];
            if (tick == 0) place = hold;
            speed += (pull * pull * (hold - place) - 2 * springs[i].damping * pull * speed) * step;
            place += speed * step;
            pose.numbers[springs[i].name] = springs[i].most * std::tanh((place - hold) / springs[i].most);
        }
        if (isFrame) frames.push_back(std::move(pose));
    }
    return frames;
}

}  // namespace bake
