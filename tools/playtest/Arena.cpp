#include "playtest/Arena.h"

#include <sys/mman.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include <fmt/format.h>

#include "core/MainController.h"
#include "engine/data/Text.h"
#include "playtest/Apart.h"
#include "playtest/Earned.h"
#include "playtest/ShippedContent.h"
#include "playtest/Shortcut.h"
#include "scenario/BattleBot.h"
#include "scenario/Habits.h"
#include "scenario/ScenarioPlayer.h"

namespace fs = std::filesystem;

namespace {
constexpr int SECONDS_BETWEEN_BATTLE_PICTURES = 5;

/// Selects the mode and the difficulty on a level's panel by tapping their buttons. The words are the command itself,
/// the mode and the difficulty.
void ChooseModeAndDifficulty(ScenarioPlayer& game, const ScenarioPlayer::Words& words) {
    const std::string &mode = words.at(1), &difficulty = words.at(2);
    const auto tapButton = [&game](const std::string& button) {
        game.Tap("LevelDetail/Container/" + button);
        game.RunFrames(30);  // half a second
    };
    if (ToText(MainController::Mode()) != mode) tapButton(mode);
    // Each tap selects the next difficulty.
    for (int taps = 0; taps < 3 && ToText(MainController::Difficulty()) != difficulty; ++taps) tapButton("Difficulty");
    if (ToText(MainController::Mode()) != mode || ToText(MainController::Difficulty()) != difficulty)
        throw std::runtime_error("the saved game does not allow " + mode + " " + difficulty + " in this level");
}

void PrintOutcome(const BattleBot::Outcome& outcome) {
    std::printf(
        "%s at \"%s\", %d stars, %.0f s, %d experience, %d mana left, summoned %s; "
        "%d skills used, %d units moved, %d levels bought\n",
        outcome.isWon    ? "won"
        : outcome.isOver ? "lost"
                         : "never ended",
        outcome.LastPoint().c_str(), outcome.stars, outcome.seconds, outcome.experience, outcome.mana,
        outcome.summonedUnits.empty() ? "nobody" : outcome.summonedUnits.c_str(), outcome.castSkills,
        outcome.movedUnits, outcome.boughtLevels);
    std::printf("    seconds of walking and fighting:");
    for (const auto& [point, walkingSeconds, fightingSeconds] : outcome.pathSections)
        std::printf(" %.0f+%.0f %s", walkingSeconds, fightingSeconds, point.c_str());
    std::printf("\n");
    for (const std::string& note : outcome.notes) std::printf("    %s\n", note.c_str());
}

/// Returns the value of an enumeration with this name. Throws if there is none.
template <class T>
T ParseName(const std::string& name, const char* kind) {
    if (const auto value = FromText<T>(name)) return *value;
    throw std::runtime_error(fmt::format("no {} is called \"{}\"", kind, name));
}

std::optional<PlayerClassType> ParseFavouriteClass(const Battle& battle) {
    if (battle.favouriteClass.empty()) return {};
    return ParseName<PlayerClassType>(battle.favouriteClass, "class");
}

/// Returns the file of the saved game with which the battle starts. If the settings name none, creates one with what a
/// player has at the first visit to the level.
fs::path SavedGameFor(const Battle& battle, const fs::path& folder) {
    if (!battle.savedGame.empty()) return fs::path(SOURCE "/tests/scenarios/saves") / (battle.savedGame + ".xml");
    const fs::path file = folder / "earned.xml";
    std::ofstream(file) << MakeSavedGame(battle.level, ParseName<GameMode>(battle.mode, "mode"),
                                         ParseName<SceneInfoData::Difficulty>(battle.difficulty, "difficulty"),
                                         Habits::Of(BattleBot::ParsePlayerType(battle.playerType)).starsPerLevel,
                                         ParseFavouriteClass(battle));
    return file;
}

/// Starts the game with a scenario that leads to the battle, and lets an automatic player fight. Fills `result`
/// after the fight.
void PlayBattle(const Battle& battle, const fs::path& folder, BattleResult& result) {
    const Script script =
        Script::Read(SOURCE "/tools/playtest/battle.txt",
                     {std::to_string(battle.seed), battle.level, battle.mode, battle.difficulty,
                      SavedGameFor(battle, folder).string(), battle.screenWidth, battle.screenHeight});
    const fs::path contentFolder = ShippedContent::Folder();
    ScenarioPlayer game(
        script, folder,
        battle.onlyFight.empty() ? contentFolder : MakeSingleFightContent(contentFolder, battle, folder));
    // The scenario uses two special commands: "choose" is new, and "fight" replaces the standard one.
    game.extraCommands["choose"] = [&game](const ScenarioPlayer::Words& words) {
        ChooseModeAndDifficulty(game, words);
    };
    game.extraCommands["fight"] = [&](const ScenarioPlayer::Words&) {
        if (!battle.pictureFolder.empty())
            game.StartTakingPictures(fs::path(battle.pictureFolder) / fmt::format("{} {}", battle.level, battle.seed),
                                     SECONDS_BETWEEN_BATTLE_PICTURES);
        const auto playerType = BattleBot::ParsePlayerType(battle.playerType);
        const BattleBot::Outcome outcome = BattleBot(game, playerType, battle.seed, ParseFavouriteClass(battle)).Play();
        PrintOutcome(outcome);
        result = {true, outcome.isWon, outcome.stars, outcome.seconds};
    };
    ScenarioPlayer::Result scriptResult;
    game.Play(scriptResult);
}
}  // namespace

/// Plays all battles, some of them at the same time. The games run in processes of their own, so they write their
/// results to shared memory.
void PlayBattles(
    const std::vector<Battle>& battles, int maxParallel,
    const std::function<void(const Battle&, const BattleResult&, const std::string& output)>& reportResult) {
    auto* results = static_cast<BattleResult*>(mmap(nullptr, sizeof(BattleResult) * battles.size(),
                                                    PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    if (results == MAP_FAILED) throw std::runtime_error("no shared memory for the results of the battles");
    RunGamesInProcesses(
        battles.size(), maxParallel,
        [&](std::size_t i, const fs::path& folder) { PlayBattle(battles[i], folder, results[i]); },
        [&](std::size_t i, const std::string& output) { reportResult(battles[i], results[i], output); });
    munmap(results, sizeof(BattleResult) * battles.size());
}
