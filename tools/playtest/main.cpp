// Plays battles as people would, without a window and as fast as it can, and tells how they went.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <thread>

#include "playtest/Arena.h"
#include "playtest/Journey.h"
#include "playtest/Restless.h"
#include "playtest/Shipped.h"

namespace {
const char* const HELP = R"(Plays battles as people would, and tells how they went: playtest [LEVEL] [OPTION VALUE]...

"all" plays every level and writes a table. There the first three options mean all, else the first word.

--mode Story | Challenge              --difficulty Easy | Medium | Hard
--player friend | child | champion | statue
                the child summons whatever lights up, the friend holds a line, levels up and uses skills, the champion
                counters and leaves every ring before it strikes, the statue does nothing once the fight has begun
--seeds N       so many battles, each with a luck of its own; --first N is the first seed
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

struct Wishes {
    std::string level;
    std::map<std::string, std::string> options{
        {"--mode", ""},      {"--difficulty", ""},
        {"--player", ""},    {"--seeds", "1"},
        {"--first", "1"},    {"--save", ""},
        {"--favourite", ""}, {"--fight", ""},
        {"--pictures", ""},  {"--width", "1366"},
        {"--height", "768"}, {"--whole", ""},
        {"--restless", ""},  {"--jobs", std::to_string(std::thread::hardware_concurrency())}};
    int Number(const std::string& option) const { return std::max(1, std::atoi(options.at(option).c_str())); }
    Words Of(const std::string& option, const Words& all) const {
        const std::string& wish = options.at(option);
        if (!wish.empty()) return {wish};
        return level.empty() ? all : Words{all.front()};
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
    void Print(const char* form) const {
        const auto each = static_cast<float>(std::max(told, 1));
        std::printf(form, won, battles, static_cast<float>(stars) / each, seconds / each);
    }
};

std::vector<Battle> Battles(const Wishes& wishes) {
    Words levels{wishes.level};
    if (wishes.level.empty()) {
        levels.clear();
        for (const SceneData& level : Shipped::Levels()) levels.push_back(level.name);
    }
    std::vector<Battle> battles;
    for (const std::string& mode : wishes.Of("--mode", {"Story", "Challenge"}))
        for (const std::string& difficulty : wishes.Of("--difficulty", {"Easy", "Medium", "Hard"}))
            for (const std::string& level : levels)
                for (const std::string& player : wishes.Of("--player", {"friend", "child", "champion"}))
                    for (int i = 0; i < wishes.Number("--seeds"); ++i)
                        if (mode == "Story" || level != levels.back() || levels.size() == 1)  // the endless one
                            battles.push_back({.level = level,
                                               .mode = mode,
                                               .difficulty = difficulty,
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
bool TellEach(const std::vector<Battle>& battles, int atOnce) {
    Sum sum;
    PlayAll(battles, atOnce, [&](const Battle& battle, const Report& report, const std::string& said) {
        std::printf("%3d  %s", battle.seed, said.c_str());
        std::fflush(stdout);
        sum.Add(report);
    });
    sum.Print("won %d of %d, stars %.1f, %.0f s\n");
    return sum.told == sum.battles;
}

/// A line for each level as soon as it has been played, a column for each player.
bool TellTable(const std::vector<Battle>& battles, int atOnce) {
    std::map<std::string, std::map<std::string, Sum>> lines;
    std::map<std::string, int> isLeft;
    const auto lineOf = [](const Battle& battle) { return battle.mode + " " + battle.difficulty + " " + battle.level; };
    for (const Battle& battle : battles) ++isLeft[lineOf(battle)];
    bool areAllTold = true;
    PlayAll(battles, atOnce, [&](const Battle& battle, const Report& report, const std::string&) {
        const std::string line = lineOf(battle);
        lines[line][battle.player].Add(report);
        areAllTold = areAllTold && report.isTold;
        if (--isLeft[line]) return;
        std::printf("%-25s", line.c_str());
        for (const auto& [player, sum] : lines[line]) {
            std::printf(" | %s ", player.c_str());
            sum.Print("%d/%d, %.1f stars, %3.0f s");
        }
        std::printf("\n");
        std::fflush(stdout);
    });
    return areAllTold;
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
        } else if (wishes.level.empty() && !word.starts_with("--")) {
            wishes.level = word == "all" ? "" : word;
        } else {
            std::printf("%s", HELP);
            return 2;
        }
    }
    if (const std::string& player = wishes.options.at("--whole"); !player.empty())
        return PlayWhole(player, wishes.Number("--first"), wishes.options.at("--pictures")) ? 0 : 1;
    if (!wishes.options.at("--restless").empty())
        return PlayRestless(wishes.Number("--restless"), wishes.Number("--first"), wishes.Number("--jobs")) ? 0 : 1;
    const std::vector<Battle> battles = Battles(wishes);
    const int atOnce = wishes.Number("--jobs");
    return (wishes.level.empty() ? TellTable(battles, atOnce) : TellEach(battles, atOnce)) ? 0 : 1;
}
