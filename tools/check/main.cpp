#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <set>

#include "bake/Records.h"
#include "check/GameCheck.h"
#include "engine/World.h"
#include "engine/data/Log.h"

/// `content_check CONTENT BAKED` prints mistakes in the content that would cause no error message in the game, with the
/// file and line in the folder CONTENT.
int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "content_check CONTENT BAKED\n");
        return 2;
    }
    const bake::Folders folders{arguments[1], arguments[2]};
    // Registers the recipes that bake::Origin needs.
    for (auto list : {bake::BookJobs, bake::LevelJobs, bake::StageJobs}) list(folders);

    World world({.contentFolder = folders.out});
    Log::Quiet(true);
    // The messages that have been printed. Mistakes that stages inherit from each other appear only once.
    std::set<std::string> told;
    std::vector<Fault> faults = GameCheck();
    // Prints mistakes in stages last, because a mistake in a template appears in every stage that uses it.
    std::ranges::stable_partition(faults, [](const Fault& fault) { return !fault.file.starts_with("Levels/"); });
    for (const Fault& fault : faults) {
        std::string origin;
        try {
            origin = bake::FindOrigin(folders, fault.file, fault.line);
        } catch (const bake::SourceError&) {  // the bakers report this error themselves
        }
        const std::string line = fault.line > 0 ? ":" + std::to_string(fault.line) : "";
        const std::string place = (folders.content / (origin.empty() ? fault.file + line : origin)).generic_string();
        if (told.insert(place + ": " + fault.reason).second)
            std::fprintf(stderr, "%s: %s\n", place.c_str(), fault.reason.c_str());
    }
    return told.empty() ? 0 : 1;
}
