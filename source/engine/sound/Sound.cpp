#include "engine/sound/Sound.h"

#include <SDL_error.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "engine/World.h"
#include "engine/data/Log.h"
#include "engine/data/Resources.h"
#include "engine/sound/Card.h"
#include "engine/time/Time.h"

namespace {
// Seconds that a sound keeps its channel after its end, because the sound card lags behind the engine's clock.
constexpr float RING_OUT = 0.3f;
constexpr float LENGTH_WITHOUT_CONTENT = 1;
// A cue is silent if the same cue started less than this number of seconds before. So twenty arrows that hit at once
// make one sound.
constexpr float TOO_CLOSE = 0.03f;
constexpr int MOST_AT_ONCE = 4;  // of one cue
constexpr std::size_t REMEMBERED = 4096;
constexpr float LOOKS_FOR_CARD_EVERY = 2;

struct Voice {
    std::string name;
    bool music = false;
    float volume = 1;
    float position = 0;  // in seconds; less than `from` while the sound waits for its start
    float from = 0;
    float length = 0;
    float fadeTo = 1, fadeLeft = 0;
    bool leaving = false;
    bool paused = false;
    bool begun = false;
    bool isHeard = false;    // false if the same cue has just started or is playing too often already
    std::size_t number = 0;  // the value of `Sound::Played` when it started
    int ticket = 0;

    bool Plays() const { return !leaving && (music || position < length); }
};

struct Studio {
    bool hasContent = false;
    std::unique_ptr<Card> card;
    std::optional<float> looksForCardIn;  // seconds; empty while the card is there, or if there never was one
    std::map<std::string, float, std::less<>> lengths;  // in seconds; negative if there is no such file
    std::set<std::string> missed;
    std::map<std::string, int, std::less<>> takes;  // the take of each cue that was played last
    std::vector<Voice> voices;
    float volume = 1;
    bool listening = true;
    std::vector<std::string> played;
    std::size_t forgotten = 0;
} studio;

std::filesystem::path FileOf(std::string_view name, bool music) {
    return Resources::File((music ? "Music/" : "Sounds/") + std::string(name) + ".ogg");
}

/// Returns the length of an Ogg Vorbis file in seconds, calculated from its first and its last page. Returns a negative
/// number if it is not such a file.
float SecondsOf(const std::filesystem::path& path) {
    constexpr std::streamoff LONGEST_PAGE = 65536;
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file) return -1;
    const std::streamoff size = file.tellg();
    std::string head(64, '\0');
    file.seekg(0);
    file.read(head.data(), static_cast<std::streamsize>(head.size()));
    const std::size_t format = head.find("\x01vorbis");
    if (!file || format == std::string::npos || format + 16 > head.size()) return -1;
    std::uint32_t rate = 0;
    std::memcpy(&rate, head.data() + format + 12, sizeof(rate));

    std::string tail(static_cast<std::size_t>(std::min(size, LONGEST_PAGE)), '\0');
    file.seekg(size - static_cast<std::streamoff>(tail.size()));
    file.read(tail.data(), static_cast<std::streamsize>(tail.size()));
    const std::size_t page = tail.rfind("OggS");
    if (!file || page == std::string::npos || page + 14 > tail.size() || rate == 0) return -1;
    std::int64_t samples = 0;
    std::memcpy(&samples, tail.data() + page + 6, sizeof(samples));
    return static_cast<float>(static_cast<double>(samples) / rate);
}

float LengthOf(std::string_view name, bool music) {
    if (!studio.hasContent) return name.empty() ? -1 : LENGTH_WITHOUT_CONTENT;
    const std::string key = (music ? "Music/" : "Sounds/") + std::string(name);
    const auto known = studio.lengths.find(key);
    if (known != studio.lengths.end()) return known->second;
    return studio.lengths[key] = SecondsOf(FileOf(name, music));
}

float Loudness(const Voice& voice) { return studio.listening ? voice.volume * studio.volume : 0; }

/// Returns the next take of a cue, or the cue itself if it has only one.
std::string NextTake(const std::string& cue) {
    if (!studio.hasContent) return cue;
    int& take = studio.takes[cue];
    const std::string next = cue + "~" + std::to_string(take + 1);
    const bool isThere = take > 0 && LengthOf(next, false) >= 0;
    take = isThere ? take + 1 : 1;
    return isThere ? next : cue;
}

bool IsOneTooMany(const Voice& voice) {
    int others = 0;
    for (const Voice& other : studio.voices) {
        if (!other.isHeard || other.music || other.name != voice.name || !other.Plays()) continue;
        if (other.position - other.from < TOO_CLOSE || ++others == MOST_AT_ONCE) return true;
    }
    return false;
}

void Begin(Voice& voice) {
    voice.begun = true;
    voice.number = Sound::Played();
    if (studio.played.size() == REMEMBERED) {
        studio.played.erase(studio.played.begin(), studio.played.begin() + REMEMBERED / 2);
        studio.forgotten += REMEMBERED / 2;
    }
    studio.played.push_back(voice.name);
    if (IsOneTooMany(voice)) return;
    voice.isHeard = true;
    const std::string take = voice.music ? voice.name : NextTake(voice.name);
    voice.length = LengthOf(take, voice.music);
    if (!studio.card) return;
    const std::filesystem::path file = FileOf(take, voice.music);
    voice.ticket = voice.music ? studio.card->PlayMusic(file, voice.from, Loudness(voice))
                               : studio.card->Play(file, voice.from, Loudness(voice));
}

void Add(std::string_view name, bool music, float volume, float delay, float startTime) {
    if (name.empty()) return;
    const float length = LengthOf(name, music);
    if (length < 0) {
        if (studio.missed.emplace(name).second) Log::Error("There is no {} \"{}\"", music ? "music" : "sound", name);
        return;
    }
    Voice voice;
    voice.name = name;
    voice.music = music;
    voice.volume = volume;
    voice.from = std::max(startTime, 0.0f);
    voice.length = length;
    voice.position = voice.from;
    studio.voices.push_back(std::move(voice));
    if (delay > 0)
        studio.voices.back().position -= delay;
    else
        Begin(studio.voices.back());
}

void Leave(Voice& voice, float fadeOut) {
    if (!voice.begun || voice.paused) fadeOut = 0;  // it is silent already
    voice.fadeLeft = voice.leaving ? std::min(voice.fadeLeft, fadeOut) : fadeOut;
    voice.fadeTo = 0;
    voice.leaving = true;
}

void Tidy() {
    std::erase_if(studio.voices, [](const Voice& voice) {
        const bool over =
            voice.leaving ? voice.fadeLeft <= 0 : !voice.music && voice.position > voice.length + RING_OUT;
        if (over && voice.ticket) studio.card->Stop(voice.ticket);
        return over;
    });
}

Voice* CurrentMusic() {
    for (Voice& voice : studio.voices)
        if (voice.music && !voice.leaving) return &voice;
    return nullptr;
}

/// Tries to open the sound card again. Music that has continued silently becomes audible.
void LookForCard() {
    studio.card = Card::Open();
    if (!studio.card) return void(studio.looksForCardIn = LOOKS_FOR_CARD_EVERY);
    studio.looksForCardIn.reset();
    Voice* music = CurrentMusic();
    if (!music || !music->begun) return;
    music->ticket = studio.card->PlayMusic(FileOf(music->name, true), Sound::MusicPosition(), Loudness(*music));
    studio.card->Pause(music->ticket, music->paused);
}

template <class Matches>
void Pause(bool paused, Matches matches) {
    for (Voice& voice : studio.voices) {
        if (!matches(voice)) continue;
        voice.paused = paused;
        if (voice.ticket) studio.card->Pause(voice.ticket, paused);
    }
}
}  // namespace

void Sound::Open(const Surroundings& surroundings) {
    Close();
    studio.hasContent = !surroundings.content.empty();
    if (!surroundings.window) return;
    studio.card = Card::Open();
    if (!studio.card) Log::Warning("There is no sound: {}", SDL_GetError());
}

void Sound::Close() { studio = Studio(); }

void Sound::LoseCard() {
    if (!studio.card) return;
    studio.card.reset();
    for (Voice& voice : studio.voices) voice.ticket = 0;
    studio.looksForCardIn = LOOKS_FOR_CARD_EVERY;
}

void Sound::Follow() {
    const float delta = Time::RealDelta();
    if (studio.looksForCardIn && (*studio.looksForCardIn -= delta) <= 0) LookForCard();
    for (Voice& voice : studio.voices) {
        if (voice.paused) continue;
        voice.position += delta;
        if (voice.fadeLeft > 0) {
            const float step = std::min(delta, voice.fadeLeft);
            voice.volume += (voice.fadeTo - voice.volume) * step / voice.fadeLeft;
            voice.fadeLeft -= step;
        }
        if (!voice.begun && !voice.leaving && voice.position >= voice.from) Begin(voice);
    }
    Tidy();
    if (!studio.card) return;
    for (const Voice& voice : studio.voices)
        if (voice.ticket) studio.card->Volume(voice.ticket, Loudness(voice));
    studio.card->Follow();
}

void Sound::Play(std::string_view cue, float volume, float delay, float startTime) {
    Add(cue, false, volume, delay, startTime);
}

bool Sound::IsKnown(std::string_view cue) { return !cue.empty() && LengthOf(cue, false) >= 0; }
float Sound::Length(std::string_view cue) { return IsKnown(cue) ? LengthOf(cue, false) : 0; }

bool Sound::IsPlaying(std::string_view name) {
    return std::any_of(studio.voices.begin(), studio.voices.end(),
                       [name](const Voice& voice) { return voice.name == name && voice.Plays(); });
}

void Sound::Volume(std::string_view name, float volume) {
    for (Voice& voice : studio.voices) {
        if (voice.name != name || voice.leaving) continue;
        voice.volume = volume;
        voice.fadeLeft = 0;
    }
}

void Sound::Stop(std::string_view cue, float fadeOut) {
    for (Voice& voice : studio.voices)
        if (!voice.music && voice.name == cue) Leave(voice, fadeOut);
    Tidy();
}

void Sound::StopOne(std::string_view cue, std::size_t before, float fadeOut) {
    const auto one = std::find_if(studio.voices.begin(), studio.voices.end(), [=](const Voice& voice) {
        return voice.begun && !voice.music && voice.number == before && voice.name == cue;
    });
    if (one == studio.voices.end()) return;
    Leave(*one, fadeOut);
    Tidy();
}

void Sound::StopAll(float fadeOut) {
    for (Voice& voice : studio.voices) Leave(voice, fadeOut);
    Tidy();
}

void Sound::PlayMusic(std::string_view name, float volume, float delay, float startTime) {
    if (name.empty()) return;
    StopMusic(delay);
    Add(name, true, volume, delay, startTime);
}

void Sound::StopMusic(float fadeOut) {
    for (Voice& voice : studio.voices)
        if (voice.music) Leave(voice, fadeOut);
    Tidy();
}

void Sound::PauseMusic() {
    Pause(true, [](const Voice& voice) { return voice.music; });
}

void Sound::ResumeMusic() {
    Pause(false, [](const Voice& voice) { return voice.music; });
}

std::string Sound::Music() {
    const Voice* music = CurrentMusic();
    return music ? music->name : std::string();
}

float Sound::MusicPosition() {
    const Voice* music = CurrentMusic();
    return music && music->begun && music->length > 0 ? std::fmod(music->position, music->length) : 0;
}

float Sound::MusicVolume() {
    const Voice* music = CurrentMusic();
    return music ? music->volume : 0;
}

void Sound::MusicVolume(float volume) { FadeMusic(volume, 0); }

void Sound::FadeMusic(float volume, float seconds) {
    Voice* music = CurrentMusic();
    if (!music) return;
    music->fadeTo = volume;
    music->fadeLeft = std::max(seconds, 0.0f);
    if (seconds <= 0) music->volume = volume;
}

void Sound::PauseAll() {
    Pause(true, [](const Voice&) { return true; });
}

void Sound::ResumeAll() {
    Pause(false, [](const Voice&) { return true; });
}

float Sound::Volume() { return studio.volume; }
void Sound::Volume(float volume) { studio.volume = std::clamp(volume, 0.0f, 1.0f); }
bool Sound::Listening() { return studio.listening; }
void Sound::Listening(bool listening) { studio.listening = listening; }

std::size_t Sound::Played() { return studio.forgotten + studio.played.size(); }

bool Sound::HasPlayed(std::string_view name, std::size_t since) {
    const std::size_t first = since > studio.forgotten ? since - studio.forgotten : 0;
    return first < studio.played.size() && std::find(studio.played.begin() + static_cast<std::ptrdiff_t>(first),
                                                     studio.played.end(), name) != studio.played.end();
}
