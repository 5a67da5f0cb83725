// Plays battles without a window, as fast as possible, and prints the results. The automatic players are in
// scenario/Commander.h. The scenario command `fight` uses them, too.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <thread>

#include "engine/data/Text.h"
#include "playtest/Arena.h"
#include "playtest/Journey.h"
#include "playtest/Restless.h"
#include "playtest/Shipped.h"

namespace {
const char* const HELP = R"(Plays battles as different players would, and prints the results.

playtest LEVEL... [OPTION VALUE]...

--table         prints a table instead: a line for each level, a column for each player. It shows how much good play
                matters in each level. Without LEVEL it covers all levels, without --player all players but the statue

--mode Story | Challenge              --difficulty Easy | Medium | Hard
--player friend | child | champion | statue
                child: summons any card that lights up. friend: protects the Summoner, buys levels and uses skills.
                champion: also chooses units that counter the enemies, and leaves each ring before the attack lands.
                statue: does nothing once the fight has begun
--player buyer | sceptic | miser | fan | collector
                the friend without one of his habits. buyer: only buys units and levels, never moves units, casts or
                taps. sceptic: never casts. miser: summons no units after the first minute. fan: summons only one unit.
                collector: never gives units levels. If one of them wins as often as the friend, the level does not need
                that habit. Separate several players with commas
--seeds N       plays N battles with different random numbers; --first N sets the first seed
--until won | lost
                plays one battle at a time, and stops after the first one with this result
--fight POINT   plays only the fight at this point of the way, with the mana that a player usually has there
--save NAME     starts from a saved game in tests/scenarios/saves. Without it, all earlier levels are won and
                their stars are spent
--favourite CLASS
                always takes this class along, and summons two of it before any other unit. Compare classes to see what
                each is worth
--pictures DIR  saves a picture of each battle every five seconds; with --whole, pictures of everything between battles
--width W --height H
                the size of the screen, 1366 by 768 by default
--jobs N        plays N battles at the same time; by default one for each processor core

--whole PLAYER  plays the whole game without a break, from an empty slot through the ending to an hour of the endless
                level. The game is closed and started again after each level
--restless N    plays N stretches of random touches all over the game; --first and --jobs work as above. A stretch fails
                if an error is logged or if there is no way back to the map. It is then kept as a scenario that can be
                played again
)";

using Words = std::vector<std::string>;
const Words PLAYERS{"friend", "champion", "child", "buyer", "sceptic", "miser", "fan", "collector"};

struct Wishes {
    Words levels;
    bool isTable = false;
    std::map<std::string, std::string> options{
        {"--mode", "Story"}, {"--difficulty", "Easy"}, {"--player", ""},
        {"--seeds", "1"},    {"--first", "1"},         {"--save", ""},
        {"--favourite", ""}, {"--fight", ""},          {"--pictures", ""},
        {"--width", "1366"}, {"--height", "768"},      {"--whole", ""},
        {"--restless", ""},  {"--until", ""},          {"--jobs", std::to_string(std::thread::hardware_concurrency())}};
    int Number(const std::string& option) const { return std::max(1, std::atoi(options.at(option).c_str())); }
    Words Players() const {
        const Words named = Text::Split(options.at("--player"), ", ");
        return !named.empty() ? named : isTable ? PLAYERS : Words{PLAYERS.front()};
    }
};

/// The results of several battles.
struct Sum {
    int battles = 0, told = 0, won = 0, stars = 0;
    float seconds = 0;
    void Add(const Report& report) {
        ++battles;
        told += report.isTold;
        won += report.isWon;
        stars += report.stars;
        seconds += report.seconds;
    }
    float Stars() const { return static_cast<float>(stars) / static_cast<float>(std::max(told, 1)); }
    float Seconds() const { return seconds / static_cast<float>(std::max(told, 1)); }
};

std::vector<Battle> Battles(const Wishes& wishes) {
    std::vector<Battle> battles;
    for (const std::string& level : wishes.levels)
        for (const std::string& player : wishes.Players())
            for (int i = 0; i < wishes.Number("--seeds"); ++i)
                battles.push_back({.level = level,
                                   .mode = wishes.options.at("--mode"),
                                   .difficulty = wishes.options.at("--difficulty"),
                                   .player = player,
                                   .save = wishes.options.at("--save"),
                                   .favourite = wishes.options.at("--favourite"),
                                   .fight = wishes.options.at("--fight"),
                                   .pictures = wishes.options.at("--pictures"),
                                   .width = wishes.options.at("--width"),
                                   .height = wishes.options.at("--height"),
                                   .seed = wishes.Number("--first") + i});
    return battles;
}

/// Prints each battle when it ends, and a summary of all. Returns false if a battle crashed.
bool TellEach(const std::vector<Battle>& battles, int atOnce, const std::string& until) {
    Sum sum;
    const auto tell = [&](const Battle& battle, const Report& report, const std::string& said) {
        std::printf("%3d  %s", battle.seed, said.c_str());
        std::fflush(stdout);
        sum.Add(report);
    };
    if (until.empty()) PlayAll(battles, atOnce, tell);
    const auto hasEndedSo = [&] { return (until == "won" ? sum.won : sum.told - sum.won) > 0; };
    for (auto next = battles.begin(); !until.empty() && next != battles.end() && !hasEndedSo(); ++next)
        PlayAll({*next}, 1, tell);
    std::printf("won %d of %d, stars %.1f, %.0f s\n", sum.won, sum.battles, sum.Stars(), sum.Seconds());
    return sum.told == sum.battles;
}

/// Prints a table with a line for each level and a column for each player, and a summary of all levels. Returns false
/// if a battle crashed.
bool TellTable(const std::vector<Battle>& battles, const Words& players, int atOnce) {
    using Line = std::map<std::string, Sum>;
    std::map<std::string, Line> lines;
    Line all;
    const auto print = [&players](const std::string& name, const Line& line) {
        std::printf("%-9s", name.c_str());
        for (const std::string& player : players) {
            const Sum& sum = line.at(player);
            std::printf(" | %3d  %.1f %4.1f", sum.won, sum.Stars(), sum.Seconds() / 60);
        }
        std::printf("\n");
        std::fflush(stdout);
    };
    std::map<std::string, int> left;
    for (const Battle& battle : battles) ++left[battle.level];

    std::printf("Battles won of %zu a level, their stars and minutes\n%9s",
                battles.size() / left.size() / players.size(), "");
    for (const std::string& player : players) std::printf(" | %-13s", player.c_str());
    std::printf("\n");
    PlayAll(battles, atOnce, [&](const Battle& battle, const Report& report, const std::string&) {
        for (Line* line : {&lines[battle.level], &all}) (*line)[battle.player].Add(report);
        if (--left[battle.level] == 0) print(battle.level, lines[battle.level]);
    });
    print("all", all);
    return std::ranges::all_of(all, [](const auto& entry) { return entry.second.told == entry.second.battles; });
}
}  // namespace

int main(int count, char** arguments) {
    if (count < 2) {
        std::printf("%s", HELP);
        return 2;
    }
    Wishes wishes;
    for (int i = 1; i < count; ++i) {
        const std::string word = arguments[i];
        if (const auto option = wishes.options.find(word); option != wishes.options.end() && i + 1 < count) {
            option->second = arguments[++i];
        } else if (word == "--table") {
            wishes.isTable = true;
        } else if (!word.starts_with("--")) {
            wishes.levels.push_back(word);
        } else {
            std::printf("%s", HELP);
            return 2;
        }
    }
    if (const std::string& player = wishes.options.at("--whole"); !player.empty())
        return PlayWhole(player, wishes.Number("--first"), wishes.options.at("--pictures")) ? 0 : 1;
    if (!wishes.options.at("--restless").empty())
        return PlayRestless(wishes.Number("--restless"), wishes.Number("--first"), wishes.Number("--jobs")) ? 0 : 1;
    if (wishes.levels.empty() && !wishes.isTable) {
        std::printf("%s", HELP);
        return 2;
    }
    if (wishes.levels.empty()) {
        for (const SceneData& level : Shipped::Levels()) wishes.levels.push_back(level.name);
        wishes.levels.pop_back();  // the last level is endless and cannot be won
    }
    const std::vector<Battle> battles = Battles(wishes);
    const int atOnce = wishes.Number("--jobs");
    return (wishes.isTable ? TellTable(battles, wishes.Players(), atOnce)
                           : TellEach(battles, atOnce, wishes.options.at("--until")))
               ? 0
               : 1;
}
