#include "Job.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>
#include <thread>
#include <utility>

#include "Hash.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

using Clock = std::chrono::steady_clock;

constexpr auto STAMP_FILE = ".baked.json";
constexpr std::size_t LOGGED_EVERY = 500;  // jobs

/// The baker's own sources for sounds and for texts. A change to one of them bakes only that kind of content again. All
/// other sources paint pictures, which takes longest. Sources in BYSTANDERS have no influence on the output.
const std::set<std::string> SOUND_ROOM = {"Audio", "AudioText", "Music", "Song", "Sounds", "Synth"};
const std::set<std::string> WRITING_ROOM = {"Books", "Levels", "Records", "Stages", "Texts"};
const std::set<std::string> BYSTANDERS = {"Job", "main", "sheets"};

/// Returns the number of cores to use: all, or as many as the environment variable JOBS allows.
std::size_t Cores() {
    const char* jobs = std::getenv("JOBS");
    const int allowed = jobs ? std::atoi(jobs) : 0;
    return allowed > 0 ? allowed : std::max(1u, std::thread::hardware_concurrency());
}

/// Work in several parts, which any free thread can take.
struct Share {
    std::size_t parts;
    const std::function<void(std::size_t part)>& work;
    std::size_t begun = 0, done = 0;
    std::map<std::size_t, std::exception_ptr> faults = {};
};
std::mutex guard;  // protects all shares
std::condition_variable news;
std::vector<Share*> offered;  // shares with parts that no thread has begun

void Offer(Share& share) {
    if (share.parts) offered.push_back(&share);
    news.notify_all();
}

/// Runs the share's next part. Releases the lock meanwhile.
void DoPart(Share& share, std::unique_lock<std::mutex>& lock) {
    const std::size_t part = share.begun++;
    if (share.begun == share.parts) std::erase(offered, &share);
    lock.unlock();
    std::exception_ptr fault;
    try {
        share.work(part);
    } catch (...) {
        fault = std::current_exception();
    }
    lock.lock();
    if (fault) share.faults[part] = fault;
    if (++share.done == share.parts) news.notify_all();
}

double SecondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

/// The record of a job from the last run. `mark` is empty if the job failed or was interrupted.
struct Stamp {
    std::string mark;
    std::vector<std::string> outputs;
    double seconds = 0;                   // the longest time that the job ever took
    std::vector<std::string> shown = {};  // a hash of each page's content
};
using Stamps = std::map<std::string, Stamp>;

/// A cache of the hashes of files, so that each file is read only once.
class FileMarks {
public:
    const std::string& operator[](const fs::path& file) {
        auto [at, isNew] = marks.try_emplace(file);
        if (!isNew) return at->second;
        std::error_code missing;
        if (!fs::is_regular_file(file, missing)) return at->second = "missing";
        return at->second = Hexadecimal(HashOf(ReadText(file)));
    }

private:
    std::map<fs::path, std::string> marks;
};

/// A lock between processes. Several builds share the baked files, so the second one waits and then finds them up to
/// date.
class Lock {
public:
    explicit Lock(const fs::path& file) : file_(open(file.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644)) {
        if (file_ >= 0) flock(file_, LOCK_EX);
    }
    Lock(const Lock&) = delete;
    ~Lock() {
        if (file_ >= 0) close(file_);
    }

private:
    int file_;
};

nlohmann::json Noted(const Stamps& stamps) {
    auto json = nlohmann::json::object();
    for (auto& [name, stamp] : stamps) {
        json[name] = {
            {"mark", stamp.mark}, {"outputs", stamp.outputs}, {"seconds", stamp.seconds}, {"pages", stamp.shown}};
    }
    return json;
}

/// Reads the records of the last run: all jobs as they were at its start, followed by each job that it finished.
Stamps ReadStamps(const Folders& folders) {
    Stamps stamps;
    std::ifstream file(folders.out / STAMP_FILE);
    try {
        for (nlohmann::json noted; file >> std::ws && !file.eof();) {
            file >> noted;
            for (auto& [name, stamp] : noted.items()) {
                stamps[name] = {stamp.value("mark", ""), stamp.value("outputs", std::vector<std::string>{}),
                                stamp.value("seconds", 0.0), stamp.value("pages", std::vector<std::string>{})};
            }
        }
    } catch (const nlohmann::json::exception&) {  // the last run was interrupted while writing
    }
    return stamps;
}

void WriteStamps(const Folders& folders, const Stamps& stamps) {
    const fs::path file = folders.out / STAMP_FILE, next = file.string() + ".next";
    std::ofstream(next) << Noted(stamps).dump(1) << '\n';
    fs::rename(next, file);
}

/// Appends the record of a finished job. It is written immediately, so that an interrupted run can continue from here.
void Note(const Folders& folders, const std::string& name, const Stamp& stamp) {
    static std::mutex one;
    std::lock_guard lock(one);
    std::ofstream(folders.out / STAMP_FILE, std::ios::app) << Noted({{name, stamp}}).dump() + '\n';
}

std::vector<std::string> Relative(const std::vector<fs::path>& outputs, const Folders& folders) {
    std::vector<std::string> names;
    for (auto& output : outputs) names.push_back(output.lexically_relative(folders.out).generic_string());
    return names;
}

/// Whether all files exist and are not empty. A full disk or a power cut can leave empty files. The baker never makes
/// any.
bool AllThere(const std::vector<fs::path>& files) {
    return std::all_of(files.begin(), files.end(), [](auto& file) { return fs::exists(file) && !fs::is_empty(file); });
}

bool IsMeant(const Job& job, const std::vector<std::string>& words) {
    auto isNamed = [&](auto& word) { return job.name.find(word) != std::string::npos; };
    return words.empty() || std::any_of(words.begin(), words.end(), isNamed);
}

void RemoveOrphans(const Stamps& before, const Stamps& now, const Folders& folders) {
    std::set<std::string> claimed;
    for (auto& [name, stamp] : now) claimed.insert(stamp.outputs.begin(), stamp.outputs.end());
    std::error_code ignored;
    for (auto& [name, stamp] : before) {
        for (auto& output : stamp.outputs) {
            if (claimed.count(output)) continue;
            const fs::path file = folders.out / output;
            auto sheet = file.extension() == ".json" ? nlohmann::json::parse(std::ifstream(file), nullptr, false)
                                                     : nlohmann::json();
            // A large sheet has more pages than the job's outputs name.
            if (sheet.is_object() && sheet.contains("pages")) {
                for (auto& page : sheet["pages"]) fs::remove(file.parent_path() / page.get<std::string>(), ignored);
            }
            fs::remove(file, ignored);
        }
    }
}

/// The jobs that a run has to do, and the records to write afterwards.
struct Plan {
    std::string painter;  // the hash of all baker sources that paint
    Stamps stamps;
    std::vector<std::pair<double, const Job*>> due;  // jobs with their duration in seconds
    std::size_t fresh = 0;
};

Plan MakePlan(const std::vector<Job>& jobs, const Folders& folders, const std::vector<std::string>& words,
              const Stamps& before) {
    Plan plan;
    FileMarks marks;
    std::map<std::string, std::string> makers;
    // The baker's version is the hash of its sources, so that all builds of the same commit agree.
    std::string &painter = plan.painter, musician, writer;
    for (auto& file : FilesBelow(BAKER_SOURCE, "")) {
        const std::string name = file.stem().string();
        if (BYSTANDERS.count(name)) continue;
        (SOUND_ROOM.count(name) ? musician : WRITING_ROOM.count(name) ? writer : painter) += marks[file];
    }
    for (auto& job : jobs) {
        auto last = before.find(job.name);
        if (!IsMeant(job, words)) {
            if (last != before.end()) plan.stamps.insert(*last);
            continue;
        }
        const auto kind = job.outputs.empty() ? fs::path() : job.outputs.back().extension();
        std::uint64_t mark = HashOf(job.recipe, HashOf(kind == ".ogg" ? musician : kind == ".png" ? painter : writer));
        for (auto& input : job.inputs) mark = HashOf(marks[input], mark);

        Stamp stamp{Hexadecimal(mark), Relative(job.outputs, folders)};
        if (last != before.end()) stamp.seconds = last->second.seconds, stamp.shown = last->second.shown;
        for (auto& output : stamp.outputs) {
            auto [maker, isNew] = makers.emplace(output, job.name);
            if (!isNew) throw std::runtime_error(job.name + " and " + maker->second + " both make " + output);
        }
        if (last != before.end() && last->second.mark == stamp.mark && AllThere(job.outputs))
            plan.fresh++;
        else
            plan.due.emplace_back(stamp.seconds, &job);
        plan.stamps[job.name] = std::move(stamp);
    }
    std::stable_sort(plan.due.begin(), plan.due.end(), [](auto& a, auto& b) { return a.first > b.first; });
    return plan;
}

/// Paints the pages whose content has changed since they were last painted.
void Paint(const Job& job, const Folders& folders, const std::string& painter, Stamp& stamp) {
    if (!AllThere(job.outputs)) stamp.shown.clear();
    const Draft draft = job.draft();
    std::vector<std::string> shows;
    std::vector<bool> pages;
    for (auto& text : draft.shows) {
        shows.push_back(Hexadecimal(HashOf(text, HashOf(painter))));
        pages.push_back(shows.size() > stamp.shown.size() || shows.back() != stamp.shown[shows.size() - 1]);
    }
    if (shows == stamp.shown) return;
    if (!stamp.shown.empty()) Note(folders, job.name, {"", stamp.outputs, stamp.seconds});
    stamp.shown.clear();
    draft.paint(pages);
    stamp.shown = shows;
}

void Bake(const Job& job, const Folders& folders, const std::string& painter, Stamp& stamp) {
    const auto begun = Clock::now();
    for (auto& output : job.outputs) fs::create_directories(output.parent_path());
    job.draft ? Paint(job, folders, painter, stamp) : job.bake();
    stamp.seconds = std::max(stamp.seconds, SecondsSince(begun));
    Note(folders, job.name, stamp);
}

/// Prints the progress: on a terminal one line that is updated and removed in the end, in a log a line every 500 jobs.
void TellHowFar(std::size_t begun, std::size_t all) {
    static const bool moves = isatty(STDOUT_FILENO);
    if (moves && begun == all)
        std::printf("\x1b[K");
    else if (moves || (all > LOGGED_EVERY && begun % LOGGED_EVERY == 0))
        std::printf("Drawings, sounds and music: %zu of %zu%c", begun, all, moves ? '\r' : '\n');
    std::fflush(stdout);
}

/// Bakes all jobs that are due, on all cores. Returns the error messages by the names of the jobs.
std::map<std::string, std::string> Work(Plan& plan, const Folders& folders) {
    std::atomic<std::size_t> begun = 0;
    const std::function<void(std::size_t)> bake = [&](std::size_t i) {
        TellHowFar(begun++, plan.due.size());
        const Job& job = *plan.due[i].second;
        Bake(job, folders, plan.painter, plan.stamps.at(job.name));
    };
    Share jobs{plan.due.size(), bake};
    Offer(jobs);
    // Free threads help with the share that was offered last.
    const auto help = [&] {
        std::unique_lock lock(guard);
        while (jobs.done < jobs.parts) offered.empty() ? news.wait(lock) : DoPart(*offered.back(), lock);
    };
    std::vector<std::thread> helpers;
    while (helpers.size() + 1 < Cores()) helpers.emplace_back(help);
    help();
    for (auto& helper : helpers) helper.join();
    TellHowFar(begun, plan.due.size());

    std::map<std::string, std::string> faults;
    for (auto& [i, fault] : jobs.faults) {
        const std::string& name = plan.due[i].second->name;
        plan.stamps.at(name).mark.clear();
        try {
            std::rethrow_exception(fault);
        } catch (const SourceError& error) {
            faults[name] = error.what();
        } catch (const std::exception& error) {
            faults[name] = name + ": " + error.what();
        }
    }
    return faults;
}

}  // namespace

SourceError::SourceError(const fs::path& file, int line, const std::string& message)
    : std::runtime_error(file.generic_string() + ":" + std::to_string(line) + ": " + message) {}

int Run(const std::vector<Job>& jobs, const Folders& folders, const std::vector<std::string>& words) {
    const auto started = Clock::now();
    fs::create_directories(folders.out);
    const Lock alone(folders.out / ".lock");
    const Stamps before = ReadStamps(folders);
    Plan plan = MakePlan(jobs, folders, words, before);
    RemoveOrphans(before, plan.stamps, folders);
    if (plan.due.empty() && before.size() == plan.stamps.size()) return 0;

    // Until a job is finished, its record must not claim that its files are up to date.
    Stamps unfinished = plan.stamps;
    for (auto& [seconds, job] : plan.due) unfinished[job->name].mark.clear();
    WriteStamps(folders, unfinished);
    const auto faults = Work(plan, folders);
    WriteStamps(folders, plan.stamps);

    // Print each message once, even if an error in a figure affects many pictures.
    std::map<std::string, std::set<std::string>> told;
    for (auto& [name, fault] : faults) told[fault].insert(name);
    for (auto& [fault, names] : told) {
        // An error may be reported in a rig or in another sound that the job uses. Then the message also names the job.
        // For records that would not help, because they use many files.
        const auto isPlace = [&, &fault = fault](const std::string& name) {
            const std::vector<std::string>& outputs = plan.stamps.at(name).outputs;
            const auto kind = outputs.empty() ? fs::path() : fs::path(outputs.back()).extension();
            return fault.find(name) != std::string::npos || (kind != ".png" && kind != ".ogg");
        };
        const bool isClear = std::any_of(names.begin(), names.end(), isPlace);
        std::cerr << fault << (isClear ? "" : " (in " + *names.begin() + ")") << '\n';
    }
    std::printf("baked %zu of %zu in %.1f s, %zu were up to date\n", plan.due.size() - faults.size(), plan.due.size(),
                SecondsSince(started), plan.fresh);
    return faults.empty() ? 0 : 1;
}

void ShareOut(std::size_t parts, const std::function<void(std::size_t part)>& work) {
    Share share{parts, work};
    std::unique_lock lock(guard);
    Offer(share);
    while (share.begun < parts) DoPart(share, lock);
    news.wait(lock, [&] { return share.done == parts; });
    if (!share.faults.empty()) std::rethrow_exception(share.faults.begin()->second);
}

std::vector<fs::path> FilesBelow(const fs::path& folder, const std::string& extension) {
    std::vector<fs::path> files;
    std::error_code missing;
    for (auto& entry : fs::recursive_directory_iterator(folder, missing)) {
        const bool isMeant = extension.empty() || entry.path().extension() == extension;
        if (isMeant && entry.is_regular_file()) files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());
    return files;
}

std::string ReadText(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary | std::ios::ate);
    if (!stream) throw SourceError(file, 0, "cannot be read");
    std::string text(std::size_t(stream.tellg()), '\0');
    stream.seekg(0);
    stream.read(text.data(), std::streamsize(text.size()));
    return text;
}

void WriteText(const fs::path& file, const std::string& text) {
    std::ofstream stream(file, std::ios::binary);
    if (!(stream << text).flush()) throw std::runtime_error(file.generic_string() + " cannot be written");
}

}  // namespace bake
