// Plays battles without a window, as fast as possible, and prints the results. The automatic players are in
// scenario/BattleBot.h. They also play the battles in scenarios.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <thread>

#include "engine/data/Text.h"
#include "playtest/Arena.h"
#include "playtest/Journey.h"
#include "playtest/Restless.h"
#include "playtest/ShippedContent.h"

namespace {
// Options are documented here but recognised only through the keys of Options::values, apart from
// --table, so a new option needs an entry in both places. The text is always passed to printf as
// an argument of "%s", never as the format itself, so a percent sign in it would do no harm.
const char* const HELP = R"(Plays battles as different players would, and prints the results.

playtest LEVEL... [OPTION VALUE]...         LEVEL is a name such as "Level 0"

--table         prints a table instead: a line for each level, a column for each player. It shows how much good play
                matters in each level. Without LEVEL it covers all levels but the endless one, without --player all
                players but the statue

--mode Story | Challenge              --difficulty Easy | Medium | Hard
                Story and Easy by default
--player friend | child | champion | statue
                how the battle is played; friend by default.
                child: summons any card that lights up. friend: protects the Summoner, buys levels and uses skills.
                champion: also chooses units that counter the enemies, and leaves each ring before the attack lands.
                statue: does nothing once the fight has begun
--player buyer | sceptic | miser | fan | collector
                the friend without one of his habits. buyer: only buys units and levels, never moves units, casts or
                taps. sceptic: never casts. miser: summons no units after the first minute. fan: summons only one unit.
                collector: never gives units levels. If one of them wins as often as the friend, the level does not need
                that habit. Separate several players with commas
--seeds N       plays each battle N times with different random numbers; --first N sets the first seed
--until won | lost
                plays one battle at a time, and stops after the first one with this result
--fight POINT   plays only the fight at this point of the Summoner's path, such as "Great Rift", with the mana that a
                player usually has there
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
                if the game crashes or logs an error, or if there is no way back to the map. It is then kept as a
                scenario that can be played again
)";

using Words = std::vector<std::string>;
// The order here is the order of the columns. The same list also decides which battles are made,
// so that each column has results to show.
const Words PLAYERS_IN_TABLE{"friend", "champion", "child", "buyer", "sceptic", "miser", "fan", "collector"};

/// The options of the command line, with their default values.
struct Options {
    // Level names in the order given. They are not checked here, and stay empty until main fills
    // in the default for a table.
    Words levels;
    bool printsTable = false;
    // The keys are the complete set of options that take a value; main rejects other words that
    // begin with "--", except --table. Values stay text until they are used. The standard library
    // may report 0 processor cores if it cannot tell, which Number turns into 1 job.
    std::map<std::string, std::string> values{
        {"--mode", "Story"}, {"--difficulty", "Easy"}, {"--player", ""},
        {"--seeds", "1"},    {"--first", "1"},         {"--save", ""},
        {"--favourite", ""}, {"--fight", ""},          {"--pictures", ""},
        {"--width", "1366"}, {"--height", "768"},      {"--whole", ""},
        {"--restless", ""},  {"--until", ""},          {"--jobs", std::to_string(std::thread::hardware_concurrency())}};
    /// Returns the value of an option as a number, which is at least 1.
    int Number(const std::string& option) const { return std::max(1, std::atoi(values.at(option).c_str())); }
    // An explicit --player list wins over both defaults. Without one, a table gets all of
    // PLAYERS_IN_TABLE and a plain run only the friend, so the result is never empty.
    Words PlayerTypes() const {
        const Words chosenTypes = Text::Split(values.at("--player"), ", ");
        return !chosenTypes.empty() ? chosenTypes : printsTable ? PLAYERS_IN_TABLE : Words{"friend"};
    }
};

/// The results of several battles. Battles that crashed or did not start are only in `battleCount`.
struct Summary {
    // The difference between battleCount and playedCount is the number of battles that crashed or
    // did not start. Both printing functions derive their return value from it.
    int battleCount = 0, playedCount = 0, wonCount = 0, totalStars = 0;
    float totalSeconds = 0;
    // Stars and seconds are added without looking at isPlayed, so the averages rely on a battle
    // that was not played having zero in both.
    void Add(const BattleResult& result) {
        ++battleCount;
        playedCount += result.isPlayed;
        wonCount += result.isWon;
        totalStars += result.stars;
        totalSeconds += result.seconds;
    }
    // Divides by the battles played, not by those attempted: 6 stars from 3 played battles out of
    // 4 give 2.0. The lower limit of 1 avoids a division by zero if none was played.
    float AverageStars() const { return static_cast<float>(totalStars) / static_cast<float>(std::max(playedCount, 1)); }
    float AverageSeconds() const { return totalSeconds / static_cast<float>(std::max(playedCount, 1)); }
};

/// Returns one battle for each level, player and seed that the options name.
std::vector<Battle> MakeBattles(const Options& options) {
    std::vector<Battle> battles;
    // The seed changes fastest, then the player, then the level. With --first 5 and --seeds 3,
    // each player meets each level with seeds 5, 6 and 7, so players are compared on the same
    // seeds. With --until, this is also the order in which battles are tried.
    for (const std::string& level : options.levels)
        for (const std::string& playerType : options.PlayerTypes())
            for (int i = 0; i < options.Number("--seeds"); ++i)
                battles.push_back({.level = level,
                                   .mode = options.values.at("--mode"),
                                   .difficulty = options.values.at("--difficulty"),
                                   .playerType = playerType,
                                   .savedGame = options.values.at("--save"),
                                   .favouriteClass = options.values.at("--favourite"),
                                   .onlyFight = options.values.at("--fight"),
                                   .pictureFolder = options.values.at("--pictures"),
                                   .screenWidth = options.values.at("--width"),
                                   .screenHeight = options.values.at("--height"),
                                   .seed = options.Number("--first") + i});
    return battles;
}

/// Plays the battles, and prints the result of each and a summary. If a result is awaited ("won" or "lost"), plays one
/// battle after the other until one ends so. Returns false if a battle crashed or did not start.
bool PlayAndPrintEach(const std::vector<Battle>& battles, int maxParallel, const std::string& awaitedResult) {
    Summary summary;
    // Adds no line break of its own after the output. The flush makes each result visible at once,
    // even if the output goes to a file or a pipe.
    const auto printBattle = [&](const Battle& battle, const BattleResult& result, const std::string& output) {
        std::printf("%3d  %s", battle.seed, output.c_str());
        std::fflush(stdout);
        summary.Add(result);
    };
    if (awaitedResult.empty()) PlayBattles(battles, maxParallel, printBattle);
    // Any word other than "won" counts as waiting for a loss. Losses are the played battles minus
    // the won ones, so a crash does not end the search: 3 battles with 2 played and 2 won still
    // count as 0 losses.
    const auto hasAwaitedResult = [&] {
        return (awaitedResult == "won" ? summary.wonCount : summary.playedCount - summary.wonCount) > 0;
    };
    // Passes one battle per call, because the condition reads the summary that printBattle has
    // just updated. The job limit has no effect here. If the fourth of 20 battles is the first one
    // won, the last line says "won 1 of 4".
    for (auto battle = battles.begin(); !awaitedResult.empty() && battle != battles.end() && !hasAwaitedResult();
         ++battle)
        PlayBattles({*battle}, 1, printBattle);
    std::printf("won %d of %d, stars %.1f, %.0f s\n", summary.wonCount, summary.battleCount, summary.AverageStars(),
                summary.AverageSeconds());
    // Losing is no failure, and neither is running out of battles before the awaited result.
    return summary.playedCount == summary.battleCount;
}

/// Plays the battles, and prints a table with a row for each level and a column for each kind of player. Returns false
/// if a battle crashed or did not start.
bool PlayAndPrintTable(const std::vector<Battle>& battles, const Words& playerTypes, int maxParallel) {
    using Row = std::map<std::string, Summary>;
    std::map<std::string, Row> rowsByLevel;
    Row totals;
    // The lookup with at() throws if a player has no entry, so a row may only be printed once each
    // player has a result in it. A cell is 3 + 2 + 3 + 1 + 4 = 13 characters wide, which matches
    // the column headings below.
    const auto printRow = [&playerTypes](const std::string& name, const Row& row) {
        std::printf("%-9s", name.c_str());
        for (const std::string& playerType : playerTypes) {
            const Summary& summary = row.at(playerType);
            std::printf(" | %3d  %.1f %4.1f", summary.wonCount, summary.AverageStars(), summary.AverageSeconds() / 60);
        }
        std::printf("\n");
        std::fflush(stdout);
    };
    // Counts down to the moment when a level's row is complete, since parallel battles need not
    // end in the order of the list.
    std::map<std::string, int> remainingBattles;
    for (const Battle& battle : battles) ++remainingBattles[battle.level];

    // For example, 80 battles in 2 levels with 8 players give 80 / 2 / 8 = 5 per cell. The
    // divisions need at least one battle and one player, which main and PlayerTypes provide.
    const std::size_t battlesPerCell = battles.size() / remainingBattles.size() / playerTypes.size();
    std::printf("For each player: battles won of %zu in the level, average stars, average minutes\n%9s", battlesPerCell,
                "");
    for (const std::string& playerType : playerTypes) std::printf(" | %-13s", playerType.c_str());
    std::printf("\n");
    PlayBattles(battles, maxParallel, [&](const Battle& battle, const BattleResult& result, const std::string&) {
        // The result has to be added before the countdown in the next line, or the row would be
        // printed without its last battle.
        for (Row* row : {&rowsByLevel[battle.level], &totals}) (*row)[battle.playerType].Add(result);
        if (--remainingBattles[battle.level] == 0) printRow(battle.level, rowsByLevel[battle.level]);
    });
    printRow("all", totals);
    // Each result also goes into the totals, so checking these covers all levels.
    return std::ranges::all_of(totals,
                               [](const auto& entry) { return entry.second.playedCount == entry.second.battleCount; });
}
}  // namespace

// The exit code is 0 for success, 1 if a run reports a failure, and 2 if the command line cannot
// be used.
int main(int argumentCount, char** arguments) {
    if (argumentCount < 2) {
        std::printf("%s", HELP);
        return 2;
    }
    Options options;
    for (int i = 1; i < argumentCount; ++i) {
        const std::string argument = arguments[i];
        // The word after an option is taken as its value whatever it looks like, and a repeated
        // option overwrites the earlier value. An option at the very end has no value, so it falls
        // through to the error message.
        if (const auto option = options.values.find(argument);
            option != options.values.end() && i + 1 < argumentCount) {
            option->second = arguments[++i];
        } else if (argument == "--table") {
            options.printsTable = true;
        } else if (!argument.starts_with("--")) {
            options.levels.push_back(argument);
        } else {
            std::printf("%s\nThere is no option %s, or its value is missing.\n", HELP, argument.c_str());
            return 2;
        }
    }
    // The order of these checks sets the priority: --whole comes before --restless, and both
    // ignore any levels that were named.
    if (const std::string& playerType = options.values.at("--whole"); !playerType.empty())
        return PlayWholeGame(playerType, options.Number("--first"), options.values.at("--pictures")) ? 0 : 1;
    // The text is tested first because Number never returns less than 1, and so could not tell
    // that the option is absent.
    if (!options.values.at("--restless").empty())
        return PlayRandomTouches(options.Number("--restless"), options.Number("--first"), options.Number("--jobs")) ? 0
                                                                                                                    : 1;
    if (options.levels.empty() && !options.printsTable) {
        std::printf("%s\nNo level was given. Name one, such as \"Level 0\", or use --table.\n", HELP);
        return 2;
    }
    // Only a table gets this far without levels. The endless level is dropped from this default
    // list only; one named on the command line is kept.
    if (options.levels.empty()) {
        for (const SceneData& level : ShippedContent::Levels()) options.levels.push_back(level.name);
        options.levels.pop_back();  // the last level is endless and cannot be won
    }
    const std::vector<Battle> battles = MakeBattles(options);
    const int maxParallel = options.Number("--jobs");
    // The column list comes from the same unchanged options as the battles, so the two agree. A
    // table ignores --until.
    return (options.printsTable ? PlayAndPrintTable(battles, options.PlayerTypes(), maxParallel)
                                : PlayAndPrintEach(battles, maxParallel, options.values.at("--until")))
               ? 0
               : 1;
}
