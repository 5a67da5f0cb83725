#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/data/Curve.h"
#include "engine/data/Describe.h"
#include "engine/draw/Collection.h"
#include "engine/draw/Drawable.h"

/// Many small pictures that fly from one place: sparks, stars, leaves. Values with two numbers are drawn between them
/// for each particle. Lengths are units of the object's space, angles are degrees from its x axis towards its y axis
/// (on the ground: towards the top of the screen), and times are seconds of game time.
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

    // ---- what they are
    std::string collection;
    std::vector<std::string> pictures;  // each takes one of these; none: all of the collection
    vec2 size{1, 1};                    // the height of the picture
    std::vector<Color> colors;          // spread over their life
    Color tint;                         // of all of them
    Curve sizeOverLife;                 // without keys it stays
    bool glows = false;                 // adds its light to what is behind it

    // ---- when they come
    float duration = 1;
    bool loop = false;
    bool playAtStart = true;
    float rate = 10;  // a second
    std::vector<Burst> bursts;

    // ---- how they fly
    vec2 life{1, 1};
    vec2 speed{0, 0};
    vec2 direction{0, 360};
    vec2 area{0, 0};    // they start within an oval of these half axes
    float gravity = 0;  // along the y axis
    float drag = 0;     // the part of the speed that is lost in a second
    vec2 angle{0, 0};
    vec2 spin{0, 0};       // degrees a second
    bool follows = false;  // those that fly go along when the object moves

    DESCRIBE(ParticleSystem, (Drawable), collection, pictures, size, colors, tint, sizeOverLife, glows, duration, loop,
             playAtStart, rate, bursts, life, speed, direction, area, gravity, drag, angle, spin, follows, Play, Stop,
             Clear, IsPlaying)

    /// Begins anew; those that fly go on.
    void Play();
    /// No new ones come.
    void Stop();
    /// Those that fly are gone.
    void Clear();
    /// Sends some off at once.
    void Emit(int count);
    /// Whether new ones may come while it plays.
    bool Emits() const { return emits_; }
    void Emits(bool emits) { emits_ = emits; }
    bool IsPlaying() const { return plays_; }
    /// Seconds since `Play`, or since the latest round began.
    float PlayTime() const { return seconds_; }
    std::size_t Count() const { return particles_.size(); }

    const Collection* DrawsFrom() const override { return loaded_.get(); }
    ~ParticleSystem() override;
    void OnCreated() override;
    void OnStarted() override;
    /// Nothing hangs in the air when it is switched on again, or in the next use of a pooled one.
    void OnDisabled() override { Clear(); }
    void Draw(Canvas& canvas, const View& view) override;

private:
    friend class Particles;
    struct Particle {
        vec3 from;  // where the object was when it came
        vec2 place, speed;
        float angle, spin;
        float size;
        float age, life;
        int picture;
    };
    void Advance(float seconds);
    int DueBetween(float from, float to) const;
    float Between(vec2 ends);
    Color ColorAt(float part) const;

    std::shared_ptr<Collection> loaded_;
    std::vector<int> choice_;
    std::vector<Particle> particles_;
    float seconds_ = 0;
    float owed_ = 0;  // particles that are due but for a fraction
    std::uint32_t luck_ = 0;
    bool plays_ = false;
    bool emits_ = true;
};

class Particles {
public:
    static void Advance();

private:
    friend class ParticleSystem;
    static std::vector<ParticleSystem*>& Systems();
};
