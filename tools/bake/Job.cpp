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

constexpr auto JOB_STATE_FILE = ".baked.json";
constexpr std::size_t JOBS_PER_LOG_LINE = 500;

/// The baker's own sources, without extension. A change to SOUND_SOURCES bakes only sounds and music again, a change to
/// TEXT_SOURCES only texts. A change to any other source bakes all pictures again, which takes longest. IGNORED_SOURCES
/// have no influence on the output.
const std::set<std::string> SOUND_SOURCES = {"Audio", "AudioText", "Music", "Song", "Sounds", "Synth"};
const std::set<std::string> TEXT_SOURCES = {"Books", "ContentReader", "Levels", "Stages", "Texts"};
const std::set<std::string> IGNORED_SOURCES = {"Job", "main", "sheets"};

/// Returns the number of threads to use: the environment variable JOBS, or one thread for each core.
std::size_t ThreadCount() {
    const char* wantedText = std::getenv("JOBS");
    const int wantedCount = wantedText ? std::atoi(wantedText) : 0;
    return wantedCount > 0 ? wantedCount : std::max(1u, std::thread::hardware_concurrency());
}

/// A task in several parts. Any free thread can run the next part.
struct ParallelTask {
    std::size_t partCount;
    const std::function<void(std::size_t partIndex)>& runPart;
    std::size_t startedParts = 0, finishedParts = 0;
    std::map<std::size_t, std::exception_ptr> errorByPart = {};
};
std::mutex taskMutex;                     // protects all tasks
std::condition_variable taskChanged;      // signalled when a task has been added or finished
std::vector<ParallelTask*> waitingTasks;  // tasks with parts that no thread has started

/// Offers a task to all free threads.
void AddTask(ParallelTask& task) {
    if (task.partCount) waitingTasks.push_back(&task);
    taskChanged.notify_all();
}

/// Runs the next part of a task. `lock` holds taskMutex, except while the part runs.
void RunNextPart(ParallelTask& task, std::unique_lock<std::mutex>& lock) {
    const std::size_t partIndex = task.startedParts++;
    if (task.startedParts == task.partCount) std::erase(waitingTasks, &task);
    lock.unlock();
    std::exception_ptr error;
    try {
        task.runPart(partIndex);
    } catch (...) {
        error = std::current_exception();
    }
    lock.lock();
    if (error) task.errorByPart[partIndex] = error;
    if (++task.finishedParts == task.partCount) taskChanged.notify_all();
}

double SecondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

/// What is remembered of a job until the next run. `inputHash` is empty if the job failed or was interrupted.
struct JobState {
    std::string inputHash;
    std::vector<std::string> outputs;          // relative to Folders::out
    double maxSeconds = 0;                     // the longest time that the job ever took
    std::vector<std::string> pageHashes = {};  // the hashes of Draft::pageContents
};
using JobStates = std::map<std::string, JobState>;

/// A cache of the hashes of files, so that each file is read only once.
class FileHashes {
public:
    const std::string& operator[](const fs::path& file) {
        auto [entry, isNew] = hashByFile.try_emplace(file);
        if (!isNew) return entry->second;
        std::error_code ignoredError;
        if (!fs::is_regular_file(file, ignoredError)) return entry->second = "missing";
        return entry->second = Hexadecimal(HashOf(ReadText(file)));
    }

private:
    std::map<fs::path, std::string> hashByFile;
};

/// A lock between processes. Several builds share the baked files, so the second build waits and then finds the files
/// up to date.
class FileLock {
public:
    explicit FileLock(const fs::path& file) : descriptor(open(file.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644)) {
        if (descriptor >= 0) flock(descriptor, LOCK_EX);
    }
    FileLock(const FileLock&) = delete;
    ~FileLock() {
        if (descriptor >= 0) close(descriptor);
    }

private:
    int descriptor;
};

nlohmann::json StatesToJson(const JobStates& states) {
    auto json = nlohmann::json::object();
    for (auto& [name, state] : states) {
        json[name] = {{"mark", state.inputHash},
                      {"outputs", state.outputs},
                      {"seconds", state.maxSeconds},
                      {"pages", state.pageHashes}};
    }
    return json;
}

/// Reads the job states of the last run. If that run was interrupted, the file contains all jobs as they were at the
/// start, followed by the jobs that were finished. So the last entry of a job counts.
JobStates ReadJobStates(const Folders& folders) {
    JobStates states;
    std::ifstream file(folders.out / JOB_STATE_FILE);
    try {
        for (nlohmann::json savedStates; file >> std::ws && !file.eof();) {
            file >> savedStates;
            for (auto& [name, state] : savedStates.items()) {
                states[name] = {state.value("mark", ""), state.value("outputs", std::vector<std::string>{}),
                                state.value("seconds", 0.0), state.value("pages", std::vector<std::string>{})};
            }
        }
    } catch (const nlohmann::json::exception&) {  // the last run was interrupted while it wrote the last entry
    }
    return states;
}

/// Replaces the saved job states. If the baker is interrupted here, the old file remains.
void WriteJobStates(const Folders& folders, const JobStates& states) {
    const fs::path file = folders.out / JOB_STATE_FILE, temporaryFile = file.string() + ".next";
    std::ofstream(temporaryFile) << StatesToJson(states).dump(1) << '\n';
    fs::rename(temporaryFile, file);
}

/// Saves the state of a single job during a run, so that the next run can continue from here after an interruption.
void AppendJobState(const Folders& folders, const std::string& name, const JobState& state) {
    static std::mutex fileMutex;
    std::lock_guard lock(fileMutex);
    std::ofstream(folders.out / JOB_STATE_FILE, std::ios::app) << StatesToJson({{name, state}}).dump() + '\n';
}

/// Returns the paths of output files relative to Folders::out.
std::vector<std::string> RelativePaths(const std::vector<fs::path>& outputs, const Folders& folders) {
    std::vector<std::string> paths;
    for (auto& output : outputs) paths.push_back(output.lexically_relative(folders.out).generic_string());
    return paths;
}

/// Whether all files exist and are not empty. The baker never makes empty files, but a full disk or a power cut can
/// leave some.
bool AreAllIntact(const std::vector<fs::path>& files) {
    return std::all_of(files.begin(), files.end(), [](auto& file) { return fs::exists(file) && !fs::is_empty(file); });
}

bool MatchesFilters(const Job& job, const std::vector<std::string>& nameFilters) {
    auto isInName = [&](auto& filter) { return job.name.find(filter) != std::string::npos; };
    return nameFilters.empty() || std::any_of(nameFilters.begin(), nameFilters.end(), isInName);
}

/// Deletes the files that jobs of the last run have made and that no job makes any more.
void DeleteOrphanedFiles(const JobStates& previousStates, const JobStates& currentStates, const Folders& folders) {
    std::set<std::string> currentOutputs;
    for (auto& [name, state] : currentStates) currentOutputs.insert(state.outputs.begin(), state.outputs.end());
    std::error_code ignoredError;
    for (auto& [name, state] : previousStates) {
        for (auto& output : state.outputs) {
            if (currentOutputs.count(output)) continue;
            const fs::path file = folders.out / output;
            auto sheet = file.extension() == ".json" ? nlohmann::json::parse(std::ifstream(file), /*callback=*/nullptr,
                                                                             /*allowExceptions=*/false)
                                                     : nlohmann::json();
            // The job's outputs contain only the first page of a sheet. The sheet's JSON file lists all pages.
            if (sheet.is_object() && sheet.contains("pages")) {
                for (auto& page : sheet["pages"])
                    fs::remove(file.parent_path() / page.get<std::string>(), ignoredError);
            }
            fs::remove(file, ignoredError);
        }
    }
}

/// The jobs that a run has to do, and the job states to save afterwards.
struct RunPlan {
    std::string pictureBakerHash;  // the hashes of all baker sources that paint pictures
    JobStates states;
    std::vector<std::pair<double, const Job*>> dueJobs;  // each with JobState::maxSeconds, the longest first
    std::size_t upToDateCount = 0;
};

/// Finds out which jobs are due: those whose inputs or outputs have changed since the last run.
RunPlan MakePlan(const std::vector<Job>& jobs, const Folders& folders, const std::vector<std::string>& nameFilters,
                 const JobStates& previousStates) {
    RunPlan plan;
    FileHashes fileHashes;
    std::map<std::string, std::string> jobByOutput;

    // The baker's own sources count as inputs, too. Their hashes serve as the baker's version, so that all builds of
    // the same commit agree.
    std::string soundBakerHash, textBakerHash;
    for (auto& file : FilesBelow(BAKER_SOURCE, "")) {
        const std::string name = file.stem().string();
        if (IGNORED_SOURCES.count(name)) continue;
        (SOUND_SOURCES.count(name)  ? soundBakerHash
         : TEXT_SOURCES.count(name) ? textBakerHash
                                    : plan.pictureBakerHash) += fileHashes[file];
    }

    for (auto& job : jobs) {
        auto previous = previousStates.find(job.name);
        if (!MatchesFilters(job, nameFilters)) {
            if (previous != previousStates.end()) plan.states.insert(*previous);
            continue;
        }

        // The last output shows which kind of content the job makes.
        const auto extension = job.outputs.empty() ? fs::path() : job.outputs.back().extension();
        const std::string& bakerHash = extension == ".ogg"   ? soundBakerHash
                                       : extension == ".png" ? plan.pictureBakerHash
                                                             : textBakerHash;
        std::uint64_t inputHash = HashOf(job.inputText, HashOf(bakerHash));
        for (auto& input : job.inputs) inputHash = HashOf(fileHashes[input], inputHash);

        JobState state{Hexadecimal(inputHash), RelativePaths(job.outputs, folders)};
        if (previous != previousStates.end())
            state.maxSeconds = previous->second.maxSeconds, state.pageHashes = previous->second.pageHashes;
        for (auto& output : state.outputs) {
            auto [otherJob, isNew] = jobByOutput.emplace(output, job.name);
            if (!isNew) throw std::runtime_error(job.name + " and " + otherJob->second + " both make " + output);
        }

        const bool isUpToDate = previous != previousStates.end() && previous->second.inputHash == state.inputHash &&
                                AreAllIntact(job.outputs);
        if (isUpToDate)
            plan.upToDateCount++;
        else
            plan.dueJobs.emplace_back(state.maxSeconds, &job);
        plan.states[job.name] = std::move(state);
    }
    std::stable_sort(plan.dueJobs.begin(), plan.dueJobs.end(), [](auto& a, auto& b) { return a.first > b.first; });
    return plan;
}

/// Paints the pages whose content has changed since they were last painted.
void PaintChangedPages(const Job& job, const Folders& folders, const std::string& bakerHash, JobState& state) {
    if (!AreAllIntact(job.outputs)) state.pageHashes.clear();
    const Draft draft = job.createDraft();
    std::vector<std::string> pageHashes;
    std::vector<bool> pagesToPaint;
    for (auto& content : draft.pageContents) {
        const std::size_t page = pageHashes.size();
        pageHashes.push_back(Hexadecimal(HashOf(content, HashOf(bakerHash))));
        const bool isNewPage = page >= state.pageHashes.size();
        pagesToPaint.push_back(isNewPage || pageHashes[page] != state.pageHashes[page]);
    }
    if (pageHashes == state.pageHashes) return;

    // Until all pages are painted, the saved state must not claim that they are up to date.
    if (!state.pageHashes.empty()) AppendJobState(folders, job.name, {"", state.outputs, state.maxSeconds});
    state.pageHashes.clear();
    draft.paint(pagesToPaint);
    state.pageHashes = pageHashes;
}

/// Bakes a job, and saves its state unless the job fails.
void BakeJob(const Job& job, const Folders& folders, const std::string& bakerHash, JobState& state) {
    const auto startTime = Clock::now();
    for (auto& output : job.outputs) fs::create_directories(output.parent_path());
    job.createDraft ? PaintChangedPages(job, folders, bakerHash, state) : job.bake();
    state.maxSeconds = std::max(state.maxSeconds, SecondsSince(startTime));
    AppendJobState(folders, job.name, state);
}

/// Prints the progress. A terminal shows a single line, which is updated and removed at the end. A log gets a line for
/// every JOBS_PER_LOG_LINE jobs.
void PrintProgress(std::size_t startedJobs, std::size_t jobCount) {
    static const bool isTerminal = isatty(STDOUT_FILENO);
    if (isTerminal && startedJobs == jobCount)
        std::printf("\x1b[K");
    else if (isTerminal || (jobCount > JOBS_PER_LOG_LINE && startedJobs % JOBS_PER_LOG_LINE == 0))
        std::printf("Baking drawings, sounds, music and texts: %zu of %zu%c", startedJobs, jobCount,
                    isTerminal ? '\r' : '\n');
    std::fflush(stdout);
}

/// Bakes all jobs that are due, on all cores. Returns the error messages of the jobs that failed, by job name.
std::map<std::string, std::string> BakeDueJobs(RunPlan& plan, const Folders& folders) {
    std::atomic<std::size_t> startedJobs = 0;
    const std::function<void(std::size_t)> bakeDueJob = [&](std::size_t jobIndex) {
        PrintProgress(startedJobs++, plan.dueJobs.size());
        const Job& job = *plan.dueJobs[jobIndex].second;
        BakeJob(job, folders, plan.pictureBakerHash, plan.states.at(job.name));
    };
    ParallelTask task{plan.dueJobs.size(), bakeDueJob};
    AddTask(task);

    // Jobs can start tasks of their own. Free threads help with the task that was added last.
    const auto runParts = [&] {
        std::unique_lock lock(taskMutex);
        while (task.finishedParts < task.partCount)
            waitingTasks.empty() ? taskChanged.wait(lock) : RunNextPart(*waitingTasks.back(), lock);
    };
    std::vector<std::thread> threads;
    while (threads.size() + 1 < ThreadCount()) threads.emplace_back(runParts);  // + 1 for the current thread
    runParts();
    for (auto& thread : threads) thread.join();
    PrintProgress(startedJobs, plan.dueJobs.size());

    std::map<std::string, std::string> errorByJob;
    for (auto& [jobIndex, error] : task.errorByPart) {
        const std::string& name = plan.dueJobs[jobIndex].second->name;
        plan.states.at(name).inputHash.clear();
        try {
            std::rethrow_exception(error);
        } catch (const SourceError& exception) {  // already names the file
            errorByJob[name] = exception.what();
        } catch (const std::exception& exception) {
            errorByJob[name] = name + ": " + exception.what();
        }
    }
    return errorByJob;
}

}  // namespace

SourceError::SourceError(const fs::path& file, int line, const std::string& message)
    : std::runtime_error(file.generic_string() + ":" + std::to_string(line) + ": " + message) {}

int RunJobs(const std::vector<Job>& jobs, const Folders& folders, const std::vector<std::string>& nameFilters) {
    const auto startTime = Clock::now();
    fs::create_directories(folders.out);
    const FileLock lock(folders.out / ".lock");
    const JobStates previousStates = ReadJobStates(folders);
    RunPlan plan = MakePlan(jobs, folders, nameFilters, previousStates);
    DeleteOrphanedFiles(previousStates, plan.states, folders);
    const bool hasSameJobCount = previousStates.size() == plan.states.size();
    if (plan.dueJobs.empty() && hasSameJobCount) return 0;

    // Until a job is finished, its saved state must not claim that its files are up to date.
    JobStates unfinished = plan.states;
    for (auto& [seconds, job] : plan.dueJobs) unfinished[job->name].inputHash.clear();
    WriteJobStates(folders, unfinished);
    const auto errorByJob = BakeDueJobs(plan, folders);
    WriteJobStates(folders, plan.states);

    // Print each message once, even if an error in a figure affects many pictures.
    std::map<std::string, std::set<std::string>> jobsByError;
    for (auto& [name, error] : errorByJob) jobsByError[error].insert(name);
    for (auto& [error, jobNames] : jobsByError) {
        // The error may be in a shared file, such as the rig of a figure. Then the message must also name a job that
        // uses the file. For text files the job's name would not help, because they are built from many sources.
        const auto isClearWithoutName = [&, &error = error](const std::string& jobName) {
            const std::vector<std::string>& outputs = plan.states.at(jobName).outputs;
            const auto extension = outputs.empty() ? fs::path() : fs::path(outputs.back()).extension();
            const bool isTextFile = extension != ".png" && extension != ".ogg";
            return error.find(jobName) != std::string::npos || isTextFile;
        };
        const bool omitsJobName = std::any_of(jobNames.begin(), jobNames.end(), isClearWithoutName);
        std::cerr << error << (omitsJobName ? "" : " (in " + *jobNames.begin() + ")") << '\n';
    }
    std::printf("baked %zu of %zu changed items in %.1f s, %zu were up to date\n",
                plan.dueJobs.size() - errorByJob.size(), plan.dueJobs.size(), SecondsSince(startTime),
                plan.upToDateCount);
    return errorByJob.empty() ? 0 : 1;
}

/// Runs the parts in the current thread, while free threads of the run take parts, too.
void RunInParallel(std::size_t partCount, const std::function<void(std::size_t partIndex)>& runPart) {
    ParallelTask task{partCount, runPart};
    std::unique_lock lock(taskMutex);
    AddTask(task);
    while (task.startedParts < partCount) RunNextPart(task, lock);
    taskChanged.wait(lock, [&] { return task.finishedParts == partCount; });
    if (!task.errorByPart.empty()) std::rethrow_exception(task.errorByPart.begin()->second);
}

std::vector<fs::path> FilesBelow(const fs::path& folder, const std::string& extension) {
    std::vector<fs::path> files;
    std::error_code ignoredError;
    for (auto& entry : fs::recursive_directory_iterator(folder, ignoredError)) {
        const bool hasExtension = extension.empty() || entry.path().extension() == extension;
        if (hasExtension && entry.is_regular_file()) files.push_back(entry.path());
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
