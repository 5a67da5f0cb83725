#include "engine/draw/Particles.h"

#include <algorithm>
#include <cmath>

#include "engine/data/ContentCheck.h"
#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Object.h"
#include "engine/time/Time.h"

DESCRIBED_BEHAVIOUR(ParticleSystem);

static const bool particlesChecked =
    ContentCheck::Add<ParticleSystem>([](const ParticleSystem& system, const auto& reportProblem) {
        const std::shared_ptr<Collection> collection = Collection::LoadByName(system.collection);
        if (!collection) return reportProblem.At(system.collection, "there is no collection \"{}\"", system.collection);
        for (const std::string& picture : system.pictures)
            if (!collection->Find(picture)) reportProblem.At(picture, "the collection has no picture \"{}\"", picture);
    });

namespace {
constexpr float BEFORE_START = -1;  // seconds; earlier than all bursts, also those at 0
constexpr std::uint32_t FIRST_RANDOM_STATE = 2463534242u, RANDOM_STATE_STEP = 2654435761u;
}  // namespace

std::vector<ParticleSystem*>& Particles::Systems() {
    static std::vector<ParticleSystem*> systems;
    return systems;
}

void Particles::Advance() {
    for (ParticleSystem* system : Systems())
        if (system->IsOn()) system->Advance(Time::Delta());
}

ParticleSystem::~ParticleSystem() { std::erase(Particles::Systems(), this); }

/// Loads the collection with the pictures of the particles, and finds out which of its pictures they may show.
void ParticleSystem::OnCreated() {
    if (loadedCollection_ || collection.empty()) return;  // loaded already if a pooled object is used again
    loadedCollection_ = Collection::LoadByName(collection);
    if (!loadedCollection_) return;
    for (const std::string& name : pictures)
        if (const int picture = loadedCollection_->IndexOf(name); picture >= 0) possiblePictures_.push_back(picture);
    if (pictures.empty())
        for (std::size_t i = 0; i < loadedCollection_->Pictures().size(); ++i)
            possiblePictures_.push_back(static_cast<int>(i));
    // Particles have random numbers of their own, so that they do not influence the ones that decide fights. The first
    // number depends on how many systems exist, so that two systems rarely look the same.
    randomState_ = FIRST_RANDOM_STATE + static_cast<std::uint32_t>(Particles::Systems().size()) * RANDOM_STATE_STEP;
    Particles::Systems().push_back(this);
}

void ParticleSystem::OnStarted() {
    Drawable::OnStarted();
    if (playAtStart && !isPlaying_) Play();
}

void ParticleSystem::Play() {
    playTime_ = dueParticles_ = 0;
    isPlaying_ = true;
    if (isEmissionEnabled_) Emit(BurstParticlesBetween(BEFORE_START, 0));
}
/// Emits no more particles. Those that are flying stay until their life is over.
void ParticleSystem::Stop() { isPlaying_ = false; }
/// Removes all flying particles at once.
void ParticleSystem::Clear() { particles_.clear(); }

/// Returns a random number between `range.x` and `range.y`. The next random state is calculated with the "xorshift"
/// method. The upper 24 bits of this state, divided by 2^24, are a fraction between 0 and 1.
float ParticleSystem::RandomBetween(vec2 range) {
    randomState_ ^= randomState_ << 13;
    randomState_ ^= randomState_ >> 17;
    randomState_ ^= randomState_ << 5;
    return range.x + (range.y - range.x) * static_cast<float>(randomState_ >> 8) / 16777216.0f;
}

/// Counts the particles of all bursts after `from`, up to and including `to`.
int ParticleSystem::BurstParticlesBetween(float from, float to) const {
    int count = 0;
    for (const Burst& burst : bursts)
        if (burst.time > from && burst.time <= to) count += burst.count;
    return count;
}

/// Adds this number of particles at random positions in the area, each with a random picture, speed, size and life.
void ParticleSystem::Emit(int count) {
    if (possiblePictures_.empty()) return;
    for (; count > 0; --count) {
        const float flightAngle = glm::radians(RandomBetween(direction));
        // Without the square root, more particles would start near the middle.
        const float angleInArea = RandomBetween({0, glm::two_pi<float>()}),
                    distanceInArea = std::sqrt(RandomBetween({0, 1}));
        // `choice` is limited below, so that no rounding error can lead beyond the last picture.
        const auto choice = static_cast<std::size_t>(RandomBetween({0, static_cast<float>(possiblePictures_.size())}));
        particles_.push_back({.origin = object->Position(),
                              .offset = area * distanceInArea * vec2(std::cos(angleInArea), std::sin(angleInArea)),
                              .velocity = RandomBetween(speed) * vec2(std::cos(flightAngle), std::sin(flightAngle)),
                              .angle = glm::radians(RandomBetween(angle)),
                              .spin = glm::radians(RandomBetween(spin)),
                              .size = RandomBetween(size),
                              .age = 0,
                              .life = std::max(RandomBetween(life), 0.01f),
                              .picture = possiblePictures_[std::min(choice, possiblePictures_.size() - 1)]});
    }
}

/// Moves the flying particles by the time since the last frame. While the system plays, also emits new particles: some
/// at a constant rate, others in bursts, which are many particles at the same moment.
void ParticleSystem::Advance(float seconds) {
    const float keptSpeedFraction = std::max(0.0f, 1 - drag * seconds);
    for (Particle& particle : particles_) {
        particle.age += seconds;
        particle.velocity = particle.velocity * keptSpeedFraction + vec2(0, gravity * seconds);
        particle.offset += particle.velocity * seconds;
        particle.angle += particle.spin * seconds;
    }
    std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.life; });
    if (!isPlaying_) return;

    // Emit the particles that are due since the last frame, but none after the end of `duration`.
    const float previousPlayTime = playTime_;
    playTime_ += seconds;
    const float emittedUntil = std::min(playTime_, duration);
    if (isEmissionEnabled_) {
        dueParticles_ += rate * (emittedUntil - previousPlayTime);
        const int wholeParticles = static_cast<int>(dueParticles_);
        dueParticles_ -= static_cast<float>(wholeParticles);  // the fraction is kept for the next frame
        Emit(wholeParticles + BurstParticlesBetween(previousPlayTime, emittedUntil));
    }
    const bool isDurationOver = playTime_ >= duration;
    if (!isDurationOver) return;

    if (!loop) {
        isPlaying_ = false;
        return;
    }
    // The system loops, so the next round has begun during this frame. From now on, `playTime_` counts from the start
    // of this round: after 2.1 seconds with a duration of 2, it is 0.1.
    playTime_ = duration > 0 ? std::fmod(playTime_, duration) : 0;
    // The bursts above belonged to the previous round. Now emit those of the new round, from its start until now.
    if (isEmissionEnabled_) Emit(BurstParticlesBetween(BEFORE_START, playTime_));
}

/// Returns the colour of a particle, which changes from the first of `colors` to the last during its life.
/// `lifeFraction` is 0 when it is emitted and 1 when it vanishes.
Color ParticleSystem::ColorAt(float lifeFraction) const {
    if (colors.empty()) return tint;
    const float positionInColors = lifeFraction * static_cast<float>(colors.size() - 1);
    const std::size_t first = std::min(static_cast<std::size_t>(positionInColors), colors.size() - 1);
    const Color &from = colors[first], &to = colors[std::min(first + 1, colors.size() - 1)];
    const float fraction = positionInColors - static_cast<float>(first);
    return {(from.r + (to.r - from.r) * fraction) * tint.r, (from.g + (to.g - from.g) * fraction) * tint.g,
            (from.b + (to.b - from.b) * fraction) * tint.b, (from.a + (to.a - from.a) * fraction) * tint.a};
}

/// Draws all particles: each turns and changes its size and colour during its life.
void ParticleSystem::Draw(Canvas& canvas, const View& view) {
    if (!loadedCollection_) return;
    const mat4& toWorld = object->ToWorld();
    vec2 xOnScreen, yOnScreen;
    view.ProjectAxes(toWorld, xOnScreen, yOnScreen);
    const vec2 objectOnScreen = view.ProjectPoint(vec3(toWorld[3]));

    for (const Particle& particle : particles_) {
        const Picture& picture = loadedCollection_->Pictures()[particle.picture];
        const float lifeFraction = particle.age / particle.life;
        const float scale = sizeOverLife.keys.empty() ? 1 : sizeOverLife.At(lifeFraction);
        const float halfHeight = particle.size * scale / 2,
                    halfWidth = halfHeight * picture.area.width / picture.area.height;
        const vec2 originOnScreen = follows ? objectOnScreen : view.ProjectPoint(particle.origin);
        const vec2 center = originOnScreen + xOnScreen * particle.offset.x + yOnScreen * particle.offset.y;

        // Turn the picture by the particle's angle.
        const float cos = std::cos(particle.angle), sin = std::sin(particle.angle);
        const vec2 toRightEdge = (xOnScreen * cos + yOnScreen * sin) * halfWidth,
                   toUpperEdge = (yOnScreen * cos - xOnScreen * sin) * halfHeight;
        const vec2 upperLeftCorner = center - toRightEdge + toUpperEdge;
        // The steps from one pixel of the picture to the next. The edges are half a picture away from the center.
        const vec2 stepRight = toRightEdge * (2 / picture.area.width),
                   stepDown = toUpperEdge * (-2 / picture.area.height);
        loadedCollection_->Draw(picture, canvas, upperLeftCorner, stepRight, stepDown,
                                Canvas::Pack(ColorAt(lifeFraction)), glows ? Blend::Add : Blend::Over);
    }
}
