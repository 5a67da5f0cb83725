/*
 * Plays short sounds and one piece of looping music with SDL_mixer, while a reader thread loads
 * the files. `Play` and `PlayMusic` hand out a ticket, and queue a file that is not in memory in
 * `toRead`. The thread puts its results into `read`, and `Follow` collects them and starts the
 * sounds that wait for them, so it must be called regularly. Only these two queues and `closing`
 * are shared, under `mutex`. The tickets, the decoded sounds and the current music have no lock,
 * and belong to the thread that calls `Card`.
 */
#include "engine/sound/Card.h"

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
constexpr int RATE = 44100, SPEAKERS = 2, FRAMES_AT_ONCE = 1024, CHANNELS = 32;
constexpr int BYTES_A_FRAME = SPEAKERS * 2;
// At 44100 * 4 = 176,400 bytes a second, this is enough for about 190 seconds of sound.
constexpr std::size_t MOST_DECODED = 32 << 20;  // bytes; all sounds of the game together take four times as much

/// Does the same as Mix_LoadWAV, but does not lock the card while it decodes. Mix_LoadWAV would silence everything, and
/// the game would hang if it played another sound meanwhile.
Mix_Chunk* Decode(const std::string& file) {
    OggVorbis_File source;
    // Files that are not Ogg Vorbis take this way. The result is null if SDL_mixer cannot read
    // them either.
    if (ov_fopen(file.c_str(), &source) != 0) return Mix_LoadWAV(file.c_str());
    int rate = 0, speakers = 0;
    Uint16 format = 0;
    // Mix_QuickLoad_RAW converts nothing, so the stream has to deliver samples in the format that
    // the card was really opened with.
    Mix_QuerySpec(&rate, &format, &speakers);
    const vorbis_info* info = ov_info(&source, -1);
    SDL_AudioStream* stream =
        SDL_NewAudioStream(AUDIO_S16SYS, static_cast<Uint8>(info->channels), static_cast<int>(info->rate), format,
                           static_cast<Uint8>(speakers), rate);
    char part[4096];
    // Zero means the end of the file and a negative size an error. Both end the loop, and what was
    // decoded before is kept.
    for (long size; (size = ov_read(&source, part, sizeof part, SDL_BYTEORDER == SDL_BIG_ENDIAN, 2, 1, nullptr)) > 0;)
        SDL_AudioStreamPut(stream, part, static_cast<int>(size));
    ov_clear(&source);
    // The stream holds back some samples for resampling. Without the flush, the end of the sound
    // would be missing from `size`.
    SDL_AudioStreamFlush(stream);
    const int size = SDL_AudioStreamAvailable(stream);
    // Mix_FreeChunk releases the samples with SDL_free, so they must come from SDL_malloc.
    auto* sound = static_cast<Uint8*>(SDL_malloc(size));
    SDL_AudioStreamGet(stream, sound, size);
    SDL_FreeAudioStream(stream);
    Mix_Chunk* chunk = Mix_QuickLoad_RAW(sound, static_cast<Uint32>(size));
    chunk->allocated = 1;  // makes Mix_FreeChunk free the samples, too
    return chunk;
}

// Maps 0 to 1 onto the mixer's 0 to 128, rounded to the nearest step: 0.7 gives 89.6 + 0.5, cut to
// 90.
int Loudness(float volume) { return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME + 0.5f); }
}  // namespace

struct Card::Works {
    struct Sound {
        std::string file;
        bool music = false;
        float from = 0, volume = 1;
        bool paused = false;
        int channel = -1;  // -1 until the sound has started
        // Has its own header, but points into the samples of an entry in `chunks`, which must
        // outlive it. It is also set if no channel was free, so that `Follow` does not try again.
        Mix_Chunk* part = nullptr;
    };
    struct Read {
        Mix_Chunk* chunk = nullptr;
        Mix_Music* music = nullptr;
    };

    std::map<int, Sound> sounds;
    // The first ticket is 1, so 0 is free to mean "no sound".
    int lastTicket = 0;
    Mix_Music* music = nullptr;
    std::map<std::string, Mix_Chunk*> chunks;  // decoded sounds; null for a file that cannot be read

    // Shared with the thread that reads files.
    std::mutex mutex;
    std::condition_variable wanted;
    std::deque<std::pair<std::string, bool>> toRead;
    std::deque<std::pair<std::string, Read>> read;
    bool closing = false;
    std::thread reader;

    // Runs on the reader thread. The lock is released while a file is decoded, so callers never
    // wait for a whole file. On closing, files still in the queue are not read.
    void ReadOn() {
        std::unique_lock lock(mutex);
        while (true) {
            wanted.wait(lock, [this] { return closing || !toRead.empty(); });
            if (closing) return;
            // This must be a copy, because `pop_front` destroys the entry.
            const auto [file, isMusic] = toRead.front();
            toRead.pop_front();
            lock.unlock();
            Read done;
            if (isMusic)
                done.music = Mix_LoadMUS(file.c_str());
            else
                done.chunk = Decode(file);
            lock.lock();
            read.emplace_back(file, done);
        }
    }
    void Want(const std::string& file, bool isMusic) {
        {
            const std::lock_guard lock(mutex);
            toRead.emplace_back(file, isMusic);
        }
        wanted.notify_one();
    }

    void Begin(Sound& sound, Mix_Chunk* chunk) {
        // The seconds are cut to whole frames before they become bytes, so playback never begins
        // inside a frame: 0.5 gives 22050 frames, or 88200 bytes. A start behind the end is
        // limited to the sound's length.
        const Uint32 skip = std::min(static_cast<Uint32>(sound.from * RATE) * BYTES_A_FRAME, chunk->alen);
        sound.part = Mix_QuickLoad_RAW(chunk->abuf + skip, chunk->alen - skip);
        sound.channel = Mix_PlayChannel(-1, sound.part, 0);  // the sound is left out if all channels are in use
        if (sound.channel < 0) return;
        // A channel keeps the volume of the sound it played before, so it has to be set for each
        // new one.
        Mix_Volume(sound.channel, Loudness(sound.volume));
        if (sound.paused) Mix_Pause(sound.channel);
    }
    // Takes ownership of `piece`, which `DropMusic` frees later.
    void BeginMusic(Sound& sound, Mix_Music* piece) {
        DropMusic();
        music = piece;
        if (!piece) return;
        Mix_VolumeMusic(Loudness(sound.volume));
        Mix_PlayMusic(piece, -1);
        // The position can only be set for music that is already playing.
        if (sound.from > 0) Mix_SetMusicPosition(static_cast<double>(sound.from));
        if (sound.paused) Mix_PauseMusic();
        // For music, this only marks it as started. It is not a mixer channel.
        sound.channel = 0;
    }
    void DropMusic() {
        if (!music) return;
        Mix_HaltMusic();
        Mix_FreeMusic(music);
        music = nullptr;
    }
    /// Frees decoded sounds that are not playing if there are too many. They are decoded again when they are needed.
    void MakeRoom() {
        std::size_t size = 0;
        for (const auto& [file, chunk] : chunks) size += chunk ? chunk->alen : 0;
        if (size <= MOST_DECODED) return;
        // A file counts as used while any ticket names it, even if the sound has ended, because
        // its `part` points into these samples. Null entries stay, so that unreadable files are
        // not queued again.
        std::erase_if(chunks, [this](const auto& known) {
            const auto isOfIt = [&known](const auto& sound) { return sound.second.file == known.first; };
            if (!known.second || std::ranges::any_of(sounds, isOfIt)) return false;
            Mix_FreeChunk(known.second);
            return true;
        });
    }
    void Drop(Sound& sound) {
        if (sound.music) {
            // Music that still waits for its file must not stop anything. `Follow` frees the piece
            // when it arrives unclaimed.
            if (sound.channel >= 0) DropMusic();
        } else if (sound.part) {
            // The channel may play another sound by now if this one has ended.
            if (sound.channel >= 0 && Mix_GetChunk(sound.channel) == sound.part) Mix_HaltChannel(sound.channel);
            Mix_FreeChunk(sound.part);
        }
    }
};

std::unique_ptr<Card> Card::Open() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || Mix_OpenAudio(RATE, AUDIO_S16SYS, SPEAKERS, FRAMES_AT_ONCE) != 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return nullptr;
    }
    // If the card is lost, it must be opened again through the same driver. Another one could take the hardware away
    // from a sound server that is just starting.
    SDL_SetHint(SDL_HINT_AUDIODRIVER, SDL_GetCurrentAudioDriver());
    Mix_AllocateChannels(CHANNELS);
    return std::unique_ptr<Card>(new Card(std::make_unique<Works>()));
}

Card::Card(std::unique_ptr<Works> works) : works_(std::move(works)) {
    // The thread keeps a plain pointer to the `Works`, so the destructor has to join it before
    // they are destroyed.
    works_->reader = std::thread([works = works_.get()] {
        works->ReadOn();
        SDL_TLSCleanup();  // frees the thread's last error message
    });
}

// The order matters: once the reader has ended, `read` needs no lock. The parts go before the
// chunks they point into, and the device is closed last.
Card::~Card() {
    {
        const std::lock_guard lock(works_->mutex);
        // Set under the lock, or the reader could miss the notification between its check and its
        // sleep, and `join` would wait forever.
        works_->closing = true;
    }
    works_->wanted.notify_one();
    works_->reader.join();
    Mix_HaltChannel(-1);
    for (auto& [ticket, sound] : works_->sounds) works_->Drop(sound);
    works_->DropMusic();
    for (auto& [file, chunk] : works_->chunks) Mix_FreeChunk(chunk);
    for (auto& [file, read] : works_->read) {
        Mix_FreeChunk(read.chunk);
        Mix_FreeMusic(read.music);
    }
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

int Card::Play(const std::filesystem::path& file, float from, float volume) {
    Works::Sound& sound = works_->sounds[++works_->lastTicket];
    sound = {file.string(), false, from, volume};
    const auto known = works_->chunks.find(sound.file);
    if (known == works_->chunks.end()) {
        works_->Want(sound.file, false);
    } else if (known->second) {
        // A file known to be unreadable gets here as null and is skipped. The caller still
        // receives a ticket, which stays silent.
        works_->Begin(sound, known->second);
    }
    return works_->lastTicket;
}

int Card::PlayMusic(const std::filesystem::path& file, float from, float volume) {
    works_->DropMusic();
    std::erase_if(works_->sounds, [](const auto& entry) { return entry.second.music; });
    works_->sounds[++works_->lastTicket] = {file.string(), true, from, volume};
    // Music is not kept in `chunks`, so each call reads the file anew.
    works_->Want(file.string(), true);
    return works_->lastTicket;
}

void Card::Volume(int ticket, float volume) {
    const auto found = works_->sounds.find(ticket);
    if (found == works_->sounds.end() || found->second.volume == volume) return;
    Works::Sound& sound = found->second;
    // Stored even before the start, so that `Begin` or `BeginMusic` can apply it.
    sound.volume = volume;
    if (sound.channel < 0) return;
    if (sound.music) {
        Mix_VolumeMusic(Loudness(volume));
    } else if (Mix_GetChunk(sound.channel) == sound.part) {
        Mix_Volume(sound.channel, Loudness(volume));
    }
}

void Card::Pause(int ticket, bool paused) {
    const auto found = works_->sounds.find(ticket);
    if (found == works_->sounds.end()) return;
    Works::Sound& sound = found->second;
    sound.paused = paused;
    if (sound.channel < 0) return;
    if (sound.music) {
        paused ? Mix_PauseMusic() : Mix_ResumeMusic();
    } else if (Mix_GetChunk(sound.channel) == sound.part) {
        paused ? Mix_Pause(sound.channel) : Mix_Resume(sound.channel);
    }
}

void Card::Stop(int ticket) {
    const auto found = works_->sounds.find(ticket);
    if (found == works_->sounds.end()) return;
    works_->Drop(found->second);
    works_->sounds.erase(found);
}

void Card::Follow() {
    std::deque<std::pair<std::string, Works::Read>> read;
    {
        const std::lock_guard lock(works_->mutex);
        // Swapping keeps the lock short, so the reader can go on while the sounds are started.
        read.swap(works_->read);
    }
    for (auto& [file, done] : read) {
        if (!done.chunk && !done.music) Log::Error("{} cannot be played", file);
        if (!done.music) {
            auto [place, isNew] = works_->chunks.try_emplace(file, done.chunk);
            // Two calls of `Play` before the first result queue a file twice. The second copy is
            // freed, because sounds may already use the first.
            if (!isNew) Mix_FreeChunk(done.chunk);
        }
        bool taken = false;
        for (auto& [ticket, sound] : works_->sounds) {
            if (sound.file != file || sound.channel >= 0 || sound.part) continue;
            // A piece has a single owner, so only one ticket can take it.
            if (done.music && sound.music && !taken) {
                works_->BeginMusic(sound, done.music);
                taken = true;
            } else if (done.chunk && !sound.music) {
                // Uses the stored chunk, since `done.chunk` may just have been freed as a
                // duplicate.
                works_->Begin(sound, works_->chunks[file]);
            }
        }
        if (done.music && !taken) Mix_FreeMusic(done.music);
    }
    // `chunks` grows only in this method, so checking after new results is enough. The sounds just
    // started are already protected by their tickets.
    if (!read.empty()) works_->MakeRoom();
}
