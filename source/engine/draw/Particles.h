#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/data/Curve.h"
#include "engine/data/Describe.h"
#include "engine/draw/Collection.h"
#include "engine/draw/Drawable.h"

/// Emits many small flying pictures, called particles: sparks, stars, leaves. Most members with two numbers are ranges,
/// from which each particle gets a random value. Times are in seconds of game time. Angles are in degrees: 0 points to
/// the right, 90 to the top of the screen. Lengths are in world units; if the object is scaled, they are scaled, too.
///
///     <ParticleSystem collection="Sparks" pictures="Star" rate="0" duration="1" life="0.4 0.8" speed="10 25"
///                     size="2 3" gravity="-30">
///       <bursts><Burst time="0" count="12"/></bursts>
///       <colors><Color r="1" g="0.9" b="0.5" a="1"/><Color r="1" g="0.4" b="0.2" a="0"/></colors>
///     </ParticleSystem>
class ParticleSystem : public Drawable {
public:
    /// Several particles that are emitted at the same moment.
    struct Burst {
        float time = 0;  // seconds after `Play` or, in a loop, after the start of each round
        int count = 0;
        DESCRIBE(Burst, (), time, count)
    };

    // ---- appearance
    std::string collection;
    std::vector<std::string> pictures;  // each particle shows one of these; if empty, any picture of the collection
    vec2 size{1, 1};                    // lowest and highest height of a particle, in world units
    std::vector<Color> colors;          // a particle changes from the first of these colours to the last
    Color tint;                         // multiplies `colors`
    // Multiplies `size` during the life of a particle, from time 0 of the curve to time 1. If the curve is empty, the
    // size does not change.
    Curve sizeOverLife;
    bool glows = false;  // whether particles add their light to the background

    // ---- emission
    float duration = 1;  // for how many seconds particles are emitted
    bool loop = false;   // whether emitting begins again after `duration`
    bool playAtStart = true;
    float rate = 10;  // particles per second
    std::vector<Burst> bursts;

    // ---- movement
    vec2 life{1, 1};         // shortest and longest time for which a particle is visible, in seconds
    vec2 speed{0, 0};        // lowest and highest speed of a particle at first, in world units per second
    vec2 direction{0, 360};  // lowest and highest angle at which a particle flies off, in degrees: 0 is right, 90 up
    vec2 area{0, 0};         // half the width and height of the ellipse in which particles start, in world units
    float gravity = 0;       // upward acceleration, in world units per second squared; negative if particles fall
    float drag = 0;          // the fraction of the speed that is lost per second
    vec2 angle{0, 0};        // lowest and highest angle by which a particle's picture is turned at first, in degrees
    vec2 spin{0, 0};         // lowest and highest speed at which a particle's picture turns, in degrees per second
    bool follows = false;    // whether particles move along with the object that emits them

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
    /// Returns whether the system emits particles while it plays. If this is switched off, only `Emit` adds particles.
    bool EmissionEnabled() const { return isEmissionEnabled_; }
    void EmissionEnabled(bool isEnabled) { isEmissionEnabled_ = isEnabled; }
    bool IsPlaying() const { return isPlaying_; }
    /// Returns how many seconds the system has played since `Play`. In a loop, counts from the start of the current
    /// round.
    float PlayTime() const { return playTime_; }
    /// Returns the number of flying particles.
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
        // The position of the particle, relative to `origin`. If `follows` is true, relative to the object. In world
        // units, before the object's scale is applied.
        vec2 offset;
        vec2 velocity;
        float angle, spin;  // how far the picture is turned, in radians, and how fast it turns, in radians per second
        float size;
        float age, life;  // the particle's age, and its age when it vanishes, in seconds
        int picture;      // an index into the pictures of the collection
    };
    void Advance(float seconds);
    /// Returns how many particles all bursts emit after the time `from`, up to and including the time `to`. Both are in
    /// seconds, like `Burst::time`.
    int BurstParticlesBetween(float from, float to) const;
    /// Returns a random number between `range.x` and `range.y`.
    float RandomBetween(vec2 range);
    /// Returns the colour of a particle. `lifeFraction` is 0 when it is emitted and 1 when it vanishes.
    Color ColorAt(float lifeFraction) const;

    std::shared_ptr<Collection> loadedCollection_;
    std::vector<int> possiblePictures_;  // indices into the pictures of the collection
    std::vector<Particle> particles_;
    float playTime_ = 0;
    float dueParticles_ = 0;  // only whole particles are emitted; this fraction is kept for the next frame
    std::uint32_t randomState_ = 0;
    bool isPlaying_ = false;
    bool isEmissionEnabled_ = true;
};

/// The list of all particle systems.
class Particles {
public:
    /// Moves all particles and emits new ones. Called once a frame.
    static void Advance();

private:
    friend class ParticleSystem;
    static std::vector<ParticleSystem*>& Systems();
};
