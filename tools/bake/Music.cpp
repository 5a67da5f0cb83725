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

constexpr std::size_t BLOCK = 64;  // samples; fluidsynth handles events only between two blocks
constexpr double ECHO = 6;         // the longest time in seconds that a note can be heard after its end
constexpr double SEAM = 0.03;
constexpr double SWELL_STEP = 0.04;
/// High frequencies are raised, because the sound font and the speakers of phones sound dull.
constexpr double AIR_FROM = 3000, AIR = 3.5;

enum Controller { VOLUME = 7, SIDE = 10, EXPRESSION = 11, HALL = 91, CHORUS = 93 };

template <auto Delete>
struct Deleter {
    template <class T>
    void operator()(T* object) const {
        Delete(object);
    }
};

/// Wraps the synthesizer. Each part of the song has its own channel.
class Orchestra {
public:
    explicit Orchestra(const std::vector<Part>& parts) : settings(new_fluid_settings()) {
        fluid_settings_setnum(settings.get(), "synth.sample-rate", SAMPLE_RATE);
        fluid_settings_setint(settings.get(), "synth.midi-channels", 32);
        fluid_settings_setint(settings.get(), "synth.polyphony", 512);
        fluid_settings_setint(settings.get(), "synth.dynamic-sample-loading", 1);
        fluid_settings_setint(settings.get(), "synth.chorus.active", 0);
        fluid_settings_setnum(settings.get(), "synth.gain", 0.4);
        {
            // The first call fills the library's tables. It is not thread-safe: a second call at the same time would
            // use incomplete tables.
            static std::mutex guard;
            std::lock_guard lock(guard);
            synth.reset(new_fluid_synth(settings.get()));
        }
        font = fluid_synth_sfload(synth.get(), SOUND_FONT, 0);
        if (font == FLUID_FAILED) throw std::runtime_error("the sound font " SOUND_FONT " cannot be read");
        fluid_synth_set_reverb_group_roomsize(synth.get(), -1, 0.75);
        fluid_synth_set_reverb_group_damp(synth.get(), -1, 0.35);
        fluid_synth_set_reverb_group_width(synth.get(), -1, 0.8);
        fluid_synth_set_reverb_group_level(synth.get(), -1, 0.8);
        for (std::size_t i = 0; i < parts.size(); i++) Seat(parts[i], int(i));
    }

    void Control(int channel, Controller controller, double part) {
        fluid_synth_cc(synth.get(), channel, controller, std::clamp(int(part * 127 + 0.5), 0, 127));
    }
    void Begin(int channel, int key, int strength) { fluid_synth_noteon(synth.get(), channel, key, strength); }
    void End(int channel, int key) { fluid_synth_noteoff(synth.get(), channel, key); }

    void Play(Sound& sound, std::size_t from, std::size_t count) {
        std::vector<float> left(count), right(count);
        fluid_synth_write_float(synth.get(), int(count), left.data(), 0, 1, right.data(), 0, 1);
        std::copy(left.begin(), left.end(), sound.left.begin() + std::ptrdiff_t(from));
        std::copy(right.begin(), right.end(), sound.right.begin() + std::ptrdiff_t(from));
    }

private:
    void Seat(const Part& part, int channel) {
        auto* all = fluid_synth_get_sfont_by_id(synth.get(), font);
        fluid_sfont_iteration_start(all);
        std::map<std::string, fluid_preset_t*> presets;
        while (auto* preset = fluid_sfont_iteration_next(all)) presets.emplace(fluid_preset_get_name(preset), preset);
        auto found = presets.find(part.instrument);
        if (found == presets.end()) {
            auto nameOf = [](auto& preset) { return preset.first; };
            part.line.Fail("the sound font has no '" + part.instrument + "'" + ThereAre(presets, nameOf));
        }
        fluid_synth_program_select(synth.get(), channel, font, fluid_preset_get_banknum(found->second),
                                   fluid_preset_get_num(found->second));
        Control(channel, VOLUME, part.level);
        Control(channel, SIDE, 0.5 + 0.5 * part.side);
        Control(channel, HALL, part.hall);
        Control(channel, EXPRESSION, 1);
    }

    std::unique_ptr<fluid_settings_t, Deleter<delete_fluid_settings>> settings;
    std::unique_ptr<fluid_synth_t, Deleter<delete_fluid_synth>> synth;
    int font = 0;
};

struct Event {
    std::size_t block;
    enum Kind { End, Swell, Begin } kind;  // events in the same block are played in this order
    int channel, key;
    double value;

    auto Order() const { return std::tuple(block, kind, channel, key, value); }
};

std::size_t BlockAt(double seconds) { return std::size_t(seconds * SAMPLE_RATE / BLOCK + 0.5); }

/// Adds events that make a long note grow louder and then quieter.
void AddSwell(const Part& part, int channel, const Note& note, std::vector<Event>& events) {
    constexpr double LONG = 0.5, HIGHEST = 0.4;
    for (double time = 0; time < note.length; time += SWELL_STEP) {
        double place = time / note.length;
        double height = note.length < LONG ? 1 : place < HIGHEST ? place / HIGHEST : (1 - place) / (1 - HIGHEST);
        events.push_back({BlockAt(note.start + time), Event::Swell, channel, 0, 1 - part.swell * (1 - height)});
    }
}

std::vector<Event> EventsOf(const Song& song) {
    std::vector<Event> events;
    for (std::size_t i = 0; i < song.parts.size(); i++) {
        auto& part = song.parts[i];
        const int channel = int(i);
        for (auto& note : part.notes) {
            events.push_back({BlockAt(note.start), Event::Begin, channel, note.key, double(note.strength)});
            auto end = std::max(BlockAt(note.start + note.length), BlockAt(note.start) + 1);
            events.push_back({end, Event::End, channel, note.key, 0});
            if (part.swell > 0) AddSwell(part, channel, note, events);
        }
    }
    return events;
}

/// Plays the song. If it loops, also plays the end of the song before its start, and the start after its end.
Sound Play(const Song& song, std::size_t length, std::size_t before, std::size_t after) {
    const std::size_t end = before + length + after;
    std::vector<Event> events;
    for (auto event : EventsOf(song)) {
        event.block += before;
        events.push_back(event);
        if (!song.loops) continue;
        for (auto wrapped : {event.block - length, event.block + length}) {
            if (wrapped >= end) continue;  // also skips negative numbers, which wrap around to large ones
            events.push_back(event);
            events.back().block = wrapped;
        }
    }
    std::sort(events.begin(), events.end(), [](auto& a, auto& b) { return a.Order() < b.Order(); });

    Orchestra orchestra(song.parts);
    Sound sound(end * BLOCK);
    std::size_t now = 0;
    auto playUntil = [&](std::size_t block) {
        block = std::min(block, end);
        if (block > now) orchestra.Play(sound, now * BLOCK, (block - now) * BLOCK);
        now = std::max(now, block);
    };
    for (auto& event : events) {
        playUntil(event.block);
        if (event.kind == Event::Begin)
            orchestra.Begin(event.channel, event.key, int(event.value));
        else if (event.kind == Event::End)
            orchestra.End(event.channel, event.key);
        else
            orchestra.Control(event.channel, EXPRESSION, event.value);
    }
    playUntil(end);
    return sound;
}

/// Cuts the loop out of the played sound. Mixes the sound after the last sample into the beginning, so that the end
/// leads into the beginning without a click.
Sound CutLoop(const Sound& played, std::size_t from, std::size_t length) {
    const std::size_t seam = Samples(SEAM);
    Sound loop(length);
    for (auto ear : {&Sound::left, &Sound::right}) {
        auto begin = (played.*ear).begin() + std::ptrdiff_t(from);
        auto& to = loop.*ear;
        std::copy_n(begin, length, to.begin());
        for (std::size_t i = 0; i < seam; i++) {
            double part = double(i) / double(seam);
            to[i] = part * to[i] + (1 - part) * begin[std::ptrdiff_t(length + i)];
        }
    }
    return loop;
}

void Bake(const fs::path& file, const fs::path& output) {
    const Song song = ReadSong(file);
    const std::size_t length = BlockAt(song.seconds), before = song.loops ? std::min(BlockAt(ECHO), length) : 0;
    Sound sound = Play(song, length, before, BlockAt(song.loops ? 2 * SEAM : ECHO));
    RemoveRumble(sound);
    Brighten(sound, AIR_FROM, AIR);
    if (song.loops) sound = CutLoop(sound, before * BLOCK, length * BLOCK);
    Amplify(sound, song.loudness - (song.loops ? LoudnessOfPiece(sound) : LoudnessOfEffect(sound)));
    if (!song.loops) TrimEnd(sound);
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
            {"music/" + name + ".song", {file}, {output}, SOUND_FONT, [file, output] { Bake(file, output); }});
    }
    return jobs;
}

}  // namespace bake
