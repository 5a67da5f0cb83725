// Plays battles as people would, without a window and as fast as it can, and tells how they went.

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <thread>
#include <vector>

#include "core/MainController.h"
#include "playtest/Commander.h"
#include "records/GameMode.h"
#include "scenario/Player.h"
#include "scenario/Seeing.h"

namespace fs = std::filesystem;

namespace {
const char* const HELP = R"(Plays battles as people would, and tells how they went: playtest LEVEL [OPTION VALUE]...

--mode Story | Challenge              --difficulty Easy | Medium | Hard
--player child | friend | champion    the child summons whatever lights up, the friend holds a line, levels up and uses
                                      skills, the champion counters, keeps mana and moves units out of danger
--seeds N       so many battles, each with a luck of its own; --first N is the first seed
--save NAME     of tests/scenarios/saves: what has been won and bought
--jobs N        so many at once
)";

struct Wishes {
    std::string level;
    std::map<std::string, std::string> options{{"--mode", "Story"},
                                               {"--difficulty", "Easy"},
                                               {"--player", "friend"},
                                               {"--seeds", "1"},
                                               {"--first", "1"},
                                               {"--save", "all_won"},
                                               {"--jobs", std::to_string(std::thread::hardware_concurrency())}};
    int Number(const std::string& option) const { return std::max(1, std::atoi(options.at(option).c_str())); }
};

/// What a battle's process tells the one that started it.
struct Report {
    bool isTold = false, isWon = false;
    int stars = 0;
    float seconds = 0;
};

/// Taps the buttons of a level's detail until it is the wanted one.
void Choose(Player& hands, const Player::Words& words) {
    const auto tap = [&hands](const std::string& button) {
        const Object* object = Seeing::Object("LevelDetail/Container/" + button);
        if (!object) throw std::runtime_error("there is no button for it");
        const vec2 spot = Seeing::Middle(*object);
        hands.Tap(spot.x, spot.y);
        hands.Frames(30);
    };
    if (ToText(MainController::Mode()) != words.at(1)) tap(words[1]);
    for (int taps = 0; taps < 3 && ToText(MainController::Difficulty()) != words.at(2); ++taps) tap("Difficulty");
    if (ToText(MainController::Mode()) != words[1] || ToText(MainController::Difficulty()) != words[2])
        throw std::runtime_error(words[1] + " " + words[2] + " cannot be chosen with this save");
}

void Tell(const Commander::Outcome& battle) {
    std::printf("%s at \"%s\", %d stars, %.0f s, %d mana left, summoned %s; %d skills, %d moves, %d levels\n",
                battle.isWon    ? "won"
                : battle.isOver ? "lost"
                                : "never ended",
                battle.where.c_str(), battle.stars, battle.seconds, battle.mana,
                battle.summoned.empty() ? "nobody" : battle.summoned.c_str(), battle.skills, battle.moves,
                battle.levels);
    for (const std::string& note : battle.notes) std::printf("    %s\n", note.c_str());
}

/// In a process of its own, because the game's statics live as long as the process.
void PlayApart(const Wishes& wishes, int seed, const fs::path& folder, Report& report) {
    const auto& options = wishes.options;
    const Script script = Script::Read(
        SOURCE "/tools/playtest/battle.txt",
        {std::to_string(seed), wishes.level, options.at("--mode"), options.at("--difficulty"), options.at("--save")});
    const auto content = fs::canonical("/proc/self/exe").parent_path() / "content";
    const std::string& who = options.at("--player");
    const auto character = who == "child"      ? Commander::Character::Child
                           : who == "champion" ? Commander::Character::Champion
                                               : Commander::Character::Friend;
    Player player(script, folder, content);
    player.more["choose"] = [&player](const Player::Words& words) { Choose(player, words); };
    player.more["fight"] = [&](const Player::Words&) {
        const Commander::Outcome battle = Commander(player, character, seed).Play();
        Tell(battle);
        report = {true, battle.isWon, battle.stars, battle.seconds};
    };
    Player::Result result;
    player.Play(result);
}

void Show(int seed, const fs::path& folder, int end) {
    std::printf("%3d  ", seed);
    std::ifstream said(folder / "said.txt");
    if (said.peek() != std::ifstream::traits_type::eof())
        std::fputs((std::ostringstream() << said.rdbuf()).str().c_str(), stdout);
    if (WIFSIGNALED(end)) std::printf("     the game broke off: %s\n", strsignal(WTERMSIG(end)));
    std::fflush(stdout);
}
}  // namespace

int main(int count, char** arguments) {
    Wishes wishes;
    for (int i = 1; i < count; ++i) {
        const std::string word = arguments[i];
        if (const auto option = wishes.options.find(word); option != wishes.options.end() && i + 1 < count)
            option->second = arguments[++i];
        else if (wishes.level.empty() && !word.starts_with("--"))
            wishes.level = word;
        else
            wishes.level.clear(), i = count;
    }
    if (wishes.level.empty()) {
        std::printf("%s", HELP);
        return 2;
    }

    const int seeds = wishes.Number("--seeds"), first = wishes.Number("--first");
    auto* reports = static_cast<Report*>(mmap(nullptr, sizeof(Report) * static_cast<std::size_t>(seeds),
                                              PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    std::string room = (fs::temp_directory_path() / "marrowvale-playtest-XXXXXX").string();
    if (reports == MAP_FAILED || !mkdtemp(room.data())) {
        std::printf("no room to play in\n");
        return 1;
    }
    std::map<pid_t, int> playing;
    const auto folderOf = [&room](int seed) { return fs::path(room) / std::to_string(seed); };
    const auto waitForOne = [&] {
        int end = 0;
        const pid_t done = wait(&end);
        Show(playing.at(done), folderOf(playing.at(done)), end);
        playing.erase(done);
    };
    for (int i = 0; i < seeds; ++i) {
        if (static_cast<int>(playing.size()) >= wishes.Number("--jobs")) waitForOne();
        const int seed = first + i;
        fs::create_directories(folderOf(seed));
        std::fflush(stdout);
        const pid_t child = fork();
        if (child == 0) {
            if (!std::freopen((folderOf(seed) / "said.txt").c_str(), "w", stdout)) std::_Exit(1);
            try {
                PlayApart(wishes, seed, folderOf(seed), reports[i]);
            } catch (const std::exception& reason) {
                std::printf("%s\n", reason.what());
            }
            std::exit(0);
        }
        playing[child] = seed;
    }
    while (!playing.empty()) waitForOne();
    fs::remove_all(room);

    int told = 0, won = 0;
    float stars = 0, seconds = 0;
    for (const Report& report : std::vector(reports, reports + seeds)) {
        told += report.isTold;
        won += report.isWon;
        stars += static_cast<float>(report.stars);
        seconds += report.seconds;
    }
    const float battles = static_cast<float>(std::max(told, 1));
    std::printf("won %d of %d, stars %.1f, %.0f s\n", won, seeds, stars / battles, seconds / battles);
    return told == seeds ? 0 : 1;
}
