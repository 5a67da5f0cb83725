#include "playtest/Restless.h"

#include <sys/resource.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <random>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "engine/World.h"
#include "engine/device/Alert.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/input/Collider.h"
#include "engine/scene/Scene.h"
#include "engine/time/Time.h"
#include "playtest/Apart.h"
#include "playtest/Shipped.h"
#include "scenario/Player.h"
#include "scenario/Seeing.h"

namespace fs = std::filesystem;

namespace {
constexpr int SHORTEST = 60, LONGEST = 180;  // seconds that a stretch lasts
constexpr int LONGEST_FIGHT = 240;           // seconds of normal play before the random touches begin
constexpr rlim_t HANGS_AFTER = 1200;         // seconds of processor time
constexpr std::size_t LAST_TOUCHES = 12;

constexpr const char* SCREENS[] = {"1366 768", "1366 768", "1024 768", "1680 768", "2048 1536", "900 600"};
constexpr const char* SAVES[] = {"half_way", "before_the_end", "one_step_away", "all_won"};
constexpr const char* MAP_BUTTONS[] = {"Upgrades", "Tavern", "Achievements", "Collections"};
constexpr const char* FIGHTERS[] = {"friend", "friend", "champion", "child"};

class Dice {
public:
    explicit Dice(int seed) : numbers(static_cast<unsigned>(seed)) {}
    int Below(int end) { return static_cast<int>(numbers() % static_cast<unsigned>(end)); }
    int From(int low, int high) { return low + Below(high - low + 1); }
    bool Falls(int percent) { return Below(100) < percent; }
    template <class List>
    const auto& OneOf(const List& list) {
        return std::data(list)[Below(static_cast<int>(std::size(list)))];
    }

private:
    std::mt19937 numbers;
};

/// Returns the lines of a scenario that lead to a random place in the game, where the stretch begins.
std::string Beginning(int seed) {
    Dice dice(seed);
    const auto way = [](const std::string& name) {
        return fmt::format("play \"{}\"/tests/scenarios/ways/{}\n", SOURCE, name);
    };
    const bool isAnyGame = dice.Falls(30);
    std::string lines = fmt::format("seed {}\nscreen {}\n", seed, dice.OneOf(SCREENS));
    if (dice.Falls(15)) lines += "language Japanese\n";
    if (dice.Falls(15)) lines += "memory 1024\n";
    lines += fmt::format("file GameSlot1.xml \"{}\"/tests/scenarios/saves/{}.xml\nstart\n", SOURCE,
                         isAnyGame ? dice.OneOf(SAVES) : "all_won");
    if (isAnyGame && dice.Falls(20)) return lines + "until MainMenuPanel _currentState Start within 20\n";
    if (isAnyGame && dice.Falls(30)) return lines + way("to_first_battle.txt 2");
    lines += way("to_map.txt 1");
    if (isAnyGame) return lines;

    lines += "seconds 3\n";
    if (dice.Falls(20)) return lines + fmt::format("tap Holder/{}\nseconds 1\n", dice.OneOf(MAP_BUTTONS));
    // The last level before the endless one is chosen more often, because the game's ending follows it.
    const std::vector<SceneData> levels = Shipped::Levels();
    const SceneData& level = dice.Falls(20) ? levels[levels.size() - 2] : dice.OneOf(levels);
    lines += fmt::format("tap \"Cards/{}\"\nseconds 1.5\n", level.name);
    if (dice.Falls(25)) lines += "tap LevelDetail/Container/Challenge\nseconds 0.5\n";
    for (int i = dice.Below(3); i > 0; --i) lines += "tap LevelDetail/Container/Difficulty\nseconds 0.5\n";
    lines += "tap LevelDetail/Container/Play\nuntil GameController _state Fade within 10\n";
    if (dice.Falls(20)) return lines;
    lines += fmt::format("fight {}", dice.OneOf(FIGHTERS));
    return lines + (dice.Falls(30) ? "\n" : fmt::format(" {}\n", dice.Below(LONGEST_FIGHT)));
}

/// Makes the random touches of one run of the game, until the stretch is over or the game is closed. Adds each touch to
/// the scenario while that is being played.
class Hand {
public:
    Hand(const fs::path& file, int seed, int sitting)
        : file(file), script(Script::Read(file)), record(file, std::ios::app), dice(seed * 100 + sitting) {
        number = script.lines.back().number;
        Next();
    }
    void Play(const fs::path& saves, std::size_t from) {
        Player player(script, saves, Shipped::Folder());
        player.more["touch"] = [this](const Player::Words&) { Touch(); };
        Player::Result result;
        result.next = from;
        player.Play(result);
    }

private:
    void Next() { script.lines.push_back({file, number, {"touch"}}); }

    template <class... Args>
    void Do(fmt::format_string<Args...> form, Args&&... args) {
        const std::string line = fmt::format(form, std::forward<Args>(args)...);
        record << line << std::endl;
        script.lines.push_back({file, ++number, Script::Split(line)});
    }

    void Touch() {
        if (ends == 0) ends = Time::RealNow() + static_cast<float>(dice.From(SHORTEST, LONGEST));
        if (World::Current().HasEnded()) return Do("restart");
        if (Time::RealNow() > ends) return Do("home");
        if (Alert::IsOpen() && dice.Falls(50))
            Do("alert \"{}\"", dice.OneOf(Alert::Unanswered().front().buttons));
        else
            Gesture();
        // Most touches follow each other quickly, so that some hit running animations.
        if (dice.Falls(90))
            Do("frames {}", dice.Below(30));
        else
            Do("seconds {}", dice.From(1, 5));
        Next();
    }

    void Gesture() {
        const int what = dice.Below(100);
        const std::string finger = dice.Falls(8) ? "second " : "";
        if (what < 64) return Do("{}tap {}", finger, Place());
        if (what < 78) return Do("{}drag {} {} 0.{}", finger, Place(), Place(), dice.From(1, 6));
        if (what < 82) return Do("{}press {}", finger, Place());
        if (what < 86) return Do("{}move {}", finger, Place());
        if (what < 90) return Do("{}release", finger);
        if (what < 94) return Do("pinch {} {} {}", Place(), dice.From(50, 600), dice.From(50, 600));
        if (what < 97) return Do("back");
        if (what < 98) return Do("screen {}", dice.OneOf(SCREENS));
        Do("leave");
        if (dice.Falls(50)) Do("frames {}", dice.Below(60));
        Do("return");
    }

    /// Returns a random place as text, in most cases on an object that can be touched.
    std::string Place() {
        const int width = Screen::Width(), height = Screen::Height();
        if (dice.Falls(80)) {
            // Chooses between interface and battlefield first, so that the number of objects in each does not matter.
            const Camera* field = Camera::Main();
            const bool isOnField = field && dice.Falls(40);
            std::vector<vec2> places;
            for (const Collider* collider : Scene::All<Collider>()) {
                if (!collider->IsOn() ||
                    (field && (field->VisibleLayers() & LayerOf(collider->object)) != 0) != isOnField)
                    continue;
                const vec2 place = Seeing::Middle(*collider->object);
                const vec2 size(width, height);
                if (place.x >= 0 && place.y >= 0 && place.x < size.x && place.y < size.y) places.push_back(place);
            }
            if (!places.empty()) {
                const vec2 place = dice.OneOf(places);
                return fmt::format("{:.0f} {:.0f}", place.x, place.y);
            }
        }
        return fmt::format("{} {}", dice.Below(width), dice.Below(height));
    }

    fs::path file;
    Script script;
    std::ofstream record;
    Dice dice;
    int number = 0;
    float ends = 0;
};

/// Plays a whole stretch. If the touches quit the game, starts it again.
void PlayStretch(int seed, const fs::path& file, const fs::path& folder) {
    std::ofstream(file) << Beginning(seed);
    std::size_t played = 0;
    for (int sitting = 0; sitting == 0 || Script::Read(file).lines.back().words.front() == "restart"; ++sitting) {
        const std::size_t next = played;
        PlayApart(
            1, 1,
            [&](std::size_t, const fs::path&) {
                const rlimit limit{HANGS_AFTER, HANGS_AFTER};
                setrlimit(RLIMIT_CPU, &limit);
                Hand(file, seed, sitting).Play(folder, next);
            },
            [](std::size_t, const std::string& said) { std::printf("%s", said.c_str()); });
        played = Script::Read(file).lines.size();
    }
}

void TellLastTouches(const fs::path& file) {
    std::vector<std::string> lines;
    std::ifstream text(file);
    for (std::string line; std::getline(text, line);) lines.push_back(line);
    for (std::size_t i = lines.size() - std::min(lines.size(), LAST_TOUCHES); i < lines.size(); ++i)
        std::printf("      %s\n", lines[i].c_str());
}
}  // namespace

bool PlayRestless(int stretches, int first, int atOnce) {
    const fs::path kept = fs::canonical("/proc/self/exe").parent_path() / "restless";
    fs::create_directories(kept);
    const auto fileOf = [&](std::size_t i) { return kept / fmt::format("{}.txt", first + static_cast<int>(i)); };
    int failed = 0;
    PlayApart(
        static_cast<std::size_t>(stretches), atOnce,
        [&](std::size_t i, const fs::path& folder) { PlayStretch(first + static_cast<int>(i), fileOf(i), folder); },
        [&](std::size_t i, const std::string& said) {
            if (said.empty()) {
                fs::remove(fileOf(i));
                return;
            }
            ++failed;
            std::printf("%d failed, build/scenario \"%s\" plays it again\n%s", first + static_cast<int>(i),
                        fileOf(i).c_str(), said.c_str());
            TellLastTouches(fileOf(i));
            std::fflush(stdout);
        });
    std::printf("%d of %d stretches failed\n", failed, stretches);
    return failed == 0;
}
