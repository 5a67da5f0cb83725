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
#include "playtest/Shipped.h"
#include "playtest/Shortcut.h"
#include "scenario/Commander.h"
#include "scenario/Habits.h"
#include "scenario/Player.h"

namespace fs = std::filesystem;

namespace {
constexpr int PICTURE_EVERY = 5;  // seconds

/// Taps the buttons on a level's panel until the wanted mode and difficulty are selected.
void Choose(Player& hands, const Player::Words& words) {
    const auto tap = [&hands](const std::string& button) {
        hands.Tap("LevelDetail/Container/" + button);
        hands.Frames(30);
    };
    if (ToText(MainController::Mode()) != words.at(1)) tap(words[1]);
    for (int taps = 0; taps < 3 && ToText(MainController::Difficulty()) != words.at(2); ++taps) tap("Difficulty");
    if (ToText(MainController::Mode()) != words[1] || ToText(MainController::Difficulty()) != words[2])
        throw std::runtime_error(words[1] + " " + words[2] + " cannot be chosen with this save");
}

void Tell(const Commander::Outcome& battle) {
    std::printf(
        "%s at \"%s\", %d stars, %.0f s, %d experience, %d mana left, summoned %s; %d skills, %d moves, %d levels\n",
        battle.isWon    ? "won"
        : battle.isOver ? "lost"
                        : "never ended",
        battle.Where().c_str(), battle.stars, battle.seconds, battle.experience, battle.mana,
        battle.summoned.empty() ? "nobody" : battle.summoned.c_str(), battle.skills, battle.moves, battle.levels);
    std::printf("    walked and held:");
    for (const auto& [point, walked, held] : battle.way) std::printf(" %.0f+%.0f %s", walked, held, point.c_str());
    std::printf("\n");
    for (const std::string& note : battle.notes) std::printf("    %s\n", note.c_str());
}

template <class T>
T Named(const std::string& name, const char* kind) {
    if (const auto known = FromText<T>(name)) return *known;
    throw std::runtime_error(fmt::format("no {} is called \"{}\"", kind, name));
}

std::optional<PlayerClassType> FavouriteOf(const Battle& battle) {
    if (battle.favourite.empty()) return {};
    return Named<PlayerClassType>(battle.favourite, "class");
}

fs::path SaveFor(const Battle& battle, const fs::path& folder) {
    if (!battle.save.empty()) return fs::path(SOURCE "/tests/scenarios/saves") / (battle.save + ".xml");
    const fs::path file = folder / "earned.xml";
    std::ofstream(file) << Earned(battle.level, Named<GameMode>(battle.mode, "mode"),
                                  Named<SceneInfoData::Difficulty>(battle.difficulty, "difficulty"),
                                  Habits::Of(Commander::Named(battle.player)).stars, FavouriteOf(battle));
    return file;
}

void Play(const Battle& battle, const fs::path& folder, Report& report) {
    const Script script = Script::Read(SOURCE "/tools/playtest/battle.txt",
                                       {std::to_string(battle.seed), battle.level, battle.mode, battle.difficulty,
                                        SaveFor(battle, folder).string(), battle.width, battle.height});
    const fs::path content = Shipped::Folder();
    Player player(script, folder, battle.fight.empty() ? content : Shortcut(content, battle, folder));
    player.more["choose"] = [&player](const Player::Words& words) { Choose(player, words); };
    player.more["fight"] = [&](const Player::Words&) {
        if (!battle.pictures.empty())
            player.TakePictures(fs::path(battle.pictures) / fmt::format("{} {}", battle.level, battle.seed),
                                PICTURE_EVERY);
        const auto character = Commander::Named(battle.player);
        const Commander::Outcome outcome = Commander(player, character, battle.seed, FavouriteOf(battle)).Play();
        Tell(outcome);
        report = {true, outcome.isWon, outcome.stars, outcome.seconds};
    };
    Player::Result result;
    player.Play(result);
}
}  // namespace

void PlayAll(const std::vector<Battle>& battles, int atOnce,
             const std::function<void(const Battle&, const Report&, const std::string& said)>& tell) {
    auto* reports = static_cast<Report*>(
        mmap(nullptr, sizeof(Report) * battles.size(), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    if (reports == MAP_FAILED) throw std::runtime_error("no room to play in");
    PlayApart(
        battles.size(), atOnce, [&](std::size_t i, const fs::path& folder) { Play(battles[i], folder, reports[i]); },
        [&](std::size_t i, const std::string& said) { tell(battles[i], reports[i], said); });
    munmap(reports, sizeof(Report) * battles.size());
}
