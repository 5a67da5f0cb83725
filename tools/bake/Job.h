#pragma once
#include <filesystem>
#include <functional>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

namespace bake {

/// Where sources are read and where the game finds what was made of them.
struct Folders {
    std::filesystem::path content, out;
};

/// A fault in a source, reported as "file:line: message"; the run goes on with the other jobs and ends with exit
/// code 1.
struct SourceError : std::runtime_error {
    SourceError(const std::filesystem::path& file, int line, const std::string& message);
};

/// What each page of a picture will show, as text, and what paints those that are told to it.
struct Draft {
    std::vector<std::string> shows;
    std::function<void(const std::vector<bool>& pages)> paint;
};

/// One thing to bake. It is done again when an input's content, the recipe text or the baker itself has changed.
struct Job {
    std::string name;  // its source's path where it has one of its own: "figures/Knight.xml"
    std::vector<std::filesystem::path> inputs;
    std::vector<std::filesystem::path> outputs;
    std::string recipe;
    std::function<void()> bake;
    /// In place of `bake`. Many drawings share a file of which each shows little: pages that still show the same are
    /// not painted.
    std::function<Draft()> draft = {};
};

/// Runs what is out of date on all cores, removes what nobody makes any more, and returns the program's exit code.
/// With words, jobs whose name holds none of them stay as they are.
int Run(const std::vector<Job>& jobs, const Folders& folders, const std::vector<std::string>& words = {});

/// Does the parts of one job on all cores that are free or become so, so that a single change is baked in a moment.
/// Throws the first part's fault.
void ShareOut(std::size_t parts, const std::function<void(std::size_t part)>& work);

// Each kind of content lists its jobs. Listing never fails over a faulty source: the fault shows when the job is baked.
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

/// All files below a folder with this extension (".svg"), sorted, so that every machine lists the same jobs.
std::vector<std::filesystem::path> FilesBelow(const std::filesystem::path& folder, const std::string& extension);

/// A whole file; a fault if it cannot be read or written.
std::string ReadText(const std::filesystem::path& file);
void WriteText(const std::filesystem::path& file, const std::string& text);

/// "; there are axe, bow, sword": the end of a fault about a name that nobody has. `nameOf` tells that of an item.
template <class Items, class NameOf = std::identity>
std::string ThereAre(const Items& items, NameOf nameOf = {}) {
    std::set<std::string> names;
    for (auto&& item : items) names.insert(std::invoke(nameOf, item));
    std::string text;
    for (auto& name : names) text += (text.empty() ? "; there are " : ", ") + name;
    return text;
}

}  // namespace bake
