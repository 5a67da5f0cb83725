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
#include "engine/sound/SoundCard.h"
#include "engine/time/Time.h"

namespace {
// How long a sound keeps its channel after its end, because the sound card lags behind the engine's clock.
constexpr float CHANNEL_RELEASE_SECONDS = 0.3f;
constexpr float LENGTH_WITHOUT_FILES = 1;  // seconds, in tests that run without content files
// A cue is silent if the same cue has started less than this number of seconds before. So twenty arrows that hit at the
// same time make one sound.
constexpr float MIN_SECONDS_BETWEEN_EQUAL_CUES = 0.03f;
constexpr int MAX_EQUAL_CUES_AT_ONCE = 4;
constexpr std::size_t MAX_REMEMBERED_STARTS = 4096;
constexpr float SECONDS_BETWEEN_CARD_SEARCHES = 2;

struct Playback {
    std::string name;
    bool isMusic = false;
    float volume = 1;
    float position = 0;  // in seconds; less than `startPosition` until the delay is over
    float startPosition = 0;
    float length = 0;
    float targetVolume = 1, fadeSecondsLeft = 0;
    bool isStopping = false;
    bool isPaused = false;
    bool hasStarted = false;
    bool isAccepted = false;      // false before the start, and for a cue that `IsTooFrequent` left out
    std::size_t startNumber = 0;  // what `StartedCount` returned just before it started
    int cardHandle = 0;

    bool IsPlaying() const { return !isStopping && (isMusic || position < length); }
};

struct SoundState {
    bool hasContentFiles = false;
    std::unique_ptr<SoundCard> card;
    std::optional<float> secondsToCardSearch;           // empty while there is a card, or if there never was one
    std::map<std::string, float, std::less<>> lengths;  // in seconds; negative if there is no such file
    std::set<std::string> reportedMissing;
    // For each cue, the number of the recording that was played last.
    std::map<std::string, int, std::less<>> lastRecordings;
    std::vector<Playback> playbacks;
    float volume = 1;
    bool isAudible = true;
    std::vector<std::string> startedNames;
    std::size_t forgottenCount = 0;
} sounds;

std::filesystem::path FileOf(std::string_view name, bool isMusic) {
    return Resources::PathOf((isMusic ? "Music/" : "Sounds/") + std::string(name) + ".ogg");
}

/// Returns the length of an Ogg Vorbis file in seconds, or a negative number if the file is missing or of another kind.
float ReadOggLength(const std::filesystem::path& path) {
    constexpr std::size_t RATE_OFFSET = 12;    // bytes from the start of "\x01vorbis" to the sample rate
    constexpr std::size_t SAMPLES_OFFSET = 6;  // bytes from the start of "OggS" to the number of samples
    constexpr std::streamoff MAX_PAGE_BYTES = 65536;
    std::uint32_t samplesPerSecond = 0;
    std::int64_t sampleCount = 0;
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file) return -1;
    const std::streamoff size = file.tellg();

    // Read the sample rate from the first 64 bytes.
    std::string head(64, '\0');
    file.seekg(0);
    file.read(head.data(), static_cast<std::streamsize>(head.size()));
    const std::size_t signature = head.find("\x01vorbis");
    const bool hasSampleRate =
        file && signature != head.npos && signature + RATE_OFFSET + sizeof(samplesPerSecond) <= head.size();
    if (!hasSampleRate) return -1;
    std::memcpy(&samplesPerSecond, head.data() + signature + RATE_OFFSET, sizeof(samplesPerSecond));

    // Read the number of samples from the last page. The file consists of pages, which begin with "OggS".
    std::string tail(static_cast<std::size_t>(std::min(size, MAX_PAGE_BYTES)), '\0');
    file.seekg(size - static_cast<std::streamoff>(tail.size()));
    file.read(tail.data(), static_cast<std::streamsize>(tail.size()));
    const std::size_t lastPage = tail.rfind("OggS");
    const bool hasSampleCount =
        file && lastPage != tail.npos && lastPage + SAMPLES_OFFSET + sizeof(sampleCount) <= tail.size();
    if (!hasSampleCount) return -1;
    std::memcpy(&sampleCount, tail.data() + lastPage + SAMPLES_OFFSET, sizeof(sampleCount));

    return samplesPerSecond > 0 ? static_cast<float>(static_cast<double>(sampleCount) / samplesPerSecond) : -1;
}

float LengthOf(std::string_view name, bool isMusic) {
    if (!sounds.hasContentFiles) return name.empty() ? -1 : LENGTH_WITHOUT_FILES;
    const std::string key = (isMusic ? "Music/" : "Sounds/") + std::string(name);
    const auto cached = sounds.lengths.find(key);
    if (cached != sounds.lengths.end()) return cached->second;
    return sounds.lengths[key] = ReadOggLength(FileOf(name, isMusic));
}

float EffectiveVolume(const Playback& playback) { return sounds.isAudible ? playback.volume * sounds.volume : 0; }

/// Returns the recording of the cue that is played next. A cue may have several, "Bark", "Bark~2" and so on.
std::string NextRecording(const std::string& cue) {
    if (!sounds.hasContentFiles) return cue;  // in tests

    int& lastNumber = sounds.lastRecordings[cue];  // 1 for "Bark", 2 for "Bark~2", and 0 before the first one
    const std::string next = cue + "~" + std::to_string(lastNumber + 1);
    const bool hasNext = lastNumber > 0 && LengthOf(next, /*isMusic=*/false) >= 0;  // negative if there is no such file
    lastNumber = hasNext ? lastNumber + 1 : 1;
    return hasNext ? next : cue;
}

/// Whether a new playback of a cue has to be left out, because the same cue has only just started or is playing too
/// often already.
bool IsTooFrequent(const Playback& playback) {
    int equalCueCount = 0;
    for (const Playback& other : sounds.playbacks) {
        const bool isEqualCue = !other.isMusic && other.name == playback.name;
        if (!isEqualCue || !other.isAccepted || !other.IsPlaying()) continue;  // cues that were left out do not count
        const bool hasJustStarted = other.position - other.startPosition < MIN_SECONDS_BETWEEN_EQUAL_CUES;
        ++equalCueCount;
        if (hasJustStarted || equalCueCount == MAX_EQUAL_CUES_AT_ONCE) return true;
    }
    return false;
}

/// Starts a sound whose delay is over.
void StartPlayback(Playback& playback) {
    playback.hasStarted = true;
    playback.startNumber = Sound::StartedCount();

    // Add the name to the list that `HasStarted` searches. If the list is full, remove its older half first.
    if (sounds.startedNames.size() == MAX_REMEMBERED_STARTS) {
        sounds.startedNames.erase(sounds.startedNames.begin(), sounds.startedNames.begin() + MAX_REMEMBERED_STARTS / 2);
        sounds.forgottenCount += MAX_REMEMBERED_STARTS / 2;
    }
    sounds.startedNames.push_back(playback.name);

    // Stay silent if the same sound has only just started, or is playing too often already.
    if (IsTooFrequent(playback)) return;
    playback.isAccepted = true;
    const std::string recording = playback.isMusic ? playback.name : NextRecording(playback.name);
    playback.length = LengthOf(recording, playback.isMusic);
    if (!sounds.card) return;
    const std::filesystem::path file = FileOf(recording, playback.isMusic);
    playback.cardHandle = playback.isMusic
                              ? sounds.card->PlayMusic(file, playback.startPosition, EffectiveVolume(playback))
                              : sounds.card->Play(file, playback.startPosition, EffectiveVolume(playback));
}

/// Adds a cue or a piece of music, which starts after the delay.
void AddPlayback(std::string_view name, bool isMusic, float volume, float delaySeconds, float startPosition) {
    if (name.empty()) return;
    const float length = LengthOf(name, isMusic);
    if (length < 0) {
        const bool isFirstReport = sounds.reportedMissing.emplace(name).second;
        if (isFirstReport) Log::Error("There is no {} \"{}\"", isMusic ? "music" : "sound", name);
        return;
    }

    Playback playback;
    playback.name = name;
    playback.isMusic = isMusic;
    playback.volume = volume;
    playback.startPosition = std::max(startPosition, 0.0f);
    playback.length = length;
    playback.position = playback.startPosition;
    sounds.playbacks.push_back(std::move(playback));

    // `Update` moves the position on, and starts a delayed sound at `startPosition`.
    if (delaySeconds > 0)
        sounds.playbacks.back().position -= delaySeconds;
    else
        StartPlayback(sounds.playbacks.back());
}

void StopWithFade(Playback& playback, float fadeOutSeconds) {
    if (!playback.hasStarted || playback.isPaused) fadeOutSeconds = 0;  // it is silent already
    playback.fadeSecondsLeft =
        playback.isStopping ? std::min(playback.fadeSecondsLeft, fadeOutSeconds) : fadeOutSeconds;
    playback.targetVolume = 0;
    playback.isStopping = true;
}

/// Removes sounds that have ended. A sound that is being stopped is removed when it has faded out.
void RemoveFinished() {
    std::erase_if(sounds.playbacks, [](const Playback& playback) {
        const bool hasFadedOut = playback.isStopping && playback.fadeSecondsLeft <= 0;
        // The sound card lags behind the engine's clock, and needs some time after the end.
        const bool hasEnded = !playback.isStopping && !playback.isMusic &&  // music repeats
                              playback.position > playback.length + CHANNEL_RELEASE_SECONDS;
        const bool isFinished = hasFadedOut || hasEnded;
        if (isFinished && playback.cardHandle) sounds.card->Stop(playback.cardHandle);
        return isFinished;
    });
}

Playback* CurrentMusic() {
    for (Playback& playback : sounds.playbacks)
        if (playback.isMusic && !playback.isStopping) return &playback;
    return nullptr;
}

/// Tries to open the lost sound card again. If that succeeds, the current music, which has continued silently, becomes
/// audible.
void TryReopenCard() {
    sounds.card = SoundCard::Open();
    if (!sounds.card) {
        sounds.secondsToCardSearch = SECONDS_BETWEEN_CARD_SEARCHES;
        return;
    }
    sounds.secondsToCardSearch.reset();
    Playback* music = CurrentMusic();
    if (!music || !music->hasStarted) return;
    music->cardHandle =
        sounds.card->PlayMusic(FileOf(music->name, /*isMusic=*/true), Sound::MusicPosition(), EffectiveVolume(*music));
    sounds.card->Pause(music->cardHandle, music->isPaused);
}

template <class Matches>
void SetPaused(bool isPaused, Matches matches) {
    for (Playback& playback : sounds.playbacks) {
        if (!matches(playback)) continue;
        playback.isPaused = isPaused;
        if (playback.cardHandle) sounds.card->Pause(playback.cardHandle, isPaused);
    }
}
}  // namespace

void Sound::Open(const HostEnvironment& environment) {
    Close();
    sounds.hasContentFiles = !environment.contentFolder.empty();
    if (!environment.hasWindow) return;
    sounds.card = SoundCard::Open();
    if (!sounds.card) Log::Warning("There is no sound: {}", SDL_GetError());
}

void Sound::Close() { sounds = SoundState(); }

/// All sounds continue silently. `Update` looks for the sound card again every few seconds.
void Sound::HandleLostCard() {
    if (!sounds.card) return;
    sounds.card.reset();
    for (Playback& playback : sounds.playbacks) playback.cardHandle = 0;
    sounds.secondsToCardSearch = SECONDS_BETWEEN_CARD_SEARCHES;
}

/// Called once a frame. Advances all sounds and their fades, and starts those whose delay is over.
void Sound::Update() {
    const float delta = Time::RealDelta();
    if (sounds.secondsToCardSearch) {  // the sound card has been lost
        *sounds.secondsToCardSearch -= delta;
        if (*sounds.secondsToCardSearch <= 0) TryReopenCard();
    }
    for (Playback& playback : sounds.playbacks) {
        if (playback.isPaused) continue;
        playback.position += delta;
        if (playback.fadeSecondsLeft > 0) {
            // The volume changes evenly, and reaches its target when no time is left.
            const float step = std::min(delta, playback.fadeSecondsLeft);
            playback.volume += (playback.targetVolume - playback.volume) * step / playback.fadeSecondsLeft;
            playback.fadeSecondsLeft -= step;
        }
        const bool isDelayOver = playback.position >= playback.startPosition;
        if (isDelayOver && !playback.hasStarted && !playback.isStopping) StartPlayback(playback);
    }
    RemoveFinished();

    if (!sounds.card) return;
    for (const Playback& playback : sounds.playbacks)
        if (playback.cardHandle) sounds.card->Volume(playback.cardHandle, EffectiveVolume(playback));
    sounds.card->StartLoadedSounds();  // new sounds, whose files another thread has read meanwhile
}

void Sound::Play(std::string_view cue, float volume, float delaySeconds, float startPosition) {
    AddPlayback(cue, /*isMusic=*/false, volume, delaySeconds, startPosition);
}

bool Sound::HasCue(std::string_view cue) { return !cue.empty() && LengthOf(cue, /*isMusic=*/false) >= 0; }
float Sound::Length(std::string_view cue) { return HasCue(cue) ? LengthOf(cue, /*isMusic=*/false) : 0; }

bool Sound::IsPlaying(std::string_view name) {
    return std::any_of(sounds.playbacks.begin(), sounds.playbacks.end(),
                       [name](const Playback& playback) { return playback.name == name && playback.IsPlaying(); });
}

void Sound::Volume(std::string_view name, float volume) {
    for (Playback& playback : sounds.playbacks) {
        if (playback.name != name || playback.isStopping) continue;
        playback.volume = volume;
        playback.fadeSecondsLeft = 0;
    }
}

void Sound::Stop(std::string_view cue, float fadeOutSeconds) {
    for (Playback& playback : sounds.playbacks)
        if (!playback.isMusic && playback.name == cue) StopWithFade(playback, fadeOutSeconds);
    RemoveFinished();
}

/// Stops one playback of the cue, which may be playing several times. `startNumber` tells which one: it is what
/// `StartedCount` returned just before that playback started.
void Sound::StopPlayback(std::string_view cue, std::size_t startNumber, float fadeOutSeconds) {
    const auto found = std::find_if(sounds.playbacks.begin(), sounds.playbacks.end(), [=](const Playback& playback) {
        return playback.hasStarted && !playback.isMusic && playback.startNumber == startNumber && playback.name == cue;
    });
    if (found == sounds.playbacks.end()) return;
    StopWithFade(*found, fadeOutSeconds);
    RemoveFinished();
}

void Sound::StopAll(float fadeOutSeconds) {
    for (Playback& playback : sounds.playbacks) StopWithFade(playback, fadeOutSeconds);
    RemoveFinished();
}

void Sound::PlayMusic(std::string_view name, float volume, float delaySeconds, float startPosition) {
    if (name.empty()) return;
    StopMusic(delaySeconds);
    AddPlayback(name, /*isMusic=*/true, volume, delaySeconds, startPosition);
}

void Sound::StopMusic(float fadeOutSeconds) {
    for (Playback& playback : sounds.playbacks)
        if (playback.isMusic) StopWithFade(playback, fadeOutSeconds);
    RemoveFinished();
}

void Sound::PauseMusic() {
    SetPaused(true, [](const Playback& playback) { return playback.isMusic; });
}

void Sound::ResumeMusic() {
    SetPaused(false, [](const Playback& playback) { return playback.isMusic; });
}

std::string Sound::Music() {
    const Playback* music = CurrentMusic();
    return music ? music->name : std::string();
}

float Sound::MusicPosition() {
    const Playback* music = CurrentMusic();
    return music && music->hasStarted && music->length > 0 ? std::fmod(music->position, music->length) : 0;
}

float Sound::MusicVolume() {
    const Playback* music = CurrentMusic();
    return music ? music->volume : 0;
}

void Sound::MusicVolume(float volume) { FadeMusic(volume, 0); }

/// Fades the current music to this volume. With 0 seconds, the volume changes at once.
void Sound::FadeMusic(float volume, float fadeSeconds) {
    Playback* music = CurrentMusic();
    if (!music) return;
    music->targetVolume = volume;
    music->fadeSecondsLeft = std::max(fadeSeconds, 0.0f);
    if (fadeSeconds <= 0) music->volume = volume;
}

void Sound::PauseAll() {
    SetPaused(true, [](const Playback&) { return true; });
}

void Sound::ResumeAll() {
    SetPaused(false, [](const Playback&) { return true; });
}

float Sound::Volume() { return sounds.volume; }
void Sound::Volume(float volume) { sounds.volume = std::clamp(volume, 0.0f, 1.0f); }
bool Sound::Audible() { return sounds.isAudible; }
void Sound::Audible(bool isAudible) { sounds.isAudible = isAudible; }

std::size_t Sound::StartedCount() { return sounds.forgottenCount + sounds.startedNames.size(); }

/// Returns whether a sound with this name has started, not counting the first `sinceCount` sounds of the game.
bool Sound::HasStarted(std::string_view name, std::size_t sinceCount) {
    // The oldest `forgottenCount` names have been removed from the list.
    const std::size_t firstIndex = sinceCount > sounds.forgottenCount ? sinceCount - sounds.forgottenCount : 0;
    return firstIndex < sounds.startedNames.size() &&
           std::find(sounds.startedNames.begin() + static_cast<std::ptrdiff_t>(firstIndex), sounds.startedNames.end(),
                     name) != sounds.startedNames.end();
}
