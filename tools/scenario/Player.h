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
class Player {
public:
    using Words = std::vector<std::string>;
    static constexpr int FRAMES_A_SECOND = 60;
    struct Result {
        int passed = 0, failed = 0;
        std::size_t next = 0;  // index of the next line to play; the number of lines when all are played
    };

    Player(const Script& script, std::filesystem::path saves, std::filesystem::path content);
    /// Plays from the line `result.next` up to the next `restart` or `kill`, or to the end. Updates the result after
    /// each line, so that it tells where the game crashed if it does.
    void Play(Result& result);

    /// Additional commands. They take precedence over the standard commands, and receive the words of their line.
    std::map<std::string, std::function<void(const Words&)>> more;

    /// Saves a picture every `every` seconds from now on. The file name is the second.
    void TakePictures(std::filesystem::path folder, int every);
    void PausePictures(bool isPaused) { picturesPaused_ = isPaused; }

    // ---- touches; places are in screen pixels
    void Frames(int count);
    void Wait(float seconds);
    void Tap(vec2 place);
    /// Taps an object by its name. Returns false if it cannot be touched.
    bool Tap(const std::string& object);
    void PressAt(vec2 place);
    void MoveTo(vec2 place);
    /// Presses at `from` and moves to `to` within this number of frames. Does not release.
    void DragTo(vec2 from, vec2 to, int frames);
    void Release();

private:
    void TakePicture(const std::filesystem::path& file, bool isBeside = false);
    void Save(const Screenshot& photo, const std::filesystem::path& file);
    void Prepare(std::size_t upTo);
    bool PrepareWith(const Words& words);
    Words Filled(Words words) const;
    void Do(const Words& words);
    void StartGame();

    // ---- commands; `scenario` without arguments prints what each is for
    using Command = std::function<void(Player&, const Words&)>;
    static const std::map<std::string, Command>& Commands();
    void Until(const Words& words);
    void InBackground(bool isAway);
    void Resize(const Words& words);
    void Touch(const Words& words, void (Player::*act)(vec2 place));
    void ReleaseAt(const Words& words);
    void Drag(const Words& words);
    void Imitate(const Words& words);
    void Pinch(const Words& words);
    void WithSecondFinger(const Words& words);
    void Back(const Words& words);
    void Random(const Words& words);
    void Fight(const Words& words);
    void AnswerAlert(const Words& words);
    void Call(const Words& words);
    void DoIfShown(const Words& words);
    void Let(const Words& words);
    void Expect(const Words& words);
    void ExpectLog(const Words& words);
    void ExpectSound(const Words& words);
    void ExpectAlert(const Words& words);
    void ExpectFile(const Words& words);
    void TakeFilm(const Words& words);
    void Tell(const Words& words);
    void Textures(const Words& words);
    void Tree(const Words& words);

    void ShowTree(const Object& object, int depth) const;
    void CollectErrors();
    void ReportErrors();
    void Fail(const std::string& expected, const std::string& found);

    /// Finds the place where the object can be touched, in screen pixels; "any NAME" finds one of several objects.
    /// Fails if another object covers it. If the finger `comesDown` there, it also fails if the object takes no
    /// touches.
    bool FindSpot(const std::string& object, vec2& spot, bool comesDown);
    /// Like FindSpot, but returns the reason if the object cannot be touched, or an empty text.
    static std::string Look(const std::string& object, vec2& spot, bool comesDown);
    /// Returns why the object cannot be touched at this place, or an empty text if it can.
    static std::string Hindrance(const Object& object, vec2 spot, bool comesDown);

    const Script& script_;
    std::filesystem::path saves_;
    HostEnvironment surroundings_;
    std::string language_;
    int seed_ = 0;
    std::vector<std::pair<std::string, std::string>> preferences_;
    std::unique_ptr<World> world_;
    std::map<std::string, std::string> told_;  // values that `let` has stored, for $NAME
    std::mt19937 fingers_;
    int finger_ = 0;    // the finger that touches: 0, or 1 during `second`
    Screenshot photo_;  // the last picture, for `beside`
    std::filesystem::path pictures_;
    int picturesEvery_ = 0, frames_ = 0;
    bool picturesPaused_ = false;
    std::vector<Film> films_;  // films that are still being taken

    const Script::Line* line_ = nullptr;
    bool lineFailed_ = false;
    struct Error {
        const Script::Line* line;  // the line during which it was first logged
        int times;
    };
    std::map<std::string, Error> errors_;  // errors in the game's log, by their text
    std::size_t logged_ = 0, logSeen_ = 0, soundSeen_ = 0, alertSeen_ = 0;
};
