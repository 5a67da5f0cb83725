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
#include "playtest/ShippedContent.h"
#include "scenario/GameQuery.h"
#include "scenario/ScenarioPlayer.h"

namespace fs = std::filesystem;

namespace {
constexpr int MIN_STRETCH_SECONDS = 60, MAX_STRETCH_SECONDS = 180;
constexpr int MAX_FIGHT_SECONDS = 240;  // how long an automatic player may fight before the random touches begin
constexpr rlim_t MAX_PROCESSOR_SECONDS = 1200;  // after that, a game is taken to hang and ended
constexpr std::size_t PRINTED_LINES = 12;       // of the scenario of a failed stretch

// What a stretch begins with. Entries that are listed twice are chosen more often.
constexpr const char* SCREEN_SIZES[] = {"1366 768", "1366 768", "1024 768", "1680 768", "2048 1536", "900 600"};
constexpr const char* SAVED_GAMES[] = {"half_way", "before_the_end", "one_step_away", "all_won"};
constexpr const char* MAP_BUTTONS[] = {"Upgrades", "Tavern", "Achievements", "Collections"};
constexpr const char* PLAYER_TYPES[] = {"friend", "friend", "champion", "child"};

/// Random numbers that are the same for each run with the same seed.
class RandomSource {
public:
    explicit RandomSource(int seed) : generator(static_cast<unsigned>(seed)) {}
    int NumberBelow(int end) { return static_cast<int>(generator() % static_cast<unsigned>(end)); }
    int NumberBetween(int low, int high) { return low + NumberBelow(high - low + 1); }
    /// Returns true with this probability.
    bool Chance(int percent) { return NumberBelow(100) < percent; }
    template <class List>
    const auto& PickFrom(const List& list) {
        return std::data(list)[NumberBelow(static_cast<int>(std::size(list)))];
    }

private:
    std::mt19937 generator;
};

/// Returns the lines of a scenario that lead to a random screen or battle of the game, where the random touches begin.
std::string MakeBeginning(int seed) {
    RandomSource random(seed);
    const auto playScript = [](const std::string& name) {
        return fmt::format("play \"{}\"/tests/scenarios/ways/{}\n", SOURCE, name);
    };
    const bool usesRandomSave = random.Chance(30);
    std::string lines = fmt::format("seed {}\nscreen {}\n", seed, random.PickFrom(SCREEN_SIZES));
    if (random.Chance(15)) lines += "language Japanese\n";
    if (random.Chance(15)) lines += "memory 1024\n";  // in megabytes
    lines += fmt::format("file GameSlot1.xml \"{}\"/tests/scenarios/saves/{}.xml\nstart\n", SOURCE,
                         usesRandomSave ? random.PickFrom(SAVED_GAMES) : "all_won");
    if (usesRandomSave && random.Chance(20)) return lines + "until MainMenuPanel _currentState Start within 20\n";
    if (usesRandomSave && random.Chance(30)) return lines + playScript("to_first_battle.txt 2");
    lines += playScript("to_map.txt 1");
    if (usesRandomSave) return lines;

    lines += "seconds 3\n";
    if (random.Chance(20)) return lines + fmt::format("tap Holder/{}\nseconds 1\n", random.PickFrom(MAP_BUTTONS));
    // The last level before the endless one is chosen more often, because the game's ending follows it.
    const std::vector<SceneData> levels = ShippedContent::Levels();
    const SceneData& level = random.Chance(20) ? levels[levels.size() - 2] : random.PickFrom(levels);
    lines += fmt::format("tap \"Cards/{}\"\nseconds 1.5\n", level.name);
    if (random.Chance(25)) lines += "tap LevelDetail/Container/Challenge\nseconds 0.5\n";
    for (int i = random.NumberBelow(3); i > 0; --i) lines += "tap LevelDetail/Container/Difficulty\nseconds 0.5\n";
    lines += "tap LevelDetail/Container/Play\nuntil GameController _state Fade within 10\n";
    if (random.Chance(20)) return lines;
    lines += fmt::format("fight {}", random.PickFrom(PLAYER_TYPES));
    return lines + (random.Chance(30) ? "\n" : fmt::format(" {}\n", random.NumberBelow(MAX_FIGHT_SECONDS)));
}

/// Makes random touches, until the stretch is over or the game is closed. Each touch is added as a command to the end
/// of the scenario that is being played, and to its file, so that a failure can be repeated.
class RandomToucher {
public:
    RandomToucher(const fs::path& scenarioFile, int seed, int startIndex)
        : scenarioFile(scenarioFile),
          scenario(Script::Read(scenarioFile)),
          recording(scenarioFile, std::ios::app),
          random(seed * 100 + startIndex) {  // other touches after each start of the game
        lineNumber = scenario.lines.back().number;
        ScheduleNextTouch();
    }
    void PlayGame(const fs::path& saveFolder, std::size_t firstLine) {
        ScenarioPlayer game(scenario, saveFolder, ShippedContent::Folder());
        game.extraCommands["touch"] = [this](const ScenarioPlayer::Words&) { MakeRandomTouch(); };
        ScenarioPlayer::Result result;
        result.nextLine = firstLine;
        game.Play(result);
    }

private:
    /// Adds a command that the scenario executes by calling MakeRandomTouch again.
    void ScheduleNextTouch() { scenario.lines.push_back({scenarioFile, lineNumber, {"touch"}}); }

    /// Adds a command to the end of the scenario, which is executed next, and to its file.
    template <class... Args>
    void AddCommand(fmt::format_string<Args...> pattern, Args&&... args) {
        const std::string line = fmt::format(pattern, std::forward<Args>(args)...);
        recording << line << std::endl;
        scenario.lines.push_back({scenarioFile, ++lineNumber, Script::SplitWords(line)});
    }

    /// Adds commands for one random touch and a pause after it. If the game has ended, adds a restart instead. If the
    /// time is up, adds the command that goes back to the map.
    void MakeRandomTouch() {
        if (endTime == 0)
            endTime =
                Time::RealNow() + static_cast<float>(random.NumberBetween(MIN_STRETCH_SECONDS, MAX_STRETCH_SECONDS));
        if (World::Current().HasEnded()) return AddCommand("restart");
        if (Time::RealNow() > endTime) return AddCommand("home");
        if (Alert::IsOpen() && random.Chance(50))
            AddCommand("alert \"{}\"", random.PickFrom(Alert::Unanswered().front().buttons));
        else
            AddRandomGesture();
        // Most touches follow each other quickly, so that some hit running animations.
        if (random.Chance(90))
            AddCommand("frames {}", random.NumberBelow(30));
        else
            AddCommand("seconds {}", random.NumberBetween(1, 5));
        ScheduleNextTouch();
    }

    /// Adds a random touch, a press of the back key, or a change of the window.
    void AddRandomGesture() {
        const int action = random.NumberBelow(100);  // 64 of 100 actions are taps, the next 14 are drags, and so on
        const std::string finger = random.Chance(8) ? "second " : "";
        if (action < 64) return AddCommand("{}tap {}", finger, RandomPlace());
        if (action < 78)
            return AddCommand("{}drag {} {} 0.{}", finger, RandomPlace(), RandomPlace(), random.NumberBetween(1, 6));
        if (action < 82) return AddCommand("{}press {}", finger, RandomPlace());
        if (action < 86) return AddCommand("{}move {}", finger, RandomPlace());
        if (action < 90) return AddCommand("{}release", finger);
        if (action < 94)
            return AddCommand("pinch {} {} {}", RandomPlace(), random.NumberBetween(50, 600),
                              random.NumberBetween(50, 600));
        if (action < 97) return AddCommand("back");
        if (action < 98) return AddCommand("screen {}", random.PickFrom(SCREEN_SIZES));
        AddCommand("leave");
        if (random.Chance(50)) AddCommand("frames {}", random.NumberBelow(60));
        AddCommand("return");
    }

    /// Returns a random place as text, in most cases on an object that can be touched.
    std::string RandomPlace() {
        const int width = Screen::Width(), height = Screen::Height();
        if (random.Chance(80)) {
            // Chooses between interface and battlefield first, so that the number of objects in each does not matter.
            const Camera* battleCamera = Camera::Main();
            const bool choosesBattlefield = battleCamera && random.Chance(40);
            std::vector<vec2> positions;
            for (const Collider* collider : Scene::All<Collider>()) {
                const bool isOnBattlefield =
                    battleCamera && (battleCamera->VisibleLayers() & LayerOf(collider->object)) != 0;
                if (!collider->IsOn() || isOnBattlefield != choosesBattlefield) continue;
                const vec2 position = GameQuery::ScreenCenter(*collider->object);
                const vec2 screenSize(width, height);
                if (position.x >= 0 && position.y >= 0 && position.x < screenSize.x && position.y < screenSize.y)
                    positions.push_back(position);
            }
            if (!positions.empty()) {
                const vec2 position = random.PickFrom(positions);
                return fmt::format("{:.0f} {:.0f}", position.x, position.y);
            }
        }
        return fmt::format("{} {}", random.NumberBelow(width), random.NumberBelow(height));
    }

    fs::path scenarioFile;
    Script scenario;
    std::ofstream recording;
    RandomSource random;
    int lineNumber = 0;  // of the last line in the file
    float endTime = 0;   // when the stretch ends, in seconds since the start of the game; 0 before the first touch
};

/// Plays a whole stretch. If the random touches quit the game, starts it again and continues.
void PlayStretch(int seed, const fs::path& scenarioFile, const fs::path& saveFolder) {
    std::ofstream(scenarioFile) << MakeBeginning(seed);
    std::size_t playedLines = 0;
    // When the touches have quit the game, the last command is "restart".
    for (int startIndex = 0; startIndex == 0 || Script::Read(scenarioFile).lines.back().words.front() == "restart";
         ++startIndex) {
        const std::size_t firstLine = playedLines;
        RunGamesInProcesses(
            1, 1,
            [&](std::size_t, const fs::path&) {
                const rlimit limit{MAX_PROCESSOR_SECONDS, MAX_PROCESSOR_SECONDS};
                setrlimit(RLIMIT_CPU, &limit);
                RandomToucher(scenarioFile, seed, startIndex).PlayGame(saveFolder, firstLine);
            },
            [](std::size_t, const std::string& output) { std::printf("%s", output.c_str()); });
        playedLines = Script::Read(scenarioFile).lines.size();
    }
}

void PrintLastLines(const fs::path& scenarioFile) {
    std::vector<std::string> lines;
    std::ifstream text(scenarioFile);
    for (std::string line; std::getline(text, line);) lines.push_back(line);
    for (std::size_t i = lines.size() - std::min(lines.size(), PRINTED_LINES); i < lines.size(); ++i)
        std::printf("      %s\n", lines[i].c_str());
}
}  // namespace

/// Plays stretches of random touches, some of them at the same time. Keeps the scenario files of those that failed.
/// Returns true if none did.
bool PlayRandomTouches(int stretchCount, int firstSeed, int maxParallel) {
    const fs::path scenarioFolder = fs::canonical("/proc/self/exe").parent_path() / "restless";
    fs::create_directories(scenarioFolder);
    const auto scenarioFileOf = [&](std::size_t i) {
        return scenarioFolder / fmt::format("{}.txt", firstSeed + static_cast<int>(i));
    };
    int failedCount = 0;
    RunGamesInProcesses(
        static_cast<std::size_t>(stretchCount), maxParallel,
        [&](std::size_t i, const fs::path& folder) {
            PlayStretch(firstSeed + static_cast<int>(i), scenarioFileOf(i), folder);
        },
        [&](std::size_t i, const std::string& output) {
            const bool hasFailed = !output.empty();  // only errors are printed
            if (!hasFailed) {
                fs::remove(scenarioFileOf(i));
                return;
            }
            ++failedCount;
            std::printf("stretch %d failed; to play it again: build/scenario \"%s\"\n%s    its last commands:\n",
                        firstSeed + static_cast<int>(i), scenarioFileOf(i).c_str(), output.c_str());
            PrintLastLines(scenarioFileOf(i));
            std::fflush(stdout);
        });
    std::printf("%d of %d stretches failed\n", failedCount, stretchCount);
    return failedCount == 0;
}
