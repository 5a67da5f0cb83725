// Plays scenario files on the real game without a window, as fast as it can.

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "Player.h"

namespace {
/// Plays one part in a process of its own, because the game's statics live as long as the process.
Player::Result PlayApart(const Script& script, std::size_t from, const std::filesystem::path& saves,
                         const std::filesystem::path& content) {
    Player::Result result;
    int answer[2];
    if (pipe(answer) != 0) throw std::runtime_error("no pipe");
    std::fflush(stdout);
    const pid_t child = fork();
    if (child == 0) {
        close(answer[0]);
        result = Player(script, saves, content).PlayFrom(from);
        std::fflush(stdout);
        const bool told = write(answer[1], &result, sizeof(result)) == sizeof(result);
        close(answer[1]);
        std::exit(told ? 0 : 1);
    }
    close(answer[1]);
    const bool heard = read(answer[0], &result, sizeof(result)) == sizeof(result);
    close(answer[0]);
    int end = 0;
    waitpid(child, &end, 0);
    if (heard && WIFEXITED(end) && WEXITSTATUS(end) == 0) return result;
    std::printf("%s: expected the game to end well, found %s\n", script.file.c_str(),
                WIFSIGNALED(end) ? strsignal(WTERMSIG(end)) : "an error at its end");
    ++result.failed;
    result.next = script.lines.size();
    return result;
}
}  // namespace

int main(int count, char** arguments) {
    if (count < 2) {
        std::printf("usage: scenario FILE...\n");
        return 2;
    }
    const auto content = std::filesystem::canonical("/proc/self/exe").parent_path() / "content";
    int passed = 0, failed = 0;
    for (int i = 1; i < count; ++i) {
        std::string saves = (std::filesystem::temp_directory_path() / "marrowvale-scenario-XXXXXX").string();
        if (!mkdtemp(saves.data())) {
            std::printf("%s: no folder for saved games\n", arguments[i]);
            return 1;
        }
        try {
            const Script script = Script::Read(arguments[i]);
            for (std::size_t line = 0; line < script.lines.size();) {
                const Player::Result result = PlayApart(script, line, saves, content);
                passed += result.passed;
                failed += result.failed;
                line = result.next;
            }
        } catch (const std::exception& reason) {
            std::printf("%s: %s\n", arguments[i], reason.what());
            ++failed;
        }
        std::filesystem::remove_all(saves);
    }
    std::printf("%d passed, %d failed\n", passed, failed);
    return failed == 0 ? 0 : 1;
}
