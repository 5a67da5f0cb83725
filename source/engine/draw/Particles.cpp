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
    ContentCheck::Add<ParticleSystem>([](const ParticleSystem& system, const auto& complain) {
        const std::shared_ptr<Collection> collection = Collection::Named(system.collection);
        if (!collection) return complain.At(system.collection, "there is no collection \"{}\"", system.collection);
        for (const std::string& picture : system.pictures)
            if (!collection->Find(picture)) complain.At(picture, "the collection has no picture \"{}\"", picture);
    });

std::vector<ParticleSystem*>& Particles::Systems() {
    static std::vector<ParticleSystem*> systems;
    return systems;
}

void Particles::Advance() {
    for (ParticleSystem* system : Systems())
        if (system->IsOn()) system->Advance(Time::Delta());
}

ParticleSystem::~ParticleSystem() { std::erase(Particles::Systems(), this); }

void ParticleSystem::OnCreated() {
    if (loaded_ || collection.empty()) return;
    loaded_ = Collection::Named(collection);
    if (!loaded_) return;
    for (const std::string& name : pictures)
        if (const int picture = loaded_->IndexOf(name); picture >= 0) choice_.push_back(picture);
    if (pictures.empty())
        for (std::size_t i = 0; i < loaded_->Pictures().size(); ++i) choice_.push_back(static_cast<int>(i));
    // Particles have random numbers of their own, so that they do not influence the ones that decide fights.
    luck_ = 2463534242u + static_cast<std::uint32_t>(Particles::Systems().size()) * 2654435761u;
    Particles::Systems().push_back(this);
}

void ParticleSystem::OnStarted() {
    Drawable::OnStarted();
    if (playAtStart && !plays_) Play();
}

void ParticleSystem::Play() {
    seconds_ = owed_ = 0;
    plays_ = true;
    if (emits_) Emit(DueBetween(-1, 0));
}
void ParticleSystem::Stop() { plays_ = false; }
void ParticleSystem::Clear() { particles_.clear(); }

float ParticleSystem::Between(vec2 ends) {
    luck_ ^= luck_ << 13;
    luck_ ^= luck_ >> 17;
    luck_ ^= luck_ << 5;
    return ends.x + (ends.y - ends.x) * static_cast<float>(luck_ >> 8) / 16777216.0f;
}

/// Counts the particles of all bursts after `from`, up to and including `to`.
int ParticleSystem::DueBetween(float from, float to) const {
    int count = 0;
    for (const Burst& burst : bursts)
        if (burst.time > from && burst.time <= to) count += burst.count;
    return count;
}

void ParticleSystem::Emit(int count) {
    if (choice_.empty()) return;
    for (; count > 0; --count) {
        const float direction = glm::radians(Between(this->direction));
        const float place = Between({0, glm::two_pi<float>()}), distance = std::sqrt(Between({0, 1}));
        const auto picture = static_cast<std::size_t>(Between({0, static_cast<float>(choice_.size())}));
        particles_.push_back({.from = object->Position(),
                              .place = area * distance * vec2(std::cos(place), std::sin(place)),
                              .speed = Between(speed) * vec2(std::cos(direction), std::sin(direction)),
                              .angle = glm::radians(Between(angle)),
                              .spin = glm::radians(Between(spin)),
                              .size = Between(size),
                              .age = 0,
                              .life = std::max(Between(life), 0.01f),
                              .picture = choice_[std::min(picture, choice_.size() - 1)]});
    }
}

void ParticleSystem::Advance(float seconds) {
    const float kept = std::max(0.0f, 1 - drag * seconds);
    for (Particle& particle : particles_) {
        particle.age += seconds;
        particle.speed = particle.speed * kept + vec2(0, gravity * seconds);
        particle.place += particle.speed * seconds;
        particle.angle += particle.spin * seconds;
    }
    std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.life; });
    if (!plays_) return;

    const float before = seconds_;
    seconds_ += seconds;
    const bool isOver = seconds_ >= duration;
    if (emits_) {
        owed_ += rate * (std::min(seconds_, duration) - before);
        const int due = static_cast<int>(owed_);
        owed_ -= static_cast<float>(due);
        Emit(due + DueBetween(before, std::min(seconds_, duration)));
    }
    if (!isOver) return;
    if (!loop) {
        plays_ = false;
        return;
    }
    seconds_ = duration > 0 ? std::fmod(seconds_, duration) : 0;
    if (emits_) Emit(DueBetween(-1, seconds_));
}

Color ParticleSystem::ColorAt(float part) const {
    if (colors.empty()) return tint;
    const float place = part * static_cast<float>(colors.size() - 1);
    const std::size_t first = std::min(static_cast<std::size_t>(place), colors.size() - 1);
    const Color &a = colors[first], &b = colors[std::min(first + 1, colors.size() - 1)];
    const float t = place - static_cast<float>(first);
    return {(a.r + (b.r - a.r) * t) * tint.r, (a.g + (b.g - a.g) * t) * tint.g, (a.b + (b.b - a.b) * t) * tint.b,
            (a.a + (b.a - a.a) * t) * tint.a};
}

void ParticleSystem::Draw(Canvas& canvas, const View& view) {
    if (!loaded_) return;
    const mat4& toWorld = object->ToWorld();
    vec2 x, y;
    view.Plane(toWorld, x, y);
    const vec2 here = view.At(vec3(toWorld[3]));
    for (const Particle& particle : particles_) {
        const Picture& picture = loaded_->Pictures()[particle.picture];
        const float part = particle.age / particle.life;
        const float scale = sizeOverLife.keys.empty() ? 1 : sizeOverLife.At(part);
        const float height = particle.size * scale / 2, width = height * picture.area.width / picture.area.height;
        const vec2 middle = (follows ? here : view.At(particle.from)) + x * particle.place.x + y * particle.place.y;
        const float cos = std::cos(particle.angle), sin = std::sin(particle.angle);
        const vec2 right = (x * cos + y * sin) * width, up = (y * cos - x * sin) * height;
        loaded_->Draw(picture, canvas, middle - right + up, right * (2 / picture.area.width),
                      up * (-2 / picture.area.height), Canvas::Pack(ColorAt(part)), glows ? Blend::Add : Blend::Over);
    }
}
