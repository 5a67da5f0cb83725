#include <fluidsynth.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <mutex>
#include <tuple>

#include "Audio.h"
#include "Job.h"
#include "Song.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

/// The synthesizer (fluidsynth) handles events only between two blocks of samples.
constexpr std::size_t SAMPLES_PER_BLOCK = 64;
constexpr double MAX_ECHO_SECONDS = 6;  // the longest time that a note can be heard after its end
constexpr double LOOP_CROSSFADE_SECONDS = 0.03;
constexpr double SECONDS_BETWEEN_SWELL_EVENTS = 0.04;
/// High frequencies are raised, because the sound font and the speakers of phones sound dull.
constexpr double TREBLE_BOOST_HERTZ = 3000, TREBLE_BOOST_DECIBELS = 3.5;

/// MIDI controllers.
enum Controller { VOLUME = 7, PAN = 10, EXPRESSION = 11, REVERB = 91, CHORUS = 93 };

/// Lets a std::unique_ptr delete an object of fluidsynth with the library's own function.
template <auto Delete>
struct Deleter {
    template <class T>
    void operator()(T* object) const {
        Delete(object);
    }
};

/// Plays notes with the instruments of the sound font. Each part of the song has its own channel.
class Synthesizer {
public:
    explicit Synthesizer(const std::vector<Part>& parts) : settings(new_fluid_settings()) {
        fluid_settings_setnum(settings.get(), "synth.sample-rate", SAMPLE_RATE);
        fluid_settings_setint(settings.get(), "synth.midi-channels", 32);
        fluid_settings_setint(settings.get(), "synth.polyphony", 512);
        fluid_settings_setint(settings.get(), "synth.dynamic-sample-loading", 1);
        fluid_settings_setint(settings.get(), "synth.chorus.active", 0);
        fluid_settings_setnum(settings.get(), "synth.gain", 0.4);
        {
            // The first call fills the library's tables. A second call at the same time would use incomplete tables.
            static std::mutex guard;
            std::lock_guard lock(guard);
            synth.reset(new_fluid_synth(settings.get()));
        }
        fontId = fluid_synth_sfload(synth.get(), SOUND_FONT, 0);
        if (fontId == FLUID_FAILED) throw std::runtime_error("the sound font " SOUND_FONT " cannot be read");
        constexpr int ALL_GROUPS = -1;
        fluid_synth_set_reverb_group_roomsize(synth.get(), ALL_GROUPS, 0.75);
        fluid_synth_set_reverb_group_damp(synth.get(), ALL_GROUPS, 0.35);
        fluid_synth_set_reverb_group_width(synth.get(), ALL_GROUPS, 0.8);
        fluid_synth_set_reverb_group_level(synth.get(), ALL_GROUPS, 0.8);
        for (std::size_t i = 0; i < parts.size(); i++) SetUpChannel(parts[i], int(i));
    }

    /// Sets a controller of a channel to a value from 0 to 1.
    void SetController(int channel, Controller controller, double value) {
        fluid_synth_cc(synth.get(), channel, controller, std::clamp(int(value * 127 + 0.5), 0, 127));
    }
    void StartNote(int channel, int key, int velocity) { fluid_synth_noteon(synth.get(), channel, key, velocity); }
    void EndNote(int channel, int key) { fluid_synth_noteoff(synth.get(), channel, key); }

    /// Plays the next `count` samples and writes them into a sound, from `firstSample` on.
    void RenderSamples(Sound& sound, std::size_t firstSample, std::size_t count) {
        std::vector<float> left(count), right(count);
        fluid_synth_write_float(synth.get(), int(count), left.data(), 0, 1, right.data(), 0, 1);
        std::copy(left.begin(), left.end(), sound.left.begin() + std::ptrdiff_t(firstSample));
        std::copy(right.begin(), right.end(), sound.right.begin() + std::ptrdiff_t(firstSample));
    }

private:
    /// Sets the instrument, loudness, stereo position and reverb of a part's channel.
    void SetUpChannel(const Part& part, int channel) {
        auto* soundFont = fluid_synth_get_sfont_by_id(synth.get(), fontId);
        fluid_sfont_iteration_start(soundFont);
        std::map<std::string, fluid_preset_t*> presets;
        while (auto* preset = fluid_sfont_iteration_next(soundFont))
            presets.emplace(fluid_preset_get_name(preset), preset);
        auto found = presets.find(part.instrument);
        if (found == presets.end()) {
            auto nameOf = [](auto& preset) { return preset.first; };
            part.line.ThrowError("the sound font has no '" + part.instrument + "'" + AvailableNames(presets, nameOf));
        }
        fluid_synth_program_select(synth.get(), channel, fontId, fluid_preset_get_banknum(found->second),
                                   fluid_preset_get_num(found->second));
        SetController(channel, VOLUME, part.level);
        SetController(channel, PAN, 0.5 + 0.5 * part.pan);
        SetController(channel, REVERB, part.reverb);
        SetController(channel, EXPRESSION, 1);
    }

    std::unique_ptr<fluid_settings_t, Deleter<delete_fluid_settings>> settings;
    std::unique_ptr<fluid_synth_t, Deleter<delete_fluid_synth>> synth;
    int fontId = 0;
};

/// Something that the synthesizer must do before it plays a certain block: start or end a note, or change the loudness.
struct Event {
    std::size_t block;
    enum Kind { End, Swell, Begin } kind;  // events in the same block are played in this order
    int channel, key;
    double value;  // Begin: the velocity from 1 to 127; Swell: the loudness from 0 to 1

    auto SortKey() const { return std::tuple(block, kind, channel, key, value); }
};

/// Returns the index of the block that begins nearest to this time.
std::size_t BlockAt(double seconds) { return std::size_t(seconds * SAMPLE_RATE / SAMPLES_PER_BLOCK + 0.5); }

/// Adds events that change the loudness during a note. A long note grows louder and then quieter. A short note needs
/// events, too, because the channel would keep the loudness of the note before.
void AddSwell(const Part& part, int channel, const Note& note, std::vector<Event>& events) {
    constexpr double MIN_SWELL_NOTE_SECONDS = 0.5, PEAK_POSITION = 0.4;  // the position is a share of the note
    for (double time = 0; time < note.length; time += SECONDS_BETWEEN_SWELL_EVENTS) {
        double progress = time / note.length;
        double level = note.length < MIN_SWELL_NOTE_SECONDS ? 1
                       : progress < PEAK_POSITION           ? progress / PEAK_POSITION
                                                            : (1 - progress) / (1 - PEAK_POSITION);
        events.push_back({BlockAt(note.start + time), Event::Swell, channel, 0, 1 - part.swell * (1 - level)});
    }
}

/// Converts the notes of all parts to events for the synthesizer.
std::vector<Event> EventsOf(const Song& song) {
    std::vector<Event> events;
    for (std::size_t i = 0; i < song.parts.size(); i++) {
        auto& part = song.parts[i];
        const int channel = int(i);
        for (auto& note : part.notes) {
            events.push_back({BlockAt(note.start), Event::Begin, channel, note.key, double(note.velocity)});
            auto endBlock = std::max(BlockAt(note.start + note.length), BlockAt(note.start) + 1);
            events.push_back({endBlock, Event::End, channel, note.key, 0});
            if (part.swell > 0) AddSwell(part, channel, note, events);
        }
    }
    return events;
}

/// Renders the song, and some blocks before and after the song. If the song loops, the blocks before contain its end,
/// and the blocks after contain its start.
Sound PlaySong(const Song& song, std::size_t songBlocks, std::size_t blocksBefore, std::size_t blocksAfter) {
    const std::size_t totalBlocks = blocksBefore + songBlocks + blocksAfter;
    std::vector<Event> events;
    for (auto event : EventsOf(song)) {
        event.block += blocksBefore;
        events.push_back(event);
        if (!song.isLoop) continue;
        // Play the event also in the round before and in the round after.
        for (auto wrappedBlock : {event.block - songBlocks, event.block + songBlocks}) {
            if (wrappedBlock >= totalBlocks) continue;  // also skips negative numbers, which wrap around to large ones
            events.push_back(event);
            events.back().block = wrappedBlock;
        }
    }
    std::sort(events.begin(), events.end(), [](auto& a, auto& b) { return a.SortKey() < b.SortKey(); });

    Synthesizer synthesizer(song.parts);
    Sound sound(totalBlocks * SAMPLES_PER_BLOCK);
    std::size_t playedBlocks = 0;
    auto playUntil = [&](std::size_t block) {
        block = std::min(block, totalBlocks);
        if (block > playedBlocks)
            synthesizer.RenderSamples(sound, playedBlocks * SAMPLES_PER_BLOCK,
                                      (block - playedBlocks) * SAMPLES_PER_BLOCK);
        playedBlocks = std::max(playedBlocks, block);
    };
    for (auto& event : events) {
        playUntil(event.block);
        if (event.kind == Event::Begin)
            synthesizer.StartNote(event.channel, event.key, int(event.value));
        else if (event.kind == Event::End)
            synthesizer.EndNote(event.channel, event.key);
        else
            synthesizer.SetController(event.channel, EXPRESSION, event.value);
    }
    playUntil(totalBlocks);
    return sound;
}

/// Cuts a loop out of the rendered song. Crossfades from the sound after the loop to its beginning, so that the end
/// leads into the beginning without a click.
Sound CutLoop(const Sound& played, std::size_t firstSample, std::size_t length) {
    const std::size_t crossfadeSamples = SampleCount(LOOP_CROSSFADE_SECONDS);
    Sound loop(length);
    for (auto channel : {&Sound::left, &Sound::right}) {
        auto source = (played.*channel).begin() + std::ptrdiff_t(firstSample);
        auto& target = loop.*channel;
        std::copy_n(source, length, target.begin());
        for (std::size_t i = 0; i < crossfadeSamples; i++) {
            double progress = double(i) / double(crossfadeSamples);
            target[i] = progress * target[i] + (1 - progress) * source[std::ptrdiff_t(length + i)];
        }
    }
    return loop;
}

/// Renders a song and writes it as an Ogg file.
void BakeSong(const fs::path& file, const fs::path& output) {
    const Song song = ReadSong(file);
    // The blocks before a loop let the echo of its end sound at its beginning. The blocks after a loop are for the
    // crossfade.
    const std::size_t songBlocks = BlockAt(song.seconds),
                      blocksBefore = song.isLoop ? std::min(BlockAt(MAX_ECHO_SECONDS), songBlocks) : 0;
    const std::size_t blocksAfter = BlockAt(song.isLoop ? 2 * LOOP_CROSSFADE_SECONDS : MAX_ECHO_SECONDS);
    Sound sound = PlaySong(song, songBlocks, blocksBefore, blocksAfter);

    RemoveRumble(sound);
    RaiseHighFrequencies(sound, TREBLE_BOOST_HERTZ, TREBLE_BOOST_DECIBELS);
    if (song.isLoop) sound = CutLoop(sound, blocksBefore * SAMPLES_PER_BLOCK, songBlocks * SAMPLES_PER_BLOCK);
    const double currentLoudness = song.isLoop ? MusicLoudness(sound) : EffectLoudness(sound);
    Amplify(sound, song.loudness - currentLoudness);
    if (!song.isLoop) TrimSilentEnd(sound);
    SaveOgg(sound, output);
}

}  // namespace

/// Files named "BGM_.." are music. The others are sound effects that are played by instruments.
std::vector<Job> MusicJobs(const Folders& folders) {
    std::vector<Job> jobs;
    for (auto& file : FilesBelow(folders.content / "music", ".song")) {
        auto name = file.stem().string();
        auto output = folders.out / (name.starts_with("BGM_") ? "Music" : "Sounds") / (name + ".ogg");
        jobs.push_back(
            {"music/" + name + ".song", {file}, {output}, SOUND_FONT, [file, output] { BakeSong(file, output); }});
    }
    return jobs;
}

}  // namespace bake
