#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <set>

#include "bake/ContentReader.h"
#include "check/GameCheck.h"
#include "engine/World.h"
#include "engine/data/Log.h"

/// `content_check CONTENT BAKED` prints mistakes in the content that would cause no error message in the game, with the
/// file and line in the folder CONTENT.
int main(int argumentCount, char** arguments) {
    if (argumentCount != 3) {
        std::fprintf(stderr,
                     "usage: content_check CONTENT BAKED\n"
                     "Prints the mistakes in the folder CONTENT. BAKED is the folder that `bake` has made from it.\n");
        return 2;
    }
    const bake::Folders folders{arguments[1], arguments[2]};
    // Creating the jobs also registers the functions that build the baked files. FindOrigin needs these functions.
    for (auto createJobs : {bake::BookJobs, bake::LevelJobs, bake::StageJobs}) createJobs(folders);

    World world({.contentFolder = folders.out});
    Log::Quiet(true);
    // The messages that have been printed. Mistakes that stages inherit from each other appear only once.
    std::set<std::string> printedMessages;
    std::vector<Fault> faults = GameCheck();
    // Prints mistakes in stages last. A mistake in a template appears in every stage that uses the template, but should
    // be read first where it was made.
    std::ranges::stable_partition(faults, [](const Fault& fault) { return !fault.file.starts_with("Levels/"); });
    for (const Fault& fault : faults) {
        std::string origin;  // the source file and line; empty if the baked file is a copy of its source
        try {
            origin = bake::FindOrigin(folders, fault.file, fault.line);
        } catch (const bake::SourceError&) {  // the bakers report this error themselves
        }
        const std::string lineSuffix = fault.line > 0 ? ":" + std::to_string(fault.line) : "";
        const std::string location =
            (folders.content / (origin.empty() ? fault.file + lineSuffix : origin)).generic_string();
        if (printedMessages.insert(location + ": " + fault.reason).second)
            std::fprintf(stderr, "%s: %s\n", location.c_str(), fault.reason.c_str());
    }
    return printedMessages.empty() ? 0 : 1;
}
