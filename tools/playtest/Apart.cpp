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
std::string Said(const fs::path& folder, int end) {
    std::ostringstream text;
    std::ifstream said(folder / "said.txt");
    if (said.peek() != std::ifstream::traits_type::eof()) text << said.rdbuf();
    if (WIFSIGNALED(end)) text << "the game broke off: " << strsignal(WTERMSIG(end)) << '\n';
    if (WIFEXITED(end) && WEXITSTATUS(end) != 0) text << "the game broke off with a fault\n";
    return text.str();
}
}  // namespace

void PlayApart(std::size_t count, int atOnce,
               const std::function<void(std::size_t index, const fs::path& folder)>& play,
               const std::function<void(std::size_t index, const std::string& said)>& tell) {
    std::string room = (fs::temp_directory_path() / "marrowvale-playtest-XXXXXX").string();
    if (!mkdtemp(room.data())) throw std::runtime_error("no room to play in");

    std::map<pid_t, std::size_t> playing;
    const auto folderOf = [&room](std::size_t index) { return fs::path(room) / std::to_string(index); };
    const auto waitForOne = [&] {
        int end = 0;
        const std::size_t done = playing.extract(wait(&end)).mapped();
        tell(done, Said(folderOf(done), end));
        fs::remove_all(folderOf(done));
    };
    for (std::size_t i = 0; i < count; ++i) {
        if (static_cast<int>(playing.size()) >= atOnce) waitForOne();
        fs::create_directories(folderOf(i));
        std::fflush(stdout);
        const pid_t child = fork();
        if (child == 0) {
            if (!std::freopen((folderOf(i) / "said.txt").c_str(), "w", stdout)) std::_Exit(1);
            dup2(fileno(stdout), STDERR_FILENO);  // sanitisers write to the standard error output
            try {
                play(i, folderOf(i));
            } catch (const std::exception& reason) {
                std::printf("%s\n", reason.what());
            }
            std::exit(0);
        }
        playing[child] = i;
    }
    while (!playing.empty()) waitForOne();
    fs::remove_all(room);
}
