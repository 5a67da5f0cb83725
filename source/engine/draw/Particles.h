#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/data/Curve.h"
#include "engine/data/Describe.h"
#include "engine/draw/Collection.h"
#include "engine/draw/Drawable.h"

/// Emits many small flying pictures: sparks, stars, leaves. Members with two numbers are ranges, from which
/// each particle gets a random value. Lengths are in units of the object's space. Angles are in degrees from its x axis
/// towards its y axis (on the ground: towards the top of the screen). Times are in seconds of game time.
///
///     <ParticleSystem collection="Sparks" pictures="Star" rate="0" duration="1" life="0.4 0.8" speed="10 25"
///                     size="2 3" gravity="-30">
///       <bursts><Burst time="0" count="12"/></bursts>
///       <colors><Color r="1" g="0.9" b="0.5" a="1"/><Color r="1" g="0.4" b="0.2" a="0"/></colors>
///     </ParticleSystem>
class ParticleSystem : public Drawable {
public:
    struct Burst {
        float time = 0;
        int count = 0;
        DESCRIBE(Burst, (), time, count)
    };

    // ---- appearance
    std::string collection;
    std::vector<std::string> pictures;  // each particle shows one of them; empty: one of the collection
    vec2 size{1, 1};                    // the height of a particle
    std::vector<Color> colors;          // the colours that a particle has one after the other
    Color tint;                         // multiplies the colours
    Curve sizeOverLife;                 // multiplies the size; without keys it is constant
    bool glows = false;                 // adds its light to the background

    // ---- emission
    float duration = 1;  // how long particles are emitted
    bool loop = false;
    bool playAtStart = true;
    float rate = 10;  // particles per second
    std::vector<Burst> bursts;

    // ---- movement
    vec2 life{1, 1};         // how long a particle is visible
    vec2 speed{0, 0};        // units per second
    vec2 direction{0, 360};  // the direction of its flight, in degrees
    vec2 area{0, 0};         // particles start within an ellipse with these half axes
    float gravity = 0;       // acceleration along the y axis
    float drag = 0;          // the fraction of the speed that is lost per second
    vec2 angle{0, 0};        // how far its picture is turned at first, in degrees
    vec2 spin{0, 0};         // how fast its picture turns, in degrees per second
    bool follows = false;    // whether flying particles move with the object

    DESCRIBE(ParticleSystem, (Drawable), collection, pictures, size, colors, tint, sizeOverLife, glows, duration, loop,
             playAtStart, rate, bursts, life, speed, direction, area, gravity, drag, angle, spin, follows, Play, Stop,
             Clear, IsPlaying)

    /// Starts to emit from the beginning. Flying particles stay.
    void Play();
    /// Stops emitting. Flying particles stay.
    void Stop();
    /// Removes all flying particles.
    void Clear();
    /// Emits this number of particles at once.
    void Emit(int count);
    /// Whether new particles are emitted while the system plays.
    bool EmissionEnabled() const { return isEmissionEnabled_; }
    void EmissionEnabled(bool isEnabled) { isEmissionEnabled_ = isEnabled; }
    bool IsPlaying() const { return isPlaying_; }
    /// Returns the seconds since `Play`, or since the current round of a loop began.
    float PlayTime() const { return playTime_; }
    std::size_t Count() const { return particles_.size(); }

    const Collection* UsedCollection() const override { return loadedCollection_.get(); }
    ~ParticleSystem() override;
    void OnCreated() override;
    void OnStarted() override;
    /// Removes all particles, so that none are visible when the object is switched on or taken from a pool again.
    void OnDisabled() override { Clear(); }
    void Draw(Canvas& canvas, const View& view) override;

private:
    friend class Particles;
    struct Particle {
        vec3 origin;  // the object's position when the particle was emitted
        vec2 offset, velocity;
        float angle, spin;
        float size;
        float age, life;
        int picture;
    };
    void Advance(float seconds);
    int BurstParticlesBetween(float from, float to) const;
    /// Returns a random number in this range.
    float RandomBetween(vec2 range);
    Color ColorAt(float lifeFraction) const;

    std::shared_ptr<Collection> loadedCollection_;
    std::vector<int> possiblePictures_;
    std::vector<Particle> particles_;
    float playTime_ = 0;
    float dueParticles_ = 0;  // how many particles to emit next, including fractions
    std::uint32_t randomState_ = 0;
    bool isPlaying_ = false;
    bool isEmissionEnabled_ = true;
};

/// All particle systems.
class Particles {
public:
    /// Moves all particles and emits new ones. Called once a frame.
    static void Advance();

private:
    friend class ParticleSystem;
    static std::vector<ParticleSystem*>& Systems();
};
