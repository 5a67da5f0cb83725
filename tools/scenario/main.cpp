// Plays scenario files on the real game without a window, as fast as it can.

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "Player.h"

namespace {
const char* const HELP = R"(Plays scenario files on the real game, without a window: scenario FILE...

One command a line; # starts a comment; texts with blanks stand in double quotes. An OBJECT is a name or a path,
"Panel/Button", or a class of which there is one. Places are screen pixels from the lower left corner. On a screen lower
than 768 lines they are the game's own, of which it has 768 from top to bottom; pictures have those of the screen.

anywhere            play FILE [WORD...]   the lines of another file, with the words for $1, $2 ...
before the start    screen W H   memory MB   seed N   platform NAME   online   language NAME
                    preference KEY VALUE
                    file NAME FROM        puts a file into the folder of saved games
time                start   frames N   seconds N   leave   return   screen W H
                    restart, after the window was closed   kill, the same after the game was ended from outside
                    until OBJECT MEMBER VALUE within SECONDS
touch               tap PLACE   press PLACE   move PLACE   release [PLACE]   drag FROM TO SECONDS
                    imitate ONE while OTHER MEMBER VALUE   drags as the one moves as long as the other has that value
                    pinch X Y GAP GAP   back   random N   alert BUTTON         a PLACE is an OBJECT or X Y
                    second COMMAND...     by another finger
                    wheel NOTCHES         the mouse's, where the finger was last
                    "any NAME" is one of many of that name or class that can be touched there
                    call OBJECT OPERATION [VALUE]
                    fight WHO [SECONDS]   the battle to its end, as a child, a friend or a champion would
                    home                  from anywhere to the world map, which then must answer
                    if OBJECT COMMAND...  only where the object is shown   unless, where it is not
                    let NAME OBJECT MEMBER   from now on $NAME is the value, in each part of a word, until a restart
looking             expect OBJECT MEMBER VALUE                   "5", "0.5~0.1", "1 2 3", "16/*", Behaviour.member
                    expect OBJECT shown | hidden | gone
                    expect-log TEXT   expect-sound CUE   expect-file NAME TEXT   expect-alert TEXT
                    picture FILE [beside]               a PNG or JPG; beside the one that was taken before
                    film FILE SECONDS TIMES PLACE WIDTH HEIGHT   what moves there from now on, so many times a second,
                                                        as pictures in one file; the next lines go on meanwhile
                    tree [OBJECT]   textures
)";

/// Plays one part in a process of its own, because the game's statics live as long as the process.
void PlayApart(const Script& script, const std::filesystem::path& saves, const std::filesystem::path& content,
               Player::Result& result) {
    std::fflush(stdout);
    const pid_t child = fork();
    if (child == 0) {
        Player player(script, saves, content);
        player.Play(result);
        std::exit(0);
    }
    int end = 0;
    waitpid(child, &end, 0);
    if (WIFEXITED(end) && WEXITSTATUS(end) == 0) return;
    const std::string where = script.lines[std::max(result.next, std::size_t(1)) - 1].Where();
    std::printf("%s: expected the game to go on, found %s\n", where.c_str(),
                WIFSIGNALED(end) ? strsignal(WTERMSIG(end)) : "a fault that ended it");
    ++result.failed;
    result.next = script.lines.size();
}
}  // namespace

int main(int count, char** arguments) {
    if (count < 2) {
        std::printf("%s", HELP);
        return 2;
    }
    const auto content = std::filesystem::canonical("/proc/self/exe").parent_path() / "content";
    int passed = 0, failed = 0;
    // The player's process writes here, too.
    auto* result = static_cast<Player::Result*>(
        mmap(nullptr, sizeof(Player::Result), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    for (int i = 1; i < count; ++i) {
        std::string saves = (std::filesystem::temp_directory_path() / "marrowvale-scenario-XXXXXX").string();
        if (!mkdtemp(saves.data())) {
            std::printf("%s: no folder for saved games\n", arguments[i]);
            return 1;
        }
        try {
            const Script script = Script::Read(arguments[i]);
            *result = {};
            while (result->next < script.lines.size()) PlayApart(script, saves, content, *result);
            passed += result->passed;
            failed += result->failed;
        } catch (const std::exception& reason) {
            std::printf("%s\n", reason.what());
            ++failed;
        }
        std::filesystem::remove_all(saves);
    }
    std::printf("%d passed, %d failed\n", passed, failed);
    return failed == 0 ? 0 : 1;
}
