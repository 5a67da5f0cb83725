// Plays battles as people would, without a window and as fast as it can, and tells how they went. The people are in
// scenario/Commander.h: scenarios leave fights to them, too.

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
const char* const HELP = R"(Plays battles as people would, and tells how they went: playtest LEVEL... [OPTION VALUE]...

--table         in place of that a line for each level and a column for each player: what thinking is worth there. Of
                all levels if none is named, and of all players but the statue

--mode Story | Challenge              --difficulty Easy | Medium | Hard
--player friend | child | champion | statue
                the child summons whatever lights up, the friend guards her, levels up and uses skills, the champion
                counters and leaves every ring before it strikes, the statue does nothing once the fight has begun
--player buyer | sceptic | miser | fan | collector
                the friend without something: the buyer only buys friends and levels, and never moves, casts or taps;
                the sceptic never casts, the miser calls nobody after the first minute, the fan has one friend, the
                collector never gives them levels. Whoever wins as often as the friend shows what is not needed.
                Several with commas between them
--seeds N       so many battles, each with a luck of its own; --first N is the first seed
--until won | lost
                one after the other, and no more once one has ended so
--fight POINT   only what happens at a point of the way, with the mana that one has there
--save NAME     of tests/scenarios/saves; without it the levels before are won, and their stars spent
--favourite CLASS
                always comes along, two of them before anybody else: compare classes to see what each is worth
--pictures DIR  pictures of each battle, one for every five seconds; with --whole, of all that lies between them
--width W --height H
                the screen, 1366 by 768 unless given
--jobs N        so many at once

--whole PLAYER  the whole game by one of them in one go, from an empty slot through the ending to an hour at the endless
                gate; the game is left and started again after each level
--restless N    so many stretches of somebody who touches everything at random, all over the game; --first and --jobs as
                above. A stretch fails if anything is logged as an error or the way to the map is lost, and is kept as a
                scenario that can be played again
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

/// What is won, with how many stars and in which time, on the average.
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

/// Each battle as it ends, and what they come to.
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

/// A line for each level as soon as it has been played, a column for each player, and what the levels come to.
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
        wishes.levels.pop_back();  // the endless gate cannot be won
    }
    const std::vector<Battle> battles = Battles(wishes);
    const int atOnce = wishes.Number("--jobs");
    return (wishes.isTable ? TellTable(battles, wishes.Players(), atOnce)
                           : TellEach(battles, atOnce, wishes.options.at("--until")))
               ? 0
               : 1;
}
