#pragma once
#include <filesystem>
#include <functional>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

namespace bake {

/// The folder with the sources, and the folder for the baked files that the game loads.
struct Folders {
    std::filesystem::path content, out;
};

/// An error in a source file, reported as "file:line: message". If a job throws such an error, the run continues with
/// the other jobs and ends with exit code 1.
struct SourceError : std::runtime_error {
    SourceError(const std::filesystem::path& file, int line, const std::string& message);
};

/// A picture whose sources have been read, but which has not been painted yet. `pageContents` describes the content of
/// each page as text, to detect changes; a figure has one text for all its pages. `paint` paints the pages that are
/// true in `pagesToPaint`.
struct Draft {
    std::vector<std::string> pageContents;
    std::function<void(const std::vector<bool>& pagesToPaint)> paint;
};

/// One item to bake, such as a figure or a song. A job runs again when an input file, the input text or the baker
/// itself has changed, or when an output is missing.
struct Job {
    std::string name;  // unique; usually the path of the source or of the output, such as "figures/Knight.xml"
    std::vector<std::filesystem::path> inputs;
    std::vector<std::filesystem::path> outputs;
    std::string inputText;  // anything else that the outputs depend on, such as the recipe of a sound
    std::function<void()> bake;
    /// Used instead of `bake` for most pictures. Paints only the pages whose content has changed. That saves time after
    /// a change to a shared file, because most drawings use only small parts of such a file.
    std::function<Draft()> createDraft = {};
};

/// Bakes all jobs that are out of date, on all cores, and prints their errors. Deletes outputs that no job makes any
/// more. Returns the program's exit code. If there are `nameFilters`, bakes only jobs whose name contains a filter.
int RunJobs(const std::vector<Job>& jobs, const Folders& folders, const std::vector<std::string>& nameFilters = {});

/// Calls `runPart` for each index from 0 to `partCount` - 1, in parallel on all free cores. Jobs divide their work in
/// this way, so that a single change is baked quickly. If parts fail, rethrows the exception of the part with the
/// lowest index.
void RunInParallel(std::size_t partCount, const std::function<void(std::size_t partIndex)>& runPart);

// The jobs for each kind of content. Errors in the sources are reported when the job is baked. Only an error in the
// list of levels ends the run earlier: LevelJobs, StageJobs and TrailJobs throw a SourceError.
std::vector<Job> FigureJobs(const Folders& folders);
std::vector<Job> InterfaceJobs(const Folders& folders);
std::vector<Job> GroundJobs(const Folders& folders);
std::vector<Job> TrailJobs(const Folders& folders);
std::vector<Job> SoundJobs(const Folders& folders);
std::vector<Job> MusicJobs(const Folders& folders);
std::vector<Job> BookJobs(const Folders& folders);
std::vector<Job> LevelJobs(const Folders& folders);
std::vector<Job> StageJobs(const Folders& folders);
std::vector<Job> TextJobs(const Folders& folders);

/// Returns all files below a folder with this extension, such as ".svg". An empty extension means all files. The result
/// is sorted, so that every machine lists the same jobs.
std::vector<std::filesystem::path> FilesBelow(const std::filesystem::path& folder, const std::string& extension);

/// Read and write a whole file. Both functions throw if that fails.
std::string ReadText(const std::filesystem::path& file);
void WriteText(const std::filesystem::path& file, const std::string& text);

/// Lists the names of all items for the end of an error message about an unknown name: "; there are axe, bow, sword".
/// `nameOf` returns the name of an item.
template <class Items, class NameOf = std::identity>
std::string AvailableNames(const Items& items, NameOf nameOf = {}) {
    std::set<std::string> names;
    for (auto&& item : items) names.insert(std::invoke(nameOf, item));
    std::string text;
    for (auto& name : names) text += (text.empty() ? "; there are " : ", ") + name;
    return text;
}

}  // namespace bake
