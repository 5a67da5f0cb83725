#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "Film.h"
#include "Script.h"
#include "engine/World.h"
#include "engine/data/Space.h"
#include "engine/draw/Screen.h"

class Object;

/// Runs a scenario script on the real game: makes the touches, and checks what the game shows. Only one player can run
/// in a process, because the game's static variables keep their values.
class ScenarioPlayer {
public:
    using Words = std::vector<std::string>;
    static constexpr int FRAMES_PER_SECOND = 60;
    struct Result {
        int passedLines = 0, failedLines = 0;
        std::size_t nextLine = 0;  // index of the next line to play; the number of lines if all have been played
    };

    ScenarioPlayer(const Script& script, std::filesystem::path saveFolder, std::filesystem::path contentFolder);
    /// Plays from the line `result.nextLine` up to a line "restart" or "kill", or to the end. Updates the result with
    /// each line. If the game crashes, the result then tells where.
    void Play(Result& result);

    /// Additional commands by their names. They replace standard commands of the same name. Each receives the words of
    /// its line, and the first of them is its name.
    std::map<std::string, std::function<void(const Words&)>> extraCommands;

    /// Saves a picture of the screen at regular intervals from now on. "0060.png" shows the game 60 seconds after its
    /// start.
    void StartTakingPictures(std::filesystem::path folder, int secondsBetween);
    void PausePictures(bool isPaused) { arePicturesPaused_ = isPaused; }

    // ---- time and touches; all positions are in screen pixels from the lower left corner
    void RunFrames(int count);
    void Wait(float seconds);
    void Tap(vec2 position);
    /// Taps an object by its name. Returns false if it cannot be touched.
    bool Tap(const std::string& objectName);
    void PressAt(vec2 position);
    void MoveTo(vec2 position);
    /// Presses at the first position and moves to the second within this number of frames. Does not release.
    void DragTo(vec2 from, vec2 to, int frameCount);
    void Release();

private:
    void TakePicture(const std::filesystem::path& file, bool isBesidePrevious = false);
    void SavePicture(const Screenshot& screenshot, const std::filesystem::path& file);
    void RepeatSettings(std::size_t lineCount);
    bool ApplySetting(const Words& words);
    Words WithStoredValues(Words words) const;
    void RunCommand(const Words& words);
    void StartGame();

    // ---- commands; `scenario` without arguments prints what each is for
    using Command = std::function<void(ScenarioPlayer&, const Words&)>;
    static const std::map<std::string, Command>& Commands();
    void WaitUntil(const Words& words);
    void SetInBackground(bool isInBackground);
    void ResizeScreen(const Words& words);
    void TouchPlace(const Words& words, void (ScenarioPlayer::*gesture)(vec2 place));
    void ReleaseAtPlace(const Words& words);
    void Drag(const Words& words);
    void ImitateMovement(const Words& words);
    void Pinch(const Words& words);
    void UseSecondFinger(const Words& words);
    void PressBack(const Words& words);
    void TouchRandomly(const Words& words);
    void PlayBattle(const Words& words);
    void AnswerAlert(const Words& words);
    void CallOperation(const Words& words);
    void RunIfShown(const Words& words);
    void StoreValue(const Words& words);
    void ExpectValue(const Words& words);
    void ExpectLog(const Words& words);
    void ExpectSound(const Words& words);
    void ExpectAlert(const Words& words);
    void ExpectFile(const Words& words);
    void StartFilm(const Words& words);
    void PrintValue(const Words& words);
    void PrintTextureSizes(const Words& words);
    void PrintTree(const Words& words);

    void PrintObjectTree(const Object& object, int depth) const;
    void CollectErrors();
    void ReportErrors();
    /// Marks the current line as failed, and prints what was expected and what was found. If `expected` is empty,
    /// prints only the other text.
    void Fail(const std::string& expected, const std::string& found);

    /// Finds a position at which the object can be touched. "any NAME" stands for any object of that name. If there is
    /// no such position, marks the line as failed and returns false. If `isPress` is false, the finger is already down
    /// and only moves there, so the object may also be one that takes no touches.
    bool FindTouchPosition(const std::string& objectName, vec2& position, bool isPress);
    /// Does the same, but never marks the line as failed. Returns the reason why the object cannot be touched, or an
    /// empty text if it can.
    static std::string TryFindTouchPosition(const std::string& objectName, vec2& position, bool isPress);
    /// Returns the reason why the object cannot be touched at this position, or an empty text if it can.
    static std::string WhyUntouchable(const Object& object, vec2 position, bool isPress);

    const Script& script_;
    std::filesystem::path saveFolder_;
    HostEnvironment environment_;
    std::string language_;
    int seed_ = 0;
    std::vector<std::pair<std::string, std::string>> preferences_;
    std::unique_ptr<World> world_;
    std::map<std::string, std::string> storedValues_;  // stored by the command "let", for $NAME
    std::mt19937 random_;
    int currentFinger_ = 0;  // 1 during the command "second"
    Screenshot lastPicture_;
    std::filesystem::path pictureFolder_;
    int secondsBetweenPictures_ = 0, frameCount_ = 0;
    bool arePicturesPaused_ = false;
    std::vector<Film> runningFilms_;

    const Script::Line* currentLine_ = nullptr;
    bool hasLineFailed_ = false;
    struct Error {
        const Script::Line* firstLine;  // the line that was played when the error was logged for the first time
        int count;
    };
    std::map<std::string, Error> errors_;  // errors in the game's log, by their text
    std::size_t collectedLogLines_ = 0;    // how many lines the log had when `CollectErrors` last ran
    // How many log lines, sounds and alerts there had been when "expect-log", "expect-sound" and "expect-alert" last
    // ran.
    std::size_t checkedLogLines_ = 0, checkedSounds_ = 0, checkedAlerts_ = 0;
};
