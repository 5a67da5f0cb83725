#include "engine/draw/Animator.h"

#include <algorithm>
#include <cmath>

#include "engine/data/ContentCheck.h"
#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Particles.h"
#include "engine/time/Time.h"

DESCRIBED_BEHAVIOUR(AnimatedSprite);

static const bool animatorsChecked =
    ContentCheck::Add<AnimatedSprite>([](const AnimatedSprite& sprite, const auto& complain) {
        if (!sprite.Collection() || sprite.clip.empty() || sprite.HasClip(sprite.clip)) return;
        std::vector<std::string> clips;
        for (const Clip& clip : sprite.Collection()->Clips()) clips.push_back(clip.name);
        complain.At(sprite.clip, "the collection \"{}\" has no clip \"{}\"{}", sprite.CollectionName(), sprite.clip,
                    Nearest(sprite.clip, clips));
    });

namespace {
constexpr double ALMOST = 1e-4;  // tolerance in frames, for the rounding errors of many added times
}

std::vector<Animators::Player>& Animators::Players() {
    static std::vector<Player> players;
    return players;
}

void Animators::Advance() {
    std::vector<Player>& players = Players();
    const double seconds = Time::Delta();
    const std::uint64_t now = Time::Frame();
    for (std::size_t i = 0, count = players.size(); i < count; ++i) {
        Player& player = players[i];
        if (!player.plays || !player.isOn || player.isPaused) continue;
        if (player.begun != now) player.position += seconds * player.rate;
        if (player.position + ALMOST >= player.due) TakeFrames(i);
    }
    Particles::Advance();
}

void Animators::TakeFrames(std::size_t place) {
    AnimatedSprite& sprite = *Players()[place].sprite;
    const Clip& clip = *sprite.current_;
    const auto count = static_cast<std::int64_t>(clip.frames.size());
    // Handlers may create new sprites, and may stop this one, switch it off or play another clip on it.
    const auto goesOn = [place, changes = Players()[place].changes] {
        return Players()[place].isOn && Players()[place].changes == changes;
    };
    while (goesOn() && Players()[place].position + ALMOST >= Players()[place].due) {
        const auto due = static_cast<std::int64_t>(Players()[place].due);
        if (due >= count && !clip.loop) {
            Players()[place].plays = false;
            sprite.onCompleted(&sprite, &clip);
            return;
        }
        Players()[place].due += 1;
        const int frame = static_cast<int>(due % count);
        sprite.Reach(frame);
        if (goesOn() && clip.EventText(frame)) sprite.onFrameEvent(&sprite, &clip, frame);
    }
}

AnimatedSprite::~AnimatedSprite() {
    if (place_ < 0) return;
    auto& players = Animators::Players();
    players.erase(players.begin() + place_);
    for (std::size_t i = place_; i < players.size(); ++i) players[i].sprite->place_ = static_cast<int>(i);
}

void AnimatedSprite::Ready() {
    if (place_ < 0) {
        place_ = static_cast<int>(Animators::Players().size());
        Animators::Players().push_back({.sprite = this});
    }
    Sprite::Ready();
    // After a change of the collection, the clip of the same name is played.
    const std::string name = current_ ? current_->name : clip;
    current_ = nullptr;
    if (!IsPlaying())
        ShowFrame(name, 0);
    else if (!Play(name))
        Stop();
    if (!IsPlaying()) Now().unasked = Now().changes;
}

Animators::Player& AnimatedSprite::Now() const {
    Collection();
    return Animators::Players()[place_];
}

void AnimatedSprite::OnEnabled() {
    Now().isOn = true;
    Sprite::OnEnabled();
}

void AnimatedSprite::OnStarted() {
    Sprite::OnStarted();
    if (playAtStart && Now().changes == Now().unasked) PlayDefault();
}

void AnimatedSprite::OnDisabled() {
    Now().isOn = false;
    Sprite::OnDisabled();
}

const Clip* AnimatedSprite::FindClip(std::string_view name) const {
    return Collection() ? Collection()->FindClip(name) : nullptr;
}

float AnimatedSprite::ClipLength(std::string_view name) const {
    const Clip* found = FindClip(name);
    return found ? found->Length() : -1;
}

bool AnimatedSprite::PlayFromFrame(std::string_view name, int frame) {
    const Clip* found = FindClip(name);
    if (!found) return false;
    Begin(*found, std::clamp(frame, 0, static_cast<int>(found->frames.size()) - 1), found->rate);
    return true;
}

bool AnimatedSprite::PlayFrom(std::string_view name, float seconds, float framesPerSecond) {
    const Clip* found = FindClip(name);
    if (!found) return false;
    Begin(*found, std::max(seconds, 0.0f) * found->rate, framesPerSecond > 0 ? framesPerSecond : found->rate);
    return true;
}

void AnimatedSprite::Begin(const Clip& from, double position, float rate) {
    Animators::Player& player = Now();
    player.position = position;
    player.due = std::floor(position + ALMOST);
    player.rate = rate;
    player.begun = Time::Frame();
    player.plays = true;
    player.isPaused = false;
    ++player.changes;
    current_ = &from;
    const int count = static_cast<int>(from.frames.size());
    const int frame = static_cast<int>(player.due);
    Reach(from.loop ? frame % count : std::min(frame, count - 1));
}

void AnimatedSprite::Reach(int frame) {
    frame_ = frame;
    Show(current_->frames[frame]);
}

void AnimatedSprite::Stop() {
    Animators::Player& player = Now();
    player.plays = false;
    ++player.changes;
}

void AnimatedSprite::Pause() {
    Animators::Player& player = Now();
    player.isPaused = true;
    ++player.changes;
}

void AnimatedSprite::Resume() { Now().isPaused = false; }

void AnimatedSprite::Pace(float times) {
    if (current_) Now().rate = current_->rate * times;
}

void AnimatedSprite::ShowFrame(std::string_view name, int frame) {
    const Clip* found = FindClip(name);
    if (!found) return;
    Stop();
    current_ = found;
    const int last = static_cast<int>(found->frames.size()) - 1;
    Reach(frame < 0 ? last : std::min(frame, last));
}

void AnimatedSprite::StopBefore(std::string_view name) {
    const Clip* found = FindClip(name);
    if (!found) return;
    Stop();
    current_ = found;
    frame_ = 0;
    Show(-1);
}

float AnimatedSprite::ClipTime() const {
    if (!current_) return 0;
    const double count = static_cast<double>(current_->frames.size());
    const double position = Now().position;
    return static_cast<float>((current_->loop ? std::fmod(position, count) : std::min(position, count)) /
                              current_->rate);
}
