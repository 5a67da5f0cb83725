// Plays scenario files on the real game without a window, as fast as it can.

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "ScenarioPlayer.h"

namespace {
const char* const HELP = R"(Plays scenario files on the real game, without a window: scenario FILE...

Each line is one command. # starts a comment. Texts with blanks need double quotes. An OBJECT is a name, a path such as
"Panel/Button", or the name of a class, which means its first instance. A PLACE is an OBJECT, or X Y in screen pixels
from the lower left corner. On a screen with less than 768 lines, places are in the game's own units, 768 from top to
bottom, but pictures have the size of the screen.

anywhere            play FILE [WORD...]   inserts the lines of another file; the words replace $1, $2 ... in it
before the start    screen W H   memory MB   seed N   platform NAME   online   language NAME
                    preference KEY VALUE
                    file NAME FROM        copies the file FROM into the folder of saved games as NAME
time                start   frames N   seconds N   screen W H
                    leave   return        puts the game into the background, and back into the foreground
                    restart               closes the game's window and starts the game again
                    kill                  ends the game's process without a warning and starts the game again
                    until OBJECT MEMBER VALUE within SECONDS   waits for a value, and fails if it does not come
touch               tap PLACE   press PLACE   move PLACE   release [PLACE]   drag FROM TO SECONDS
                    pinch X Y GAP GAP   back   alert BUTTON
                    random N              makes N random touches
                    imitate ONE while OTHER MEMBER VALUE   records how ONE moves while OTHER has that value, then drags
                                          the finger along the same path
                    second COMMAND...     runs a touch command with a second finger
                    wheel NOTCHES         turns the mouse wheel at the place of the last touch
                    "any NAME"            as an OBJECT: any object of that name or class that can be touched
                    call OBJECT OPERATION [VALUE]
                    fight WHO [SECONDS]   plays the battle to its end, or for some seconds; WHO is child, friend,
                                          champion or another player that `playtest` lists
                    home                  goes to the world map from anywhere, and fails if the map does not respond
                    if OBJECT COMMAND...  runs the command only if the object is shown; `unless` only if it is not
                    let NAME OBJECT MEMBER   stores the value as $NAME, for use in any part of a word, until a restart
looking             expect OBJECT MEMBER VALUE            VALUE: "5", "0.5~0.1" with a tolerance, "1 2 3", or "16/*",
                                          where * is any text; MEMBER: a name, or Behaviour.member
                    expect OBJECT shown | hidden | gone
                    expect-log TEXT   expect-sound CUE   expect-file NAME TEXT   expect-alert TEXT
                    picture FILE [beside]   saves the screen as PNG or JPG, with `beside` next to the previous picture
                    film FILE SECONDS TIMES PLACE WIDTH HEIGHT   saves pictures of a place side by side in one file,
                                          TIMES per second, while the next lines are played
                    tell OBJECT MEMBER    prints a value
                    tree [OBJECT]         prints the tree of objects with their behaviours
                    textures              prints the memory that each texture takes
)";

/// Plays the script up to the next restart in a process of its own, because the game's static variables live as long as
/// a process. If the game crashes, the rest of the script is skipped.
void PlayInChildProcess(const Script& script, const std::filesystem::path& saveFolder,
                        const std::filesystem::path& contentFolder, ScenarioPlayer::Result& result) {
    std::fflush(stdout);
    const pid_t child = fork();
    if (child == 0) {
        ScenarioPlayer player(script, saveFolder, contentFolder);
        player.Play(result);
        std::exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    if (WIFEXITED(status) && WEXITSTATUS(status) == 0) return;
    const std::string location = script.lines[std::max(result.nextLine, std::size_t(1)) - 1].Location();
    std::printf("%s: expected the game to go on, found %s\n", location.c_str(),
                WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "a fault that ended it");
    ++result.failedLines;
    result.nextLine = script.lines.size();
}
}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount < 2) {
        std::printf("%s", HELP);
        return 2;
    }
    const auto contentFolder = std::filesystem::canonical("/proc/self/exe").parent_path() / "content";
    int passed = 0, failed = 0;
    // Shared memory: the child process writes its result here.
    auto* sharedResult = static_cast<ScenarioPlayer::Result*>(
        mmap(nullptr, sizeof(ScenarioPlayer::Result), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    for (int i = 1; i < argumentCount; ++i) {
        std::string saveFolder = (std::filesystem::temp_directory_path() / "marrowvale-scenario-XXXXXX").string();
        if (!mkdtemp(saveFolder.data())) {
            std::printf("%s: no folder for saved games\n", arguments[i]);
            return 1;
        }
        try {
            const Script script = Script::Read(arguments[i]);
            *sharedResult = {};
            while (sharedResult->nextLine < script.lines.size())
                PlayInChildProcess(script, saveFolder, contentFolder, *sharedResult);
            passed += sharedResult->passedLines;
            failed += sharedResult->failedLines;
        } catch (const std::exception& error) {
            std::printf("%s\n", error.what());
            ++failed;
        }
        std::filesystem::remove_all(saveFolder);
    }
    std::printf("%d passed, %d failed\n", passed, failed);
    return failed == 0 ? 0 : 1;
}
