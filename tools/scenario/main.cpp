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
// Runs the scenario files named on the command line one after another and sums up their passed and
// failed lines. The parent process reads a script and gives it a temporary folder for saved games,
// then forks a child for each stretch of it. Parent and child communicate through one Result in
// shared memory, whose nextLine tells the next child where to go on. The child's exit status only
// says whether the process survived; failed lines are counted in the Result. The text below is
// printed if no file is given.
const char* const HELP = R"(Plays scenario files on the real game, without a window: scenario FILE...

Each line is one command. # starts a comment. Texts with blanks need double quotes. An error in the game's log counts as
a failure, unless the scenario contains an expect-log line with a part of its text.

OBJECT  a name, a path such as "Panel/Button", or the name of a class, which means its first instance
MEMBER  a member or function that the class of one of the object's behaviours lists in DESCRIBE; Behaviour.member if
        several have one of that name. Also position, localPosition, localScale, angles, active and children (their
        number)
PLACE   an OBJECT, or X Y in screen pixels from the lower left corner. If the screen is less than 768 pixels high, X and
        Y count as if it had 768, but pictures have the size of the screen

anywhere            play FILE [WORD...]   inserts the lines of another file; the words replace $1, $2 ... in it
before the start    screen W H   memory MB   platform NAME   online   describe the device
                    language NAME   preference KEY VALUE   set what the player has chosen
                    seed N                makes the random numbers the same each time
                    file NAME FROM        copies the file FROM into the folder of saved games as NAME
time                start                 starts the game, as every command below does if the game is not running yet
                    frames N   seconds N  lets the game run
                    screen W H            changes the size of the screen
                    leave   return        puts the game into the background, and back into the foreground
                    restart               closes the game's window and starts the game again
                    kill                  ends the game's process without a warning and starts the game again
                    until OBJECT MEMBER VALUE within SECONDS   waits for a value, and fails if it does not come
touch               tap PLACE   press PLACE   move PLACE   release [PLACE]   drag FROM TO SECONDS
                    pinch X Y GAP GAP     changes the distance of two fingers around X Y, from one GAP to the other
                    back                  presses the back key
                    alert BUTTON          presses a button of the open alert, a dialog in front of everything else
                    random N              makes N random touches
                    imitate ONE while OTHER MEMBER VALUE   records how ONE moves while OTHER has that value, then drags
                                          the finger along the same path
                    second COMMAND...     runs a touch command with a second finger
                    wheel NOTCHES         turns the mouse wheel at the place of the last touch
                    "any NAME"            as an OBJECT: any object of that name or class that can be touched
                    call OBJECT OPERATION [VALUE]   calls a function that is listed in DESCRIBE
                    fight WHO [SECONDS]   plays the battle to its end, or for some seconds; WHO is child, friend,
                                          champion or another player that `playtest` lists
                    home                  goes to the world map from anywhere, and fails if a battle on the way stands
                                          still or the map does not respond
                    if OBJECT COMMAND...  runs the command only if the object is shown; `unless` only if it is not
                    let NAME OBJECT MEMBER   stores the value as $NAME, for use in any part of a word, until a restart;
                                          NAME consists of letters
looking             expect OBJECT MEMBER VALUE            VALUE: "5", "0.5~0.1" with a tolerance, "1 2 3", or "16/*",
                                          where * is any text
                    expect OBJECT shown | hidden | gone
                    expect-log TEXT   expect-sound CUE   expect-alert TEXT   look for it in what is new since the last
                                          line with the same command
                    expect-file NAME TEXT looks for the text in a file in the folder of saved games
                    picture FILE [beside]   saves the screen as PNG or JPG, with `beside` next to the previous picture
                    film FILE SECONDS TIMES PLACE WIDTH HEIGHT   saves pictures of a place side by side in one file,
                                          TIMES per second, while the next lines are played
                    tell OBJECT MEMBER    prints a value
                    tree [OBJECT]         prints the tree of objects with their behaviours
                    textures              prints the memory that each texture takes
)";

/// Plays the script up to the next restart in a process of its own, because the game's static variables live as long as
/// a process. `result` is in memory that both processes share. If the game crashes, the rest of the script is skipped.
void PlayInChildProcess(const Script& script, const std::filesystem::path& saveFolder,
                        const std::filesystem::path& contentFolder, ScenarioPlayer::Result& result) {
    std::fflush(stdout);  // otherwise the child process would print the buffered text again
    // The child starts with a copy of the parent's memory, so it has the script and the folders
    // without reading anything again. Only the shared result carries changes back.
    const pid_t child = fork();
    if (child == 0) {
        // The player starts at a fresh copy of the game's static variables, while the save folder
        // is the same for each child of a scenario, so saved games outlive a restart.
        ScenarioPlayer player(script, saveFolder, contentFolder);
        player.Play(result);
        // Ends the child here; otherwise it would return into the loop in main and play the
        // scenarios a second time beside the parent. Unlike _exit, exit also writes out the text
        // still buffered in stdout.
        std::exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // WEXITSTATUS has a meaning only if the process ended normally, so WIFEXITED comes first. A
    // signal and a status other than 0 both go on to the crash report.
    if (WIFEXITED(status) && WEXITSTATUS(status) == 0) return;

    // nextLine is one past the line being played: 5 means that index 4 crashed. If it is still 0,
    // max raises it to 1 and the result is index 0; a plain 0 - 1 would wrap around to a huge
    // unsigned number. The index exists because main calls this function only while lines are
    // left.
    const std::size_t crashedLine = std::max(result.nextLine, std::size_t(1)) - 1;
    std::printf("%s: the game crashed: %s. The rest of the scenario is skipped\n",
                script.lines[crashedLine].Location().c_str(),
                WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "its process ended with an error");
    // Lines that passed before the crash still count, because their number is in shared memory and
    // not in the dead process.
    ++result.failedLines;
    // Ends the loop in main, which would otherwise start a new process in the middle of the
    // script.
    result.nextLine = script.lines.size();
}
}  // namespace

int main(int argumentCount, char** arguments) {
    // The first argument is the program itself. Status 2 tells wrong usage apart from 1, which
    // stands for failures.
    if (argumentCount < 2) {
        std::printf("%s", HELP);
        return 2;
    }
    // The link leads to the running executable, so the content folder is found beside it, whatever
    // the current directory is.
    const auto contentFolder = std::filesystem::canonical("/proc/self/exe").parent_path() / "content";
    // Totals over all files. They count lines, except that a file ended by an exception adds one
    // failure.
    int passedLines = 0, failedLines = 0;
    // Shared memory: the child process writes its result here.
    auto* sharedResult = static_cast<ScenarioPlayer::Result*>(
        mmap(nullptr, sizeof(ScenarioPlayer::Result), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    for (int i = 1; i < argumentCount; ++i) {
        // mkdtemp replaces the six X in the string itself, so the string must be writable and
        // holds the real name afterwards. A new folder for each file keeps scenarios from seeing
        // each other's saved games.
        std::string saveFolder = (std::filesystem::temp_directory_path() / "marrowvale-scenario-XXXXXX").string();
        if (!mkdtemp(saveFolder.data())) {
            std::printf("%s: cannot create the folder %s for saved games\n", arguments[i], saveFolder.c_str());
            // Gives up at once: the remaining files are not played and no totals are printed.
            return 1;
        }
        try {
            const Script script = Script::Read(arguments[i]);
            *sharedResult = {};
            // One round per child process. If a script has 10 lines and the first child stops with
            // nextLine at 4, the second goes on at index 4, and the loop ends at 10. Each child
            // must therefore move nextLine forward. An empty script starts no process and adds
            // nothing to the totals.
            while (sharedResult->nextLine < script.lines.size())
                PlayInChildProcess(script, saveFolder, contentFolder, *sharedResult);
            passedLines += sharedResult->passedLines;
            failedLines += sharedResult->failedLines;
        } catch (const std::exception& error) {
            std::printf("%s\n", error.what());
            // The next file is still played, but the exit status will report the failure.
            ++failedLines;
        }
        // Stands after the catch block so that the folder also goes away when the script could not
        // be read.
        std::filesystem::remove_all(saveFolder);
    }
    std::printf("%d passed, %d failed\n", passedLines, failedLines);
    return failedLines == 0 ? 0 : 1;
}
