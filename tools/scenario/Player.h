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

/// Runs a scenario script on the real game, through touches and by checking what the game shows.
class ScenarioPlayer {
public:
    using Words = std::vector<std::string>;
    static constexpr int FRAMES_PER_SECOND = 60;
    struct Result {
        int passedLines = 0, failedLines = 0;
        std::size_t nextLine = 0;  // index of the next line to play; the number of lines when all are played
    };

    ScenarioPlayer(const Script& script, std::filesystem::path saveFolder, std::filesystem::path contentFolder);
    /// Plays from the line `result.nextLine` up to the next `restart` or `kill`, or to the end. Updates the result
    /// after each line, so that it tells where the game crashed if it does.
    void Play(Result& result);

    /// Additional commands. They take precedence over the standard commands, and receive the words of their line.
    std::map<std::string, std::function<void(const Words&)>> extraCommands;

    /// Saves a picture every `secondsBetween` seconds from now on. The file name is the second.
    void StartTakingPictures(std::filesystem::path folder, int secondsBetween);
    void PausePictures(bool isPaused) { arePicturesPaused_ = isPaused; }

    // ---- touches; places are in screen pixels
    void RunFrames(int count);
    void Wait(float seconds);
    void Tap(vec2 position);
    /// Taps an object by its name. Returns false if it cannot be touched.
    bool Tap(const std::string& objectName);
    void PressAt(vec2 position);
    void MoveTo(vec2 position);
    /// Presses at `from` and moves to `to` within this number of frames. Does not release.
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
    void Fail(const std::string& expected, const std::string& found);

    /// Finds the place where the object can be touched, in screen pixels; "any NAME" finds one of several objects.
    /// Fails if another object covers it. If the finger `isPress` there, it also fails if the object takes no
    /// touches.
    bool FindTouchPosition(const std::string& objectName, vec2& position, bool isPress);
    /// Like FindTouchPosition, but returns the reason if the object cannot be touched, or an empty text.
    static std::string TryFindTouchPosition(const std::string& objectName, vec2& position, bool isPress);
    /// Returns why the object cannot be touched at this place, or an empty text if it can.
    static std::string WhyUntouchable(const Object& object, vec2 position, bool isPress);

    const Script& script_;
    std::filesystem::path saveFolder_;
    HostEnvironment environment_;
    std::string language_;
    int seed_ = 0;
    std::vector<std::pair<std::string, std::string>> preferences_;
    std::unique_ptr<World> world_;
    std::map<std::string, std::string> storedValues_;  // values that `let` has stored, for $NAME
    std::mt19937 random_;
    int currentFinger_ = 0;   // the finger that touches: 0, or 1 during `second`
    Screenshot lastPicture_;  // the last picture, for `beside`
    std::filesystem::path pictureFolder_;
    int secondsBetweenPictures_ = 0, frameCount_ = 0;
    bool arePicturesPaused_ = false;
    std::vector<Film> runningFilms_;  // films that are still being taken

    const Script::Line* currentLine_ = nullptr;
    bool hasLineFailed_ = false;
    struct Error {
        const Script::Line* firstLine;  // the line during which it was first logged
        int count;
    };
    std::map<std::string, Error> errors_;  // errors in the game's log, by their text
    std::size_t collectedLogLines_ = 0, checkedLogLines_ = 0, checkedSounds_ = 0, checkedAlerts_ = 0;
};
