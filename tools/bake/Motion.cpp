#include "Motion.h"

#include <cmath>
#include <stdexcept>

#include "Formula.h"

namespace bake {
namespace {

/// The steps per frame in which springs are simulated, and how often a loop is played until its springs move the same
/// way each time.
constexpr int SPRING_STEPS_PER_FRAME = 4, SPRING_SETTLING_LOOPS = 3;

/// When the foot has rolled flat onto the ground after the heel has come down, and when the heel rises again. Both are
/// shares of the time that the foot is on the ground.
constexpr double HEEL_DOWN_END = 0.2, HEEL_RISE_START = 0.6;

/// Returns how far the values have changed, from 0 to 1, after this share of the time between two keys.
double ApplyEase(Ease ease, double progress) {
    switch (ease) {
        case Ease::Fast:
            return progress * progress * std::sqrt(progress);
        case Ease::Soft:
            return 1 - (1 - progress) * (1 - progress);
        case Ease::Even:
            return progress;
        case Ease::Spring:
            return 1 - std::cos(progress * 2.5 * M_PI) * std::exp(-4 * progress) * (1 - progress);
        case Ease::Jump:
            return 0;
        default:
            return progress * progress * (3 - 2 * progress);
    }
}

/// Returns a value between two keys. At a key with Ease::Flow, the speed follows from the keys before and after it.
/// After the last key of a loop comes the first one again, with the index `count`.
double InterpolateValue(const Motion& motion, int fromKey, int toKey, double progress, const std::string& name) {
    const int count = int(motion.keys.size());
    auto key = [&](int index) -> const Key& { return motion.keys[(index + count) % count]; };
    auto valueAt = [&](int index) { return key(index).pose.numbers.at(name); };
    auto timeAt = [&](int index) { return key(index).frame + motion.frameCount * std::floor(double(index) / count); };
    const double start = valueAt(fromKey), end = valueAt(toKey);
    const bool flowsFromStart = key(fromKey).ease == Ease::Flow, flowsIntoEnd = key(toKey).ease == Ease::Flow;
    if (!flowsFromStart && !flowsIntoEnd) return start + (end - start) * ApplyEase(key(toKey).ease, progress);

    const double duration = timeAt(toKey) - timeAt(fromKey);
    auto speedAt = [&](int index) {
        if (!motion.isLoop && (index == 0 || index == count - 1)) return 0.0;
        return (valueAt(index + 1) - valueAt(index - 1)) / (timeAt(index + 1) - timeAt(index - 1)) * duration;
    };
    const double startSpeed = flowsFromStart ? speedAt(fromKey) : 0, endSpeed = flowsIntoEnd ? speedAt(toKey) : 0;
    // A cubic curve that has these speeds at its ends.
    const double squared = progress * progress, cubed = squared * progress;
    return start * (2 * cubed - 3 * squared + 1) + startSpeed * (cubed - 2 * squared + progress) +
           end * (3 * squared - 2 * cubed) + endSpeed * (cubed - squared);
}

/// Moves one foot of a walking figure: back with the ground, then up and forward. `clipProgress` is from 0 to 1.
void AddStep(const Stride& stride, double clipProgress, Pose& pose) {
    const double phase = clipProgress + stride.phase - std::floor(clipProgress + stride.phase);
    double forward, lift = 0, toeLift;
    if (phase < stride.groundShare) {
        const double groundProgress = phase / stride.groundShare;
        forward = 0.5 - groundProgress;
        toeLift = std::max(0.0, 1 - groundProgress / HEEL_DOWN_END) -
                  std::pow(std::max(0.0, (groundProgress - HEEL_RISE_START) / (1 - HEEL_RISE_START)), 2);
    } else {
        const double swingProgress = (phase - stride.groundShare) / (1 - stride.groundShare);
        forward = -0.5 + ApplyEase(Ease::Smooth, swingProgress);
        lift = std::sin(swingProgress * M_PI);
        toeLift = -1 + 2 * ApplyEase(Ease::Smooth, swingProgress);
    }
    pose.numbers["step" + stride.foot] += forward * stride.groundDistance;
    pose.numbers["lift" + stride.foot] += lift * stride.liftHeight;
    if (stride.toeAngle) pose.numbers.at("toe" + stride.foot) += toeLift * stride.toeAngle;
}

/// Returns the pose at a moment of a clip: the interpolated keys, plus swings and steps, and the values calculated from
/// them.
Pose PoseAt(const Motion& motion, const std::vector<DerivedValue>& derived, double frame) {
    if (motion.isLoop) frame = std::fmod(frame, motion.frameCount);
    const int count = int(motion.keys.size());
    int fromKey = 0;
    while (fromKey + 1 < count && motion.keys[fromKey + 1].frame <= frame) fromKey++;
    const int toKey = fromKey + 1 < count ? fromKey + 1 : motion.isLoop ? count : fromKey;

    Pose pose = motion.keys[fromKey].pose;
    if (toKey != fromKey) {
        const double start = motion.keys[fromKey].frame,
                     end = toKey < count ? motion.keys[toKey].frame : motion.frameCount;
        const double progress = (frame - start) / (end - start);
        for (auto& [name, value] : pose.numbers) value = InterpolateValue(motion, fromKey, toKey, progress, name);
    }
    for (auto& wave : motion.waves) {
        pose.numbers[wave.valueName] += wave.amplitude * std::sin((frame / wave.period + wave.phase) * 2 * M_PI);
    }
    for (auto& stride : motion.strides) AddStep(stride, frame / motion.frameCount, pose);
    auto valueOf = [&](const std::string& name) {
        auto found = pose.numbers.find(name);
        if (found == pose.numbers.end()) throw std::invalid_argument("unknown value " + name);
        return found->second;
    };
    for (auto& value : derived) pose.numbers[value.name] = Calculate(value.formula, valueOf);
    return pose;
}

}  // namespace

/// Returns the pose of each frame. Springs are simulated in small steps. A loop is played several times until they have
/// settled, and only the last time counts.
std::vector<Pose> CalculatePoses(const Motion& motion, const std::vector<DerivedValue>& derived,
                                 const std::vector<Spring>& springs) {
    struct SpringState {
        double position = 0, speed = 0;
    };
    std::vector<SpringState> springStates(springs.size());
    std::vector<Pose> poses;
    const double stepSeconds = 1 / (motion.frameRate * SPRING_STEPS_PER_FRAME);
    const int loopCount = motion.isLoop && !springs.empty() ? SPRING_SETTLING_LOOPS : 1;
    for (int tick = 0; tick < loopCount * motion.frameCount * SPRING_STEPS_PER_FRAME; tick++) {
        const bool isFrame =
            tick % SPRING_STEPS_PER_FRAME == 0 && tick >= (loopCount - 1) * motion.frameCount * SPRING_STEPS_PER_FRAME;
        if (springs.empty() && !isFrame) continue;
        Pose pose = PoseAt(motion, derived, double(tick) / SPRING_STEPS_PER_FRAME);
        const std::map<std::string, double> ownValues = pose.numbers;
        auto valueOf = [&](const std::string& name) {
            auto found = ownValues.find(name);
            if (found == ownValues.end()) throw std::invalid_argument("unknown value " + name);
            return found->second;
        };
        for (std::size_t i = 0; i < springs.size(); i++) {
            const double target = Calculate(springs[i].followedFormula, valueOf),
                         angularFrequency = 2 * M_PI * springs[i].frequency;
            auto& [position, speed] = springStates[i];
            if (tick == 0) position = target;
            speed += (angularFrequency * angularFrequency * (target - position) -
                      2 * springs[i].damping * angularFrequency * speed) *
                     stepSeconds;
            position += speed * stepSeconds;
            pose.numbers[springs[i].name] = springs[i].maxLag * std::tanh((position - target) / springs[i].maxLag);
        }
        if (isFrame) poses.push_back(std::move(pose));
    }
    return poses;
}

}  // namespace bake
