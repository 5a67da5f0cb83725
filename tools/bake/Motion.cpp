#include "Motion.h"

#include <cmath>
#include <stdexcept>

#include "Formula.h"

namespace bake {
namespace {

/// The number of simulation steps per frame for springs, and how often a loop is played until its springs move the same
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
            return 1 - std::cos(progress * 2.5 * M_PI) * std::exp(-4 * progress) * (1 - progress);  // swings that fade
        case Ease::Jump:
            return 0;
        default:  // Ease::Smooth; see InterpolateValue for Ease::Flow
            return progress * progress * (3 - 2 * progress);
    }
}

/// Returns a value between two keys. A key with Ease::Flow is passed at a speed that follows from the keys before and
/// after it. If only one of the two keys has Ease::Flow, the value stands still at the other one, whatever its ease.
/// The keys of a loop repeat: the index after the last key means the first key of the next round.
double InterpolateValue(const Motion& motion, int fromKey, int toKey, double progress, const std::string& name) {
    const int count = int(motion.keys.size());
    auto key = [&](int index) -> const Key& { return motion.keys[(index + count) % count]; };
    auto valueAt = [&](int index) { return key(index).pose.numbers.at(name); };
    auto timeAt = [&](int index) { return key(index).frame + motion.frameCount * std::floor(double(index) / count); };
    const double startValue = valueAt(fromKey), endValue = valueAt(toKey);
    const bool flowsFromStart = key(fromKey).ease == Ease::Flow, flowsIntoEnd = key(toKey).ease == Ease::Flow;
    if (!flowsFromStart && !flowsIntoEnd)
        return startValue + (endValue - startValue) * ApplyEase(key(toKey).ease, progress);

    const double duration = timeAt(toKey) - timeAt(fromKey);
    // Returns the speed at a key, as the change of the value during the time between the two keys.
    auto speedAt = [&](int index) {
        if (!motion.isLoop && (index == 0 || index == count - 1)) return 0.0;
        return (valueAt(index + 1) - valueAt(index - 1)) / (timeAt(index + 1) - timeAt(index - 1)) * duration;
    };
    const double startSpeed = flowsFromStart ? speedAt(fromKey) : 0, endSpeed = flowsIntoEnd ? speedAt(toKey) : 0;
    // A cubic curve that has these speeds at its ends.
    const double squared = progress * progress, cubed = squared * progress;
    return startValue * (2 * cubed - 3 * squared + 1) + startSpeed * (cubed - 2 * squared + progress) +
           endValue * (3 * squared - 2 * cubed) + endSpeed * (cubed - squared);
}

/// Moves one foot of a walking figure: back with the ground, then up and forward. `clipProgress` is from 0 to 1.
/// `forward`, `lift` and `toeLift` are shares of the stride's distance, height and angle.
void AddStep(const Stride& stride, double clipProgress, Pose& pose) {
    const double stepProgress = clipProgress + stride.phase - std::floor(clipProgress + stride.phase);
    double forward, lift = 0, toeLift;
    if (stepProgress < stride.groundShare) {
        const double groundProgress = stepProgress / stride.groundShare;
        forward = 0.5 - groundProgress;
        toeLift = std::max(0.0, 1 - groundProgress / HEEL_DOWN_END) -
                  std::pow(std::max(0.0, (groundProgress - HEEL_RISE_START) / (1 - HEEL_RISE_START)), 2);
    } else {
        const double swingProgress = (stepProgress - stride.groundShare) / (1 - stride.groundShare);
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
    // After its last key, a loop moves on to the first one. Other clips keep the last pose.
    const int toKey = fromKey + 1 < count ? fromKey + 1 : motion.isLoop ? count : fromKey;

    Pose pose = motion.keys[fromKey].pose;
    if (toKey != fromKey) {
        const double startFrame = motion.keys[fromKey].frame,
                     endFrame = toKey < count ? motion.keys[toKey].frame : motion.frameCount;
        const double progress = (frame - startFrame) / (endFrame - startFrame);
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

/// Simulates springs in small steps, called ticks. A loop is played several times until its springs have settled, and
/// only the poses of the last time are returned.
std::vector<Pose> CalculatePoses(const Motion& motion, const std::vector<DerivedValue>& derived,
                                 const std::vector<Spring>& springs) {
    struct SpringState {
        double position = 0, speed = 0;
    };
    std::vector<SpringState> springStates(springs.size());
    std::vector<Pose> poses;
    const double stepSeconds = 1 / (motion.frameRate * SPRING_STEPS_PER_FRAME);
    const int loopCount = motion.isLoop && !springs.empty() ? SPRING_SETTLING_LOOPS : 1;
    const int ticksPerLoop = motion.frameCount * SPRING_STEPS_PER_FRAME;
    for (int tick = 0; tick < loopCount * ticksPerLoop; tick++) {
        const bool isLastLoop = tick >= (loopCount - 1) * ticksPerLoop;
        const bool isReturned = tick % SPRING_STEPS_PER_FRAME == 0 && isLastLoop;
        if (springs.empty() && !isReturned) continue;
        Pose pose = PoseAt(motion, derived, double(tick) / SPRING_STEPS_PER_FRAME);

        // Springs follow only the values of the pose, not each other.
        const std::map<std::string, double> valuesWithoutSprings = pose.numbers;
        auto valueOf = [&](const std::string& name) {
            auto found = valuesWithoutSprings.find(name);
            if (found == valuesWithoutSprings.end()) throw std::invalid_argument("unknown value " + name);
            return found->second;
        };
        for (std::size_t i = 0; i < springs.size(); i++) {
            const double target = Calculate(springs[i].followedFormula, valueOf),
                         angularFrequency = 2 * M_PI * springs[i].frequency;
            auto& [position, speed] = springStates[i];
            if (tick == 0) position = target;
            const double acceleration = angularFrequency * angularFrequency * (target - position) -
                                        2 * springs[i].damping * angularFrequency * speed;
            speed += acceleration * stepSeconds;
            position += speed * stepSeconds;
            pose.numbers[springs[i].name] = springs[i].maxLag * std::tanh((position - target) / springs[i].maxLag);
        }
        if (isReturned) poses.push_back(std::move(pose));
    }
    return poses;
}

}  // namespace bake
