#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <set>

#include "bake/Records.h"
#include "check/GameCheck.h"
#include "engine/World.h"
#include "engine/data/Log.h"

/// content_check CONTENT BAKED: tells what would silently not work in the game, each with the file and line that
/// somebody wrote.
int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "content_check CONTENT BAKED\n");
        return 2;
    }
    const bake::Folders folders{arguments[1], arguments[2]};
    for (auto list : {bake::BookJobs, bake::LevelJobs, bake::StageJobs}) list(folders);  // so that it knows the recipes

    World world({.content = folders.out});
    Log::Quiet(true);
    std::set<std::string> told;  // what stages take over from each other is told once
    std::vector<Fault> faults = GameCheck();
    // A slip in one template shows in every stage that asks for it.
    std::ranges::stable_partition(faults, [](const Fault& fault) { return !fault.file.starts_with("Levels/"); });
    for (const Fault& fault : faults) {
        std::string origin;
        try {
            origin = bake::Origin(folders, fault.file, fault.line);
        } catch (const bake::SourceError&) {  // the bakers tell of it
        }
        const std::string line = fault.line > 0 ? ":" + std::to_string(fault.line) : "";
        const std::string place = (folders.content / (origin.empty() ? fault.file + line : origin)).generic_string();
        if (told.insert(place + ": " + fault.reason).second)
            std::fprintf(stderr, "%s: %s\n", place.c_str(), fault.reason.c_str());
    }
    return told.empty() ? 0 : 1;
}
