#include <algorithm>
#include <nlohmann/json.hpp>
#include <tuple>

#include "Levels.h"
#include "Source.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

/// Throws a SourceError if a file is not valid XML or JSON. The game could only ignore such a file.
void CheckSyntax(const fs::path& file) {
    if (file.extension() == ".xml") SourceFile{file};  // throws if the XML cannot be parsed
    if (file.extension() != ".json") return;
    const std::string text = ReadText(file);
    try {
        std::ignore = nlohmann::json::parse(text);
    } catch (const nlohmann::json::parse_error& error) {
        const auto end = text.begin() + std::ptrdiff_t(std::min(error.byte, text.size()));
        const std::string reason = error.what();  // "[..] parse error at line 4, column 5: expected ','"
        throw SourceError(file, 1 + int(std::count(text.begin(), end, '\n')), reason.substr(reason.find(": ") + 2));
    }
}

/// Whether other bakers build this file. `file` is relative to the content folder.
bool IsBuiltFromSeveralSources(const fs::path& file) {
    return *file.begin() == "Levels" || file == "Data/GameData.xml" || file == "Data/AnimEventData.xml" ||
           file == "Interface/WorldMap.xml";
}

/// Copies a file. In XML and JSON files, replaces placeholders such as "{Level 4}" by the facts that they stand for.
void CopyWithFacts(const Folders& folders, const fs::path& from, const fs::path& to) {
    CheckSyntax(from);
    if (from.extension() != ".xml" && from.extension() != ".json") {
        fs::copy_file(from, to, fs::copy_options::overwrite_existing);
        return;
    }
    ContentReader content(folders);
    WriteText(to, FillInFacts(content, ReadText(from)));
}

}  // namespace

/// Returns the jobs for all files that no other baker handles. These files are copied to the game.
std::vector<Job> TextJobs(const Folders& folders) {
    std::vector<fs::path> files;
    std::error_code ignoredError;
    for (auto& entry : fs::recursive_directory_iterator(folders.content, ignoredError)) {
        auto path = entry.path().lexically_relative(folders.content);
        auto topFolder = *path.begin();
        bool hasOtherBaker =
            topFolder == "art" || topFolder == "sounds" || topFolder == "music" || IsBuiltFromSeveralSources(path);
        bool isHidden = path.filename().string()[0] == '.';
        if (entry.is_regular_file() && !hasOtherBaker && !isHidden) files.push_back(path);
    }
    std::sort(files.begin(), files.end());

    std::vector<Job> jobs;
    // An input of each job, because each text may contain facts.
    const std::string factsHash = HashOfFiles(FactFiles(folders));
    for (auto& file : files) {
        auto from = folders.content / file, to = folders.out / file;
        jobs.push_back({file.generic_string(), {from}, {to}, factsHash, [folders, from, to] {
                            CopyWithFacts(folders, from, to);
                        }});
    }
    return jobs;
}

}  // namespace bake
