#include "playtest/Apart.h"

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {
/// Returns what a game has printed, and how it crashed if it did.
std::string OutputOf(const fs::path& folder, int exitStatus) {
    std::ostringstream text;
    std::ifstream outputFile(folder / "output.txt");
    // Copying an empty file would set the error flag of `text`, and the lines below would be lost.
    if (outputFile.peek() != std::ifstream::traits_type::eof()) text << outputFile.rdbuf();
    if (WIFSIGNALED(exitStatus)) text << "the game crashed: " << strsignal(WTERMSIG(exitStatus)) << '\n';
    if (WIFEXITED(exitStatus) && WEXITSTATUS(exitStatus) != 0) text << "the game ended with an error\n";
    return text.str();
}
}  // namespace

/// Plays several games, some of them at the same time. Each runs in its own process and folder, because the game's
/// static variables live as long as a process.
void RunGamesInProcesses(std::size_t gameCount, int maxParallel,
                         const std::function<void(std::size_t index, const fs::path& folder)>& playGame,
                         const std::function<void(std::size_t index, const std::string& output)>& reportOutput) {
    std::string parentFolder = (fs::temp_directory_path() / "marrowvale-playtest-XXXXXX").string();
    if (!mkdtemp(parentFolder.data())) throw std::runtime_error("cannot create the folder " + parentFolder);

    std::map<pid_t, std::size_t> runningGames;
    const auto folderOf = [&parentFolder](std::size_t index) { return fs::path(parentFolder) / std::to_string(index); };
    const auto waitForAnyGame = [&] {
        int exitStatus = 0;
        const std::size_t finishedGame = runningGames.extract(wait(&exitStatus)).mapped();
        reportOutput(finishedGame, OutputOf(folderOf(finishedGame), exitStatus));
        fs::remove_all(folderOf(finishedGame));
    };
    for (std::size_t i = 0; i < gameCount; ++i) {
        if (static_cast<int>(runningGames.size()) >= maxParallel) waitForAnyGame();
        fs::create_directories(folderOf(i));
        std::fflush(stdout);
        const pid_t child = fork();
        if (child == 0) {
            if (!std::freopen((folderOf(i) / "output.txt").c_str(), "w", stdout)) std::_Exit(1);
            dup2(fileno(stdout), STDERR_FILENO);  // sanitisers write to the standard error output
            try {
                playGame(i, folderOf(i));
            } catch (const std::exception& error) {
                std::printf("%s\n", error.what());
            }
            std::exit(0);
        }
        runningGames[child] = i;
    }
    while (!runningGames.empty()) waitForAnyGame();
    fs::remove_all(parentFolder);
}
