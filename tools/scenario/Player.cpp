/*
 * Plays a script of commands against the running game and counts the lines that pass and fail.
 * Play hands each line to Do, which gathers settings until the first other command starts the
 * game, and from then on looks commands up in `more` and in Commands. The commands let game time
 * pass through Frames, which also collects logged errors, takes the regular pictures and feeds the
 * films. Failures reach Fail either directly or as an exception that Play catches, so a failed
 * line does not stop the lines after it. Errors in the log are reported at the end, unless the
 * script names them.
 */
#include "Player.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <string_view>
#include <utility>

#include <fmt/format.h>

#include "Commander.h"
#include "Home.h"
#include "Seeing.h"
#include "engine/Engine.h"
#include "engine/data/ClassTable.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/device/Alert.h"
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/input/Input.h"
#include "engine/sound/Sound.h"

namespace {
constexpr float FRAME = 1.0f / Player::FRAMES_A_SECOND;
constexpr float TAP_SECONDS = 0.05f;
constexpr float LONGEST_EXAMPLE = 8;  // seconds
// CLOSE_ENOUGH is the difference that Same accepts between two numbers if the expected text gives
// no tolerance of its own.
constexpr double CLOSE_ENOUGH = 0.001, MEGABYTE = 1 << 20;
// The space belongs to the prefix: "any Archer" tries the objects that Seeing::All returns for
// "Archer", while "anybody" is an ordinary name.
constexpr std::string_view ANY = "any ";
constexpr int JPG_QUALITY = 85, HIGHEST_JPG = 65500;

/// Thrown by a command that cannot be executed. The text is printed after "found".
struct Found : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Turns a missing parameter into an error message instead of an access beyond the end. Needs at
// least one word, because the message quotes the last one.
const std::string& At(const std::vector<std::string>& words, std::size_t index) {
    if (index >= words.size()) throw Found("the line ends after \"" + words.back() + "\"");
    return words[index];
}

float Number(const std::string& text) {
    std::size_t read = 0;
    float number = 0;
    try {
        number = std::stof(text, &read);
    } catch (const std::exception&) {
    }
    // If stof throws, `read` stays 0, so text without a number and numbers too large for a float
    // end here as well. The comparison with the length rejects leftovers: of "3s" only one of two
    // characters is read.
    if (read == 0 || read != text.size()) throw Found("\"" + text + "\" is not a number");
    return number;
}
float Number(const std::vector<std::string>& words, std::size_t index) { return Number(At(words, index)); }

// Looks at the characters only, to tell numbers from names without an exception. "1e5" therefore
// counts as a name. The conversion itself, with its stricter check, is left to Number.
bool IsNumber(const std::string& text) { return !text.empty() && text.find_first_not_of("-+.0123456789") == text.npos; }

/// Joins two pictures of the same height side by side.
Screenshot Beside(const Screenshot& left, const Screenshot& right) {
    if (left.height != right.height) throw Found("a picture before it of another height");
    Screenshot both{left.width + right.width, right.height, {}};
    for (int y = 0; y < both.height; ++y)
        for (const Screenshot* part : {&left, &right}) {
            // Pixels are stored row by row with three bytes each, so row y begins at 3 * width *
            // y. Appending a left and a right row in turn gives complete rows of the joined
            // picture: widths of 2 and 4 pixels give 6 + 12 = 18 bytes.
            const auto row = part->pixels.begin() + std::ptrdiff_t(3) * part->width * y;
            both.pixels.insert(both.pixels.end(), row, row + std::ptrdiff_t(3) * part->width);
        }
    return both;
}

/// Whether the text fits the pattern, in which * stands for any text: "16/*", "*, Archer, *".
bool Fits(std::string_view expected, std::string_view found) {
    const std::size_t star = expected.find('*');
    if (star == expected.npos) return expected == found;
    if (!found.starts_with(expected.substr(0, star))) return false;
    for (std::size_t rest = star; rest <= found.size(); ++rest)
        if (Fits(expected.substr(star + 1), found.substr(rest))) return true;
    return false;
}

/// Whether the texts are equal, or all numbers in them are equal within the tolerance: "5", "0 0 -1", "0.5~0.1".
bool Same(std::string expected, const std::string& found) {
    // With a star, the texts are compared character by character. Numbers beside it must then be
    // written identically, and no tolerance is read.
    if (expected.find('*') != expected.npos) return Fits(expected, found);
    double tolerance = CLOSE_ENOUGH;
    // Only a tilde before a number sets the tolerance, so other texts may contain one. "0.5~0.1"
    // becomes "0.5" with a tolerance of 0.1 and accepts "0.58", which is 0.08 away.
    if (const std::size_t tilde = expected.rfind('~'); tilde != expected.npos && IsNumber(expected.substr(tilde + 1))) {
        tolerance = std::stod(expected.substr(tilde + 1));
        expected.resize(tilde);
    }
    if (expected == found) return true;
    const char *a = expected.c_str(), *b = found.c_str();
    // Compares one number from each text per round; strtod skips the spaces before it. If either
    // text has no number at this point, its end pointer does not move and the texts differ. Texts
    // with words in them can therefore only be equal by the exact comparison above.
    while (*a && *b) {
        char *endOfA, *endOfB;
        const double x = std::strtod(a, &endOfA), y = std::strtod(b, &endOfB);
        if (endOfA == a || endOfB == b || std::abs(x - y) > tolerance) return false;
        a = endOfA;
        b = endOfB;
    }
    // Both texts must end together, so "0 0" does not equal "0 0 -1".
    return !*a && !*b;
}
}  // namespace

// The save folder has two uses: the game receives it as its own, and `file` commands put prepared
// files there before the game starts.
Player::Player(const Script& script, std::filesystem::path saves, std::filesystem::path content)
    : script_(script), saves_(std::move(saves)) {
    surroundings_.contentFolder = std::move(content);
    surroundings_.saveFolder = saves_;
}

void Player::Play(Result& result) {
    // `next` is the line to begin with. If an earlier call stopped at `restart` or `kill`, the
    // lines before it are not played again, so their settings must be gathered here.
    Prepare(result.next);
    for (bool ends = false; !ends && result.next < script_.lines.size();) {
        // `next` moves on before the line is played. After a `restart` or `kill` it thus already
        // names the line with which another call continues.
        line_ = &script_.lines[result.next++];
        lineFailed_ = false;
        ends = line_->words.front() == "restart" || line_->words.front() == "kill";
        try {
            Do(Filled(line_->words));
        } catch (const std::exception& reason) {
            Fail("", reason.what());
        }
        // Counts a line once, however often Fail was called for it.
        ++(lineFailed_ ? result.failed : result.passed);
    }
    // From here on the flag stands for the end of the run. Films that cannot be written and
    // unexpected errors together add one failure at most.
    lineFailed_ = false;
    for (const Film& film : films_) Save(film.Strip(), film.file);  // the game ended before they were complete
    // The world is destroyed before the last CollectErrors, so that errors logged while the game
    // closes are included. After `kill` the pointer is already empty, because that command gives
    // up the World without running its destructor.
    world_.reset();
    CollectErrors();
    ReportErrors();
    if (lineFailed_) ++result.failed;
}

/// Repeats the settings from the beginning of the file after a restart. Preferences are left out, because the game has
/// saved them.
void Player::Prepare(std::size_t upTo) {
    for (std::size_t i = 0; i < upTo; ++i) {
        try {
            PrepareWith(script_.lines[i].words);
        } catch (const Found&) {  // reported already when the line was played
        }
    }
    if (upTo > 0) preferences_.clear();
}

// Stores a setting and returns true, or returns false if the command is not a setting. StartGame
// applies the values, so Do offers each command to this method until the game runs. Afterwards Do
// calls it only to tell a setting that comes too late from an unknown command.
bool Player::PrepareWith(const Words& words) {
    const std::string& command = words.front();
    if (command == "screen") {
        surroundings_.screenWidth = static_cast<int>(Number(words, 1));
        surroundings_.screenHeight = static_cast<int>(Number(words, 2));
    } else if (command == "memory") {
        surroundings_.memoryInMegabytes = static_cast<int>(Number(words, 1));
    } else if (command == "seed") {
        seed_ = static_cast<int>(Number(words, 1));
    } else if (command == "platform") {
        surroundings_.platform = At(words, 1);
    } else if (command == "online") {
        surroundings_.isOnline = true;
    } else if (command == "language") {
        language_ = At(words, 1);
    } else if (command == "preference") {
        preferences_.emplace_back(At(words, 1), At(words, 2));
    } else {
        return false;
    }
    return true;
}

Player::Words Player::Filled(Words words) const {
    for (std::string& word : words)
        for (std::size_t at = word.find('$'); at != word.npos; at = word.find('$', at)) {
            // A name ends at the first character that is not a letter, so other text may follow
            // directly. If `next` is "Level 3", then "$next/Button" becomes "Level 3/Button".
            std::size_t end = at + 1;
            while (end < word.size() && std::isalpha(word[end])) ++end;
            const auto told = told_.find(word.substr(at + 1, end - at - 1));
            if (told == told_.end()) throw Found("the game has told nothing for " + word.substr(at, end - at));
            word.replace(at, end - at, told->second);
            // Continues behind the inserted text, so that a `$` in a value from the game is not
            // taken for another name.
            at += told->second.size();
        }
    return words;
}

void Player::Do(const Words& words) {
    const std::string& command = words.front();
    // Before the game runs, settings and files are only prepared. The first other command, even a
    // plain `start`, creates the game and is then looked up below like the commands after it.
    if (!world_) {
        if (PrepareWith(words)) return;
        if (command == "file") {
            // The source is relative to the folder of the script, the target to the save folder. A
            // file that is already there is replaced.
            std::filesystem::copy_file(line_->file.parent_path() / At(words, 2), saves_ / At(words, 1),
                                       std::filesystem::copy_options::overwrite_existing);
            return;
        }
        StartGame();
    }
    // `more` is searched first, so a command in it takes precedence over one of the same name in
    // Commands.
    if (const auto own = more.find(command); own != more.end()) return own->second(words);
    if (const auto known = Commands().find(command); known != Commands().end()) return known->second(*this, words);
    const bool comesEarlier = command == "file" || PrepareWith(words);
    throw Found(comesEarlier ? "the game has started already" : "there is no command \"" + command + "\"");
}

/// Returns all commands that can be used while the game runs.
const std::map<std::string, Player::Command>& Player::Commands() {
    // For `start`, Do has already called StartGame. For `restart`, Play has already noted that its
    // loop ends with this line.
    const auto nothing = [](Player&, const Words&) {};  // these commands take effect before this point
    static const std::map<std::string, Command> commands{
        {"start", nothing},
        {"restart", nothing},
        {"kill", [](Player& it, const Words&) { static_cast<void>(it.world_.release()); }},
        {"frames", [](Player& it, const Words& words) { it.Frames(static_cast<int>(Number(words, 1))); }},
        {"seconds", [](Player& it, const Words& words) { it.Wait(Number(words, 1)); }},
        {"until", &Player::Until},
        {"leave", [](Player& it, const Words&) { it.InBackground(true); }},
        {"return", [](Player& it, const Words&) { it.InBackground(false); }},
        {"screen", &Player::Resize},
        {"tap", [](Player& it, const Words& words) { it.Touch(words, &Player::Tap); }},
        {"press", [](Player& it, const Words& words) { it.Touch(words, &Player::PressAt); }},
        {"move", [](Player& it, const Words& words) { it.Touch(words, &Player::MoveTo); }},
        {"release", &Player::ReleaseAt},
        {"drag", &Player::Drag},
        {"imitate", &Player::Imitate},
        {"pinch", &Player::Pinch},
        {"second", &Player::WithSecondFinger},
        {"wheel", [](Player&, const Words& words) { Input::TurnWheel(Number(words, 1)); }},
        {"back", &Player::Back},
        {"random", &Player::Random},
        {"fight", &Player::Fight},
        {"home", [](Player& it, const Words&) { GoHome(it); }},
        {"alert", &Player::AnswerAlert},
        {"call", &Player::Call},
        {"if", &Player::DoIfShown},
        {"unless", &Player::DoIfShown},
        {"let", &Player::Let},
        {"expect", &Player::Expect},
        {"expect-log", &Player::ExpectLog},
        {"expect-sound", &Player::ExpectSound},
        {"expect-alert", &Player::ExpectAlert},
        {"expect-file", &Player::ExpectFile},
        {"picture", [](Player& it, const Words& words) { it.TakePicture(At(words, 1), words.size() > 2); }},
        {"film", &Player::TakeFilm},
        {"tell", &Player::Tell},
        {"textures", &Player::Textures},
        {"tree", &Player::Tree},
    };
    return commands;
}

void Player::StartGame() {
    Log::Quiet(true);
    world_ = std::make_unique<World>(surroundings_);
    // Preferences, seeds and language are all set before Scene::Load, so that they are in place
    // when the first scene starts.
    for (const auto& [key, value] : preferences_) {
        if (IsNumber(value))
            Preferences::Int(key, std::stoi(value));
        else
            Preferences::Text(key, value);
    }
    // With seed 0, Chance is left alone. The generator for `random` is seeded in either case, so
    // the same script draws the same sequence of touches.
    if (seed_ != 0) Chance::SetRunSeed(seed_);
    fingers_.seed(static_cast<unsigned>(seed_));
    if (!language_.empty() &&
        !Seeing::SetInScene("Scenes/MainScene", "LocalizationManager", "currentLanguage", language_))
        throw Found("nobody speaks " + language_);
    if (!Scene::Load("Scenes/init")) throw Found("there is no scene to start with");
    Frames(1);
}

void Player::Frames(int count) {
    while (count-- > 0) {
        world_->Frame(FRAME);
        // Done after each frame, while `line_` is still the line during which the errors appeared.
        CollectErrors();
        ++frames_;
        // If picturesEvery_ is 5, pictures are taken after 5, 10 and 15 seconds of game time and
        // named 0005.png, 0010.png and 0015.png. Zero means no pictures and must be tested first,
        // because the remainder would divide by it.
        if (picturesEvery_ > 0 && !picturesPaused_ && frames_ % (picturesEvery_ * FRAMES_A_SECOND) == 0)
            TakePicture(pictures_ / fmt::format("{:04}.png", frames_ / FRAMES_A_SECOND));
        for (Film& film : films_) {
            film.Roll();
            if (film.IsOver()) Save(film.Strip(), film.file);
        }
        // Finished films are removed only after the loop above, since erasing an element there
        // would invalidate its iterators.
        std::erase_if(films_, [](const Film& film) { return film.IsOver(); });
    }
}

// Rounds up to whole frames, but first subtracts a little for the rounding errors of the division:
// 3.0001 frames become 3 and not 4, while 3.2 become 4.
void Player::Wait(float seconds) { Frames(static_cast<int>(std::ceil(seconds / FRAME - 1e-3f))); }

void Player::TakePictures(std::filesystem::path folder, int every) {
    std::filesystem::create_directories(folder);
    pictures_ = std::move(folder);
    picturesEvery_ = every;
}

void Player::TakePicture(const std::filesystem::path& file, bool isBeside) {
    // `photo_` keeps the latest picture, and `left` receives the one before it. A joined picture
    // is kept too, so several `picture` commands in a row can each add one at the right. The
    // regular pictures from Frames also replace `photo_`.
    const Screenshot left = std::exchange(photo_, Screen::TakeScreenshot());
    if (isBeside) photo_ = Beside(left, photo_);
    Save(photo_, file);
}

void Player::Save(const Screenshot& photo, const std::filesystem::path& file) {
    const std::string picture = file.extension() == ".jpg" ? photo.ToJpeg(JPG_QUALITY) : photo.ToPng();
    // The stream counts as false if the file could not be opened or written. Fail only marks the
    // line, so the script continues.
    if (picture.empty() || !(std::ofstream(file, std::ios::binary) << picture))
        Fail("a picture in " + file.string(), "none could be written");
}

/// `film FILE SECONDS TIMES PLACE WIDTH HEIGHT`
void Player::TakeFilm(const Words& words) {
    // With X and Y the line has 8 words, and WIDTH and HEIGHT are words 6 and 7. With an object it
    // has 7, and they are words 5 and 6.
    const std::size_t size = words.size() == 8 ? 6 : 5;  // the index of WIDTH: PLACE is two words (X Y) or one (OBJECT)
    for (const std::size_t number : std::initializer_list<std::size_t>{2, 3, size, size + 1})
        if (Number(words, number) <= 0) throw Found("nothing to film with " + words[number]);
    // TIMES is the number of pictures per second. There cannot be more than one per frame, hence
    // the lower limit of 1. The film then has about SECONDS * TIMES pictures, such as 10 for 2
    // seconds at 5 times, if the frame rate allows it.
    const float framesApart = std::max(1.0f, FRAMES_A_SECOND / Number(words, 3));
    Film film(static_cast<int>(std::lround(Number(words, 2) * FRAMES_A_SECOND / framesApart)), framesApart,
              static_cast<int>(Number(words, size)), static_cast<int>(Number(words, size + 1)));
    film.file = words[1];
    // Checked now, so that the line fails at once and not only when the film is complete and has
    // to be written.
    if (film.file.extension() == ".jpg" && film.Strip().height > HIGHEST_JPG)
        throw Found("more pictures than a JPG can hold");
    if (size == 6)
        film.middle = {Number(words, 4), Number(words, 5)};
    else if (film.who = words[4]; !Seeing::Object(film.who))
        throw Found("nothing of that name");
    films_.push_back(std::move(film));
}

/// `until "Coins Label" text 5 within 3`
void Player::Until(const Words& words) {
    const float seconds = Number(words, 5);
    std::string found;
    // Checks before the first frame, so a value that is already right costs no time, and then
    // again after each frame. An object or value that is missing does not end the wait, because it
    // may still appear. The last value found goes into the failure message.
    for (float waited = 0; waited <= seconds; waited += FRAME) {
        found = Seeing::Value(At(words, 1), At(words, 2)).value_or("nothing");
        if (Same(At(words, 3), found)) return;
        Frames(1);
    }
    Fail(At(words, 3), found);
}

/// `if OBJECT COMMAND...` and `unless OBJECT COMMAND...`
void Player::DoIfShown(const Words& words) {
    const Object* object = Seeing::Object(At(words, 1));
    At(words, 2);  // throws if the command is missing
    const bool isShown = object && object->ActiveWithParents();
    // A missing object counts as not shown, so `unless` executes its command then. The rest of the
    // line goes back to Do, which means that conditions can be chained: `if A unless B tap C`.
    if (isShown == (words[0] == "if")) Do({words.begin() + 2, words.end()});
}

/// `let next UiLevelCard newLevelCards.0.levelName`
void Player::Let(const Words& words) {
    const auto value = Seeing::Value(At(words, 2), At(words, 3));
    if (!value) return Fail(words[2] + " to have a " + words[3], "nothing of that name");
    // Keeps the value as text as it is now. Filled inserts it into later lines, even if the object
    // has changed or vanished in the meantime.
    told_[words[1]] = *value;
}

void Player::Call(const Words& words) {
    Object* object = Seeing::Object(At(words, 1));
    // Only objects that are shown can be called, and only with an operation that Seeing::Has
    // confirms. The frame after the call lets the game react before the next line looks at the
    // result.
    if (!object || !object->ActiveWithParents())
        return Fail("\"" + words[1] + "\" to hear", object ? "it is hidden" : "nothing of that name");
    if (!Seeing::Has(*object, At(words, 2))) return Fail("\"" + words[1] + "\" to know " + words[2], "it does not");
    object->Call(words[2], words.size() > 3 ? Argument(words[3]) : Argument());
    Frames(1);
}

void Player::InBackground(bool isAway) {
    Device::InBackground(isAway);
    Frames(1);
}

/// Resizes the game's window while the game runs.
void Player::Resize(const Words& words) {
    Screen::Resize(static_cast<int>(Number(words, 1)), static_cast<int>(Number(words, 2)));
    Frames(1);
}

void Player::AnswerAlert(const Words& words) {
    if (!Alert::Press(At(words, 1)))
        Fail("an alert with \"" + words[1] + "\"", Alert::IsOpen() ? "another one" : "none");
    Frames(1);
}

// ---- expectations

void Player::Expect(const Words& words) {
    const std::string& what = At(words, 2);
    // These three words have a special meaning only if no value follows. With a fourth word, as in
    // `expect Door shown true`, "shown" is read as a member of the object.
    if (words.size() == 3 && (what == "gone" || what == "hidden" || what == "shown")) {
        const Object* object = Seeing::Object(At(words, 1));
        const std::string found = !object ? "gone" : object->ActiveWithParents() ? "shown" : "hidden";
        if (found != what) Fail(what, found);
        return;
    }
    const auto found = Seeing::Value(At(words, 1), what);
    if (!found) return Fail(words[1] + " to have a " + what, "nothing of that name");
    if (!Same(At(words, 3), *found)) Fail(words[3], *found);
}

// Each of these commands checks only what is new since its last call.
void Player::ExpectLog(const Words& words) {
    // The exchange passes the old mark to the check and sets the new one at the same time. The
    // mark moves even if the check fails, so a later `expect-log` does not find older lines.
    if (!Log::Has(At(words, 1), std::exchange(logSeen_, Log::LinesWritten())))
        Fail("the log to tell \"" + words[1] + "\"", "it does not");
}
void Player::ExpectSound(const Words& words) {
    if (!Sound::HasStarted(At(words, 1), std::exchange(soundSeen_, Sound::StartedCount())))
        Fail("to hear " + words[1], "not played");
}
void Player::ExpectAlert(const Words& words) {
    if (!Alert::WasShown(At(words, 1), std::exchange(alertSeen_, Alert::ShownCount())))
        Fail("an alert that says \"" + words[1] + "\"", "none");
}

void Player::ExpectFile(const Words& words) {
    const auto text = Files::Read(At(words, 1));
    if (!text || text->find(At(words, 2)) == std::string::npos)
        Fail("\"" + words[2] + "\" in " + words[1], text ? *text : "no such file");
}

// ---- touches

void Player::Touch(const Words& words, void (Player::*act)(vec2 place)) {
    vec2 place(0);
    // Two numbers are used as they are, without a check of what lies there. An object is looked up
    // by FindSpot, which fails the line if it cannot be reached; then no touch takes place.
    if (words.size() == 3 && IsNumber(words[1]) && IsNumber(words[2]))
        place = {Number(words, 1), Number(words, 2)};
    else if (!FindSpot(At(words, 1), place, act != &Player::MoveTo))
        return;
    (this->*act)(place);
}

// Reports what Look finds in the way. `comesDown` tells whether the finger is put down at the
// place or only moved to it, for which Hindrance is less strict.
bool Player::FindSpot(const std::string& name, vec2& spot, bool comesDown) {
    const std::string hindrance = Look(name, spot, comesDown);
    if (!hindrance.empty()) Fail("to touch \"" + name + "\"", hindrance);
    return hindrance.empty();
}

// Returns an empty text and sets `spot` to the first place that can be touched, or returns what is
// in the way. Does not report a failure itself, so that Tap can also use it to try things out.
// `spot` is overwritten even without success.
std::string Player::Look(const std::string& name, vec2& spot, bool comesDown) {
    std::string hindrance = "nothing of that name";
    const bool isAny = name.starts_with(ANY);
    for (const Object* object : isAny ? Seeing::All(name.substr(ANY.size())) : std::vector{Seeing::Object(name)}) {
        if (!object) break;
        std::string first;
        for (const vec2 place : Seeing::Places(*object)) {
            hindrance = Hindrance(*object, spot = place, comesDown);
            if (hindrance.empty()) return hindrance;
            // Of the places of an object, the first is kept for the message. If "any" finds
            // several objects and none can be touched, the message is about the last of them.
            if (first.empty()) first = hindrance;
        }
        hindrance = first;
    }
    return hindrance;
}

std::string Player::Hindrance(const Object& object, vec2 spot, bool comesDown) {
    if (!object.ActiveWithParents()) return "it is hidden";
    const vec2 screen(Screen::Width(), Screen::Height());
    if (spot.x < 0 || spot.y < 0 || spot.x > screen.x || spot.y > screen.y) return "it lies beyond the screen";
    const Object* front = Seeing::Front(spot);
    // A touch also counts if it reaches a child or a parent of the object, as with the label on a
    // button.
    const bool isIt = front && (front == &object || front->IsBelow(&object) || object.IsBelow(front));
    // A finger that is already down needs no touchable object at its target: an empty place will
    // do, and so will an object in front that Seeing::Covers does not report as covering the
    // target.
    if (isIt || (!comesDown && !(front && Seeing::Covers(*front, object)))) return "";
    return front ? "\"" + front->Path() + "\" in its place" : "nothing to touch there";
}

/// `second COMMAND...`
void Player::WithSecondFinger(const Words& words) {
    // Makes sure that a command follows, because Do reads the first word without a check. PressAt,
    // MoveTo and Release use `finger_`, so the usual commands work for the second finger while the
    // first stays where it is.
    At(words, 1);
    finger_ = 1;
    Do({words.begin() + 1, words.end()});
    finger_ = 0;
}

void Player::PressAt(vec2 place) {
    Input::Press(place, finger_);
    Frames(1);
}
void Player::MoveTo(vec2 place) {
    Input::Move(place, finger_);
    Frames(1);
}
// Moves in equal steps, one per frame, and arrives with the last: from 100 to 200 in 4 frames it
// goes to 125, 150, 175 and 200. `frames` must be at least 1. The finger stays down, so the caller
// has to release it.
void Player::DragTo(vec2 from, vec2 to, int frames) {
    PressAt(from);
    for (int i = 1; i <= frames; ++i) MoveTo(from + (to - from) * (static_cast<float>(i) / static_cast<float>(frames)));
}
void Player::Release() {
    Input::Release(finger_);
    Frames(1);
}
void Player::ReleaseAt(const Words& words) {
    // With a place, the finger moves there first. If the place cannot be reached, the line fails,
    // but the finger is still lifted and does not stay down for the following lines.
    if (words.size() > 1) Touch(words, &Player::MoveTo);
    Release();
}
void Player::Back(const Words&) {
    Input::PressBack();
    Frames(2);
}
void Player::Tap(vec2 place) {
    PressAt(place);
    // PressAt has already played one frame with the finger down; these come on top. Release adds
    // another, in which the game can react to the end of the touch.
    Frames(static_cast<int>(TAP_SECONDS / FRAME));
    Release();
}

// Uses Look and not FindSpot, so an object that cannot be touched yields false without failing the
// line.
bool Player::Tap(const std::string& object) {
    vec2 spot(0);
    if (!Look(object, spot, true).empty()) return false;
    Tap(spot);
    return true;
}

/// `drag FROM TO SECONDS`, where each place is an object or two numbers.
void Player::Drag(const Words& words) {
    // `next` is the index of the first unread word. A place takes two words if both are numbers,
    // otherwise one: in `drag 100 200 Bin 0.5` it goes from 1 to 3 and then to 4, where the
    // seconds are.
    std::size_t next = 1;
    const auto place = [&](vec2& spot, bool comesDown) {
        if (IsNumber(At(words, next)) && words.size() > next + 1 && IsNumber(words[next + 1])) {
            spot = {Number(words, next), Number(words, next + 1)};
            next += 2;
            return true;
        }
        return FindSpot(words[next++], spot, comesDown);
    };
    vec2 from, to;
    // Both places are determined before the finger goes down, so the drag does not follow a target
    // that moves meanwhile. If either is missing, no touch begins.
    if (!place(from, true) || !place(to, false)) return;
    // At least one frame, because DragTo divides by this number and would otherwise never reach
    // the target.
    DragTo(from, to, std::max(1, static_cast<int>(Number(words, next) / FRAME)));
    Release();
}

/// `imitate "Dot" while "Hand" spriteName pressed`: records how "Dot" moves while "Hand" shows that sprite, then drags
/// the finger along the same way.
void Player::Imitate(const Words& words) {
    const auto isShown = [](const Object* object) { return object && object->ActiveWithParents(); };
    const auto shows = [&] {
        return isShown(Seeing::Object(At(words, 1))) && isShown(Seeing::Object(At(words, 3))) &&
               Seeing::Value(words[3], At(words, 4)) == At(words, 5);
    };
    std::vector<vec2> way;
    bool sawItBegin = false;
    // Waits until the example is absent once before it records, so that the way does not start in
    // the middle of a movement. Recording ends when the example disappears. LONGEST_EXAMPLE limits
    // waiting and recording together.
    for (float waited = 0; waited < LONGEST_EXAMPLE && (way.empty() || shows()); waited += FRAME) {
        if (!shows())
            sawItBegin = true;
        else if (sawItBegin)
            way.push_back(Seeing::Middle(*Seeing::Object(words[1])));
        Frames(1);
    }
    if (way.empty()) return Fail("\"" + words[1] + "\" to show something", "it does not");
    // One place was recorded per frame, and MoveTo plays one frame per place, so the finger moves
    // at the speed of the example.
    PressAt(way.front());
    for (const vec2 spot : way) MoveTo(spot);
    Release();
}

/// `pinch X Y GAP GAP`
void Player::Pinch(const Words& words) {
    constexpr int STEPS = 15;
    const vec2 middle(Number(words, 1), Number(words, 2));
    const float from = Number(words, 3), to = Number(words, 4);
    // Includes both ends, which makes 16 positions: from a gap of 100 to one of 400 it goes
    // through 100, 120, 140 and so on up to 400.
    for (int i = 0; i <= STEPS; ++i) {
        Input::PinchTo(middle, from + (to - from) * static_cast<float>(i) / STEPS);
        Frames(1);
    }
    Input::EndPinch();
    Frames(1);
}

void Player::Random(const Words& words) {
    const int touches = static_cast<int>(Number(words, 1));
    // Returns a whole number from 0 to below - 1, so `below` must be greater than 0. The numbers
    // come from a separate generator and do not disturb the sequence of Chance.
    const auto any = [this](int below) { return static_cast<float>(fingers_() % static_cast<unsigned>(below)); };
    for (int i = 0; i < touches; ++i) {
        const vec2 place{any(Screen::Width()), any(Screen::Height())};
        // The back key is rare. Otherwise most touches would land on the title screen.
        const int what = static_cast<int>(any(100));
        // Without an alert, about 1 touch in 100 is the back key, 1 sends the game to the
        // background and brings it back, 13 are drags and 85 are taps. With an open alert, half of
        // the turns answer it with a random button instead.
        if (Alert::IsOpen() && what < 50) {
            const auto buttons = Alert::Unanswered().front().buttons;
            Alert::Press(buttons[static_cast<std::size_t>(any(static_cast<int>(buttons.size())))]);
        } else if (what == 0) {
            Input::PressBack();
        } else if (what == 1) {
            Device::InBackground(true);
            Frames(1);
            Device::InBackground(false);
        } else if (what < 15) {
            PressAt(place);
            for (int step = 0; step < 10; ++step) MoveTo(vec2(any(Screen::Width()), any(Screen::Height())));
            Input::Release();
        } else {
            Tap(place);
        }
        Frames(static_cast<int>(any(20)));
    }
    // An open alert would block all following touches.
    while (Alert::IsOpen()) {
        // Repeated until none is left, because an answer may be followed by another alert.
        Alert::Press(Alert::Unanswered().front().buttons.back());
        Frames(1);
    }
}

/// `fight WHO [SECONDS]`
void Player::Fight(const Words& words) {
    const float seconds = words.size() > 2 ? Number(words, 2) : Commander::LONGEST_BATTLE;
    const Commander::Outcome battle = Commander(*this, Commander::Named(At(words, 1)), 1).Play(seconds);
    // A battle may remain unfinished if the line gives a time. Without one, it has to end within
    // LONGEST_BATTLE, or the line fails with the last note of the battle.
    if (!battle.isOver && words.size() == 2) throw Found("the battle never ends: " + battle.notes.back());
}

// ---- output

void Player::Tell(const Words& words) {
    // Only prints. A missing value does not fail the line, unlike in Expect.
    const auto value = Seeing::Value(At(words, 1), At(words, 2));
    std::printf("%s %s: %s\n", words[1].c_str(), words[2].c_str(), value ? value->c_str() : "nothing of that name");
}

/// Prints the memory that each texture takes, the largest last.
void Player::Textures(const Words&) {
    std::vector<Texture*> textures = Texture::All();
    std::ranges::sort(textures, {}, &Texture::SizeInBytes);
    std::size_t all = 0;
    for (const Texture* texture : textures) {
        std::printf("%6.1f MB %s\n", static_cast<double>(texture->SizeInBytes()) / MEGABYTE, texture->Name().c_str());
        all += texture->SizeInBytes();
    }
    std::printf("%6.1f MB in all\n", static_cast<double>(all) / MEGABYTE);
}

void Player::Tree(const Words& words) {
    if (words.size() == 1) {
        for (const Object* root : Scene::Roots()) ShowTree(*root, 0);
    } else if (const Object* object = Seeing::Object(words[1])) {
        ShowTree(*object, 0);
    } else {
        Fail("\"" + words[1] + "\"", "nothing of that name");
    }
}

void Player::ShowTree(const Object& object, int depth) const {
    // "(off)" refers to the object itself. A child that is hidden only because of its parent is
    // not marked, so the tree shows where something was switched off.
    std::printf("%*s%s%s", depth * 2, "", object.name.c_str(), object.Active() ? "" : " (off)");
    for (const Behaviour* behaviour : object.Behaviours())
        std::printf(" [%s%s]", behaviour->Table() ? behaviour->Table()->name.c_str() : "?",
                    behaviour->Enabled() ? "" : " off");
    std::printf("\n");
    for (const Object* child : object.Children()) ShowTree(*child, depth + 1);
}

void Player::CollectErrors() {
    // LinesWritten counts all lines so far, while Lines may hold fewer. With 90 lines seen and 100
    // written, the last 10 are new. If more were written than are kept, only those still there can
    // be read.
    const std::size_t fresh = std::min(Log::LinesWritten() - logged_, Log::Lines().size());
    logged_ = Log::LinesWritten();
    // Equal texts share one entry. try_emplace keeps the script line of the first occurrence, and
    // later ones only raise the count.
    for (auto line = Log::Lines().end() - static_cast<std::ptrdiff_t>(fresh); line != Log::Lines().end(); ++line)
        if (line->level == Log::Level::Error) ++errors_.try_emplace(line->text, Error{line_, 0}).first->second.times;
}

void Player::ReportErrors() {
    for (const auto& [text, error] : errors_) {
        // An error is expected if any `expect-log` in the script names a part of its text, whether
        // that line comes before or after the error.
        const bool isNamed = std::any_of(script_.lines.begin(), script_.lines.end(), [&](const Script::Line& line) {
            return line.words.front() == "expect-log" && line.words.size() > 1 && text.find(line.words[1]) != text.npos;
        });
        if (isNamed) continue;
        // Fail prints the place of `line_`, so it is set to the line during which the error first
        // appeared.
        line_ = error.line;
        Fail("no errors", text + " (" + std::to_string(error.times) + " times)");
    }
}

// Marks the line as failed and prints the reason, but does not throw, so the caller continues
// unless it returns. Play passes an empty `expected` for exceptions, whose text then stands alone
// after "found".
void Player::Fail(const std::string& expected, const std::string& found) {
    lineFailed_ = true;
    std::printf("%s: ", line_->Where().c_str());
    if (!expected.empty()) std::printf("expected %s, ", expected.c_str());
    std::printf("found %s\n", found.c_str());
}
