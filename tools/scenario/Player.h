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

/// Plays a script on the game, as a player would: by touching the screen and looking at it.
class Player {
public:
    using Words = std::vector<std::string>;
    static constexpr int FRAMES_A_SECOND = 60;
    struct Result {
        int passed = 0, failed = 0;
        std::size_t next = 0;  // the line to go on with; the number of lines when all are played
    };

    Player(const Script& script, std::filesystem::path saves, std::filesystem::path content);
    /// From the line that the result names on, up to the next `restart` or the end. The result is kept up to date, so
    /// that it tells where the game broke off if it does.
    void Play(Result& result);

    /// What a program adds to the commands of every scenario, or puts in place of one. Each gets the words of its line.
    std::map<std::string, std::function<void(const Words&)>> more;

    /// From now on a picture every so many seconds, numbered by the second.
    void TakePictures(std::filesystem::path folder, int every);
    void PausePictures(bool isPaused) { picturesPaused_ = isPaused; }

    // ---- what a hand does; places are screen pixels
    void Frames(int count);
    void Wait(float seconds);
    void Tap(vec2 place);
    /// Taps an object by its name. False if it cannot be touched.
    bool Tap(const std::string& object);
    void PressAt(vec2 place);
    void MoveTo(vec2 place);
    /// Presses at the one and comes to the other in so many frames.
    void DragTo(vec2 from, vec2 to, int frames);
    void Release();

private:
    void TakePicture(const std::filesystem::path& file, bool isBeside = false);
    void Save(const Photo& photo, const std::filesystem::path& file);
    void Prepare(std::size_t upTo);
    bool PrepareWith(const Words& words);
    Words Filled(Words words) const;
    void Do(const Words& words);
    void StartGame();

    // ---- the commands; `scenario` without a file tells what each is for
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

    /// Where the object, or any of many, can be touched, in screen pixels; fails if something else lies on top, and
    /// where the finger comes down also if nothing of the object can be touched.
    bool FindSpot(const std::string& object, vec2& spot, bool comesDown);
    /// The same, but answers what is in the way; empty if nothing is.
    static std::string Look(const std::string& object, vec2& spot, bool comesDown);
    /// Why it cannot be touched there; empty if it can.
    static std::string Hindrance(const Object& object, vec2 spot, bool comesDown);

    const Script& script_;
    std::filesystem::path saves_;
    Surroundings surroundings_;
    std::string language_;
    int seed_ = 0;
    std::vector<std::pair<std::string, std::string>> preferences_;
    std::unique_ptr<World> world_;
    std::map<std::string, std::string> told_;  // by the game, for $NAME
    std::mt19937 fingers_;
    int finger_ = 0;  // which one touches
    Photo photo_;     // the last one
    std::filesystem::path pictures_;
    int picturesEvery_ = 0, frames_ = 0;
    bool picturesPaused_ = false;
    std::vector<Film> films_;  // that are being taken

    const Script::Line* line_ = nullptr;
    bool lineFailed_ = false;
    struct Error {
        const Script::Line* line;  // where it was logged first
        int times;
    };
    std::map<std::string, Error> errors_;  // what the game logged as an error
    std::size_t logged_ = 0, logSeen_ = 0, soundSeen_ = 0, alertSeen_ = 0;
};
