#include "engine/sound/SoundCard.h"

#include <SDL.h>
#include <SDL_mixer.h>
#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <string>
#include <thread>

#include "engine/data/Log.h"

namespace {
constexpr int SAMPLE_RATE = 44100, SPEAKER_COUNT = 2, AUDIO_BUFFER_FRAMES = 1024, MAX_PLAYING_SOUNDS = 32;
constexpr int BYTES_PER_FRAME = SPEAKER_COUNT * 2;
constexpr std::size_t MAX_DECODED_BYTES = 32 << 20;  // all sounds of the game together take four times as much

/// Reads a sound file and converts it to the sound card's format. Mix_LoadWAV does the same, but locks the sound card
/// meanwhile, so that all sounds would pause.
Mix_Chunk* DecodeSound(const std::string& file) {
    OggVorbis_File vorbisFile;
    if (ov_fopen(file.c_str(), &vorbisFile) != 0) return Mix_LoadWAV(file.c_str());  // not an Ogg Vorbis file

    int rate = 0, speakers = 0;
    Uint16 format = 0;
    Mix_QuerySpec(&rate, &format, &speakers);
    const vorbis_info* info = ov_info(&vorbisFile, /*link=*/-1);
    SDL_AudioStream* stream =
        SDL_NewAudioStream(AUDIO_S16SYS, static_cast<Uint8>(info->channels), static_cast<int>(info->rate), format,
                           static_cast<Uint8>(speakers), rate);
    constexpr int BUFFER_BYTES = 4096;
    const auto readPart = [&vorbisFile](char* buffer) {  // returns the number of bytes, or 0 at the end of the file
        return ov_read(&vorbisFile, buffer, BUFFER_BYTES, SDL_BYTEORDER == SDL_BIG_ENDIAN, /*bytesPerSample=*/2,
                       /*isSigned=*/1, /*bitstream=*/nullptr);
    };
    char buffer[BUFFER_BYTES];
    for (long size = readPart(buffer); size > 0; size = readPart(buffer))
        SDL_AudioStreamPut(stream, buffer, static_cast<int>(size));
    ov_clear(&vorbisFile);
    SDL_AudioStreamFlush(stream);

    const int size = SDL_AudioStreamAvailable(stream);
    auto* samples = static_cast<Uint8*>(SDL_malloc(size));
    SDL_AudioStreamGet(stream, samples, size);
    SDL_FreeAudioStream(stream);
    Mix_Chunk* chunk = Mix_QuickLoad_RAW(samples, static_cast<Uint32>(size));
    chunk->allocated = 1;  // makes Mix_FreeChunk free the samples, too
    return chunk;
}

int MixerVolume(float volume) { return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME + 0.5f); }
}  // namespace

struct SoundCard::State {
    struct Playback {
        std::string file;
        bool isMusic = false;
        float startPosition = 0, volume = 1;
        bool isPaused = false;
        int channel = -1;            // -1 until the sound has started, and if no channel was free
        Mix_Chunk* chunk = nullptr;  // null until the sound has started; always null for music
    };
    struct LoadedFile {
        Mix_Chunk* chunk = nullptr;
        Mix_Music* music = nullptr;
    };

    std::map<int, Playback> playbacks;
    int lastHandle = 0;
    Mix_Music* currentMusic = nullptr;
    std::map<std::string, Mix_Chunk*> decodedSounds;  // by file; null for a file that cannot be read

    // Shared with the thread that reads files.
    std::mutex mutex;
    std::condition_variable loaderWakeUp;
    std::deque<std::pair<std::string, bool>> filesToLoad;  // with true for music
    std::deque<std::pair<std::string, LoadedFile>> loadedFiles;
    bool isClosing = false;
    std::thread loaderThread;

    void LoadFiles() {
        std::unique_lock lock(mutex);
        while (true) {
            loaderWakeUp.wait(lock, [this] { return isClosing || !filesToLoad.empty(); });
            if (isClosing) return;
            const auto [file, isMusic] = filesToLoad.front();
            filesToLoad.pop_front();
            lock.unlock();
            LoadedFile loaded;
            if (isMusic)
                loaded.music = Mix_LoadMUS(file.c_str());
            else
                loaded.chunk = DecodeSound(file);
            lock.lock();
            loadedFiles.emplace_back(file, loaded);
        }
    }
    void RequestFile(const std::string& file, bool isMusic) {
        {
            const std::lock_guard lock(mutex);
            filesToLoad.emplace_back(file, isMusic);
        }
        loaderWakeUp.notify_one();
    }

    void StartSound(Playback& playback, Mix_Chunk* chunk) {
        const Uint32 skippedBytes =
            std::min(static_cast<Uint32>(playback.startPosition * SAMPLE_RATE) * BYTES_PER_FRAME, chunk->alen);
        playback.chunk = Mix_QuickLoad_RAW(chunk->abuf + skippedBytes, chunk->alen - skippedBytes);
        playback.channel = Mix_PlayChannel(-1, playback.chunk, 0);  // the sound is left out if all channels are in use
        if (playback.channel < 0) return;
        Mix_Volume(playback.channel, MixerVolume(playback.volume));
        if (playback.isPaused) Mix_Pause(playback.channel);
    }
    void StartMusic(Playback& playback, Mix_Music* newMusic) {
        StopAndFreeMusic();
        currentMusic = newMusic;
        if (!newMusic) return;
        Mix_VolumeMusic(MixerVolume(playback.volume));
        Mix_PlayMusic(newMusic, -1);
        if (playback.startPosition > 0) Mix_SetMusicPosition(static_cast<double>(playback.startPosition));
        if (playback.isPaused) Mix_PauseMusic();
        playback.channel = 0;
    }
    void StopAndFreeMusic() {
        if (!currentMusic) return;
        Mix_HaltMusic();
        Mix_FreeMusic(currentMusic);
        currentMusic = nullptr;
    }
    /// If the decoded sounds take too much memory, frees those that are not playing. They are decoded again when they
    /// are needed.
    void FreeUnusedSounds() {
        std::size_t decodedBytes = 0;
        for (const auto& [file, chunk] : decodedSounds) decodedBytes += chunk ? chunk->alen : 0;
        if (decodedBytes <= MAX_DECODED_BYTES) return;
        std::erase_if(decodedSounds, [this](const auto& decoded) {
            const auto isPlayingFile = [&decoded](const auto& playback) {
                return playback.second.file == decoded.first;
            };
            if (!decoded.second || std::ranges::any_of(playbacks, isPlayingFile)) return false;
            Mix_FreeChunk(decoded.second);
            return true;
        });
    }
    void StopAndFree(Playback& playback) {
        if (playback.isMusic) {
            if (playback.channel >= 0) StopAndFreeMusic();
        } else if (playback.chunk) {
            // The channel may play another sound by now if this one has ended.
            if (playback.channel >= 0 && Mix_GetChunk(playback.channel) == playback.chunk)
                Mix_HaltChannel(playback.channel);
            Mix_FreeChunk(playback.chunk);
        }
    }
};

/// Opens the sound card of the system. Returns null if there is none, or if it cannot be used. The game also calls this
/// function when it has lost the sound card and looks for it again.
std::unique_ptr<SoundCard> SoundCard::Open() {
    const bool isOpen = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 &&
                        Mix_OpenAudio(SAMPLE_RATE, AUDIO_S16SYS, SPEAKER_COUNT, AUDIO_BUFFER_FRAMES) == 0;
    if (!isOpen) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return nullptr;
    }

    // SDL has chosen one of several drivers. Let SDL use only this driver when the card is opened again. Another driver
    // could take the card away from the system's sound server.
    const char* chosenDriver = SDL_GetCurrentAudioDriver();
    SDL_SetHint(SDL_HINT_AUDIODRIVER, chosenDriver);

    Mix_AllocateChannels(MAX_PLAYING_SOUNDS);
    return std::unique_ptr<SoundCard>(new SoundCard(std::make_unique<State>()));
}

SoundCard::SoundCard(std::unique_ptr<State> state) : state_(std::move(state)) {
    state_->loaderThread = std::thread([state = state_.get()] {
        state->LoadFiles();
        SDL_TLSCleanup();  // frees the thread's last error message
    });
}

/// Ends the thread that reads files, stops all sounds and frees them.
SoundCard::~SoundCard() {
    {
        const std::lock_guard lock(state_->mutex);
        state_->isClosing = true;
    }
    state_->loaderWakeUp.notify_one();
    state_->loaderThread.join();
    Mix_HaltChannel(/*channel=*/-1);  // all channels
    for (auto& [handle, playback] : state_->playbacks) state_->StopAndFree(playback);
    state_->StopAndFreeMusic();
    for (auto& [file, chunk] : state_->decodedSounds) Mix_FreeChunk(chunk);
    for (auto& [file, loaded] : state_->loadedFiles) {  // files that `StartLoadedSounds` has not used yet
        Mix_FreeChunk(loaded.chunk);
        Mix_FreeMusic(loaded.music);
    }
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

/// Starts the sound at once if it has been decoded already. Otherwise `StartLoadedSounds` starts it later.
int SoundCard::Play(const std::filesystem::path& file, float startPosition, float volume) {
    State::Playback& playback = state_->playbacks[++state_->lastHandle];
    playback = {file.string(), /*isMusic=*/false, startPosition, volume};
    const auto decoded = state_->decodedSounds.find(playback.file);
    if (decoded == state_->decodedSounds.end()) {
        state_->RequestFile(playback.file, /*isMusic=*/false);
    } else if (decoded->second) {  // null if the file cannot be read
        state_->StartSound(playback, decoded->second);
    }
    return state_->lastHandle;
}

int SoundCard::PlayMusic(const std::filesystem::path& file, float startPosition, float volume) {
    state_->StopAndFreeMusic();
    std::erase_if(state_->playbacks, [](const auto& entry) { return entry.second.isMusic; });
    state_->playbacks[++state_->lastHandle] = {file.string(), /*isMusic=*/true, startPosition, volume};
    state_->RequestFile(file.string(), /*isMusic=*/true);
    return state_->lastHandle;
}

/// Changes the volume of a sound or of the music, also if its file is still being read.
void SoundCard::Volume(int handle, float volume) {
    const auto found = state_->playbacks.find(handle);
    if (found == state_->playbacks.end() || found->second.volume == volume) return;
    State::Playback& playback = found->second;
    playback.volume = volume;
    if (playback.channel < 0) return;  // not playing yet; it will start with the new value
    if (playback.isMusic) {
        Mix_VolumeMusic(MixerVolume(volume));
    } else if (Mix_GetChunk(playback.channel) == playback.chunk) {  // otherwise the channel already plays another sound
        Mix_Volume(playback.channel, MixerVolume(volume));
    }
}

/// Pauses or resumes a sound or the music. If its file is still being read, it starts paused.
void SoundCard::Pause(int handle, bool isPaused) {
    const auto found = state_->playbacks.find(handle);
    if (found == state_->playbacks.end()) return;
    State::Playback& playback = found->second;
    playback.isPaused = isPaused;
    if (playback.channel < 0) return;  // not playing yet; it will start with the new value
    if (playback.isMusic) {
        isPaused ? Mix_PauseMusic() : Mix_ResumeMusic();
    } else if (Mix_GetChunk(playback.channel) == playback.chunk) {  // otherwise the channel already plays another sound
        isPaused ? Mix_Pause(playback.channel) : Mix_Resume(playback.channel);
    }
}

void SoundCard::Stop(int handle) {
    const auto found = state_->playbacks.find(handle);
    if (found == state_->playbacks.end()) return;
    state_->StopAndFree(found->second);
    state_->playbacks.erase(found);
}

/// Starts the sounds and the music whose files another thread has read since the last call.
void SoundCard::StartLoadedSounds() {
    std::deque<std::pair<std::string, State::LoadedFile>> loadedFiles;
    {
        const std::lock_guard lock(state_->mutex);
        loadedFiles.swap(state_->loadedFiles);
    }

    for (auto& [file, loaded] : loadedFiles) {
        const bool hasSound = loaded.chunk, hasMusic = loaded.music;
        if (!hasSound && !hasMusic) Log::Error("{} cannot be played", file);

        // Keep the sound for the next time. If the file has been read twice, keep only one result.
        if (!hasMusic) {
            Mix_Chunk*& keptSound = state_->decodedSounds[file];
            if (!keptSound) std::swap(keptSound, loaded.chunk);
            Mix_FreeChunk(loaded.chunk);  // does nothing if the sound has just been kept
        }

        // Start everything that has been waiting for this file. If the file cannot be played, these sounds stay silent.
        bool isMusicStarted = false;
        for (auto& [handle, playback] : state_->playbacks) {
            // A sound that has a chunk but no channel was left out, and does not wait any more.
            const bool isWaiting = playback.channel < 0 && !playback.chunk;
            if (playback.file != file || !isWaiting) continue;
            if (hasMusic && playback.isMusic && !isMusicStarted) {
                state_->StartMusic(playback, loaded.music);
                isMusicStarted = true;
            } else if (hasSound && !playback.isMusic) {
                state_->StartSound(playback, state_->decodedSounds[file]);
            }
        }
        if (hasMusic && !isMusicStarted) Mix_FreeMusic(loaded.music);  // no music waits for this file any more
    }
    if (!loadedFiles.empty()) state_->FreeUnusedSounds();
}
