#include "ScenarioPlayer.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <string_view>
#include <utility>

#include <fmt/format.h>

#include "BattleBot.h"
#include "GameQuery.h"
#include "Home.h"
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
constexpr float FRAME_SECONDS = 1.0f / ScenarioPlayer::FRAMES_PER_SECOND;
constexpr float TAP_SECONDS = 0.05f;
constexpr float MAX_EXAMPLE_SECONDS = 8;     // how long "imitate" waits for a movement and its end
constexpr double DEFAULT_TOLERANCE = 0.001;  // for numbers that a scenario expects
constexpr double MEGABYTE = 1 << 20;         // in bytes
constexpr std::string_view ANY_PREFIX = "any ";
constexpr int JPG_QUALITY = 85;        // a percentage
constexpr int MAX_JPG_HEIGHT = 65500;  // in pixels; taller pictures cannot be saved in this format
constexpr int BYTES_PER_PIXEL = 3;     // of a screenshot

/// Thrown by a command that cannot be executed. The text is printed as the reason.
struct CommandError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Returns a word of a script's line. Throws if the line is too short.
const std::string& WordAt(const std::vector<std::string>& words, std::size_t index) {
    if (index >= words.size()) throw CommandError("the line ends after \"" + words.back() + "\"");
    return words[index];
}

float ParseNumber(const std::string& text) {
    std::size_t readLength = 0;
    float number = 0;
    try {
        number = std::stof(text, &readLength);
    } catch (const std::exception&) {
    }
    if (readLength == 0 || readLength != text.size()) throw CommandError("\"" + text + "\" is not a number");
    return number;
}
float ParseNumber(const std::vector<std::string>& words, std::size_t index) {
    return ParseNumber(WordAt(words, index));
}

/// Whether the text contains only characters that numbers consist of.
bool IsNumber(const std::string& text) { return !text.empty() && text.find_first_not_of("-+.0123456789") == text.npos; }

/// Joins two pictures of the same height side by side.
Screenshot JoinSideBySide(const Screenshot& left, const Screenshot& right) {
    if (left.height != right.height) throw CommandError("there is no previous picture of the same height");
    Screenshot joined{left.width + right.width, right.height, {}};
    for (int y = 0; y < joined.height; ++y)
        for (const Screenshot* source : {&left, &right}) {
            const std::ptrdiff_t bytesPerRow = std::ptrdiff_t(BYTES_PER_PIXEL) * source->width;
            const auto row = source->pixels.begin() + bytesPerRow * y;
            joined.pixels.insert(joined.pixels.end(), row, row + bytesPerRow);
        }
    return joined;
}

/// Whether the text fits the pattern, in which * stands for any text: "16/*", "*, Archer, *".
bool MatchesPattern(std::string_view pattern, std::string_view text) {
    const std::size_t star = pattern.find('*');
    if (star == pattern.npos) return pattern == text;
    if (!text.starts_with(pattern.substr(0, star))) return false;
    for (std::size_t restStart = star; restStart <= text.size(); ++restStart)
        if (MatchesPattern(pattern.substr(star + 1), text.substr(restStart))) return true;
    return false;
}

/// Whether a value is what a scenario expects: the same text, a text that fits the pattern with *, or the same numbers.
/// Numbers may differ by a tolerance, which can follow them: "5", "0 0 -1", "0.5~0.1".
bool ValuesMatch(std::string expected, const std::string& found) {
    if (expected.find('*') != expected.npos) return MatchesPattern(expected, found);
    double tolerance = DEFAULT_TOLERANCE;
    if (const std::size_t tilde = expected.rfind('~'); tilde != expected.npos && IsNumber(expected.substr(tilde + 1))) {
        tolerance = std::stod(expected.substr(tilde + 1));
        expected.resize(tilde);
    }
    if (expected == found) return true;

    // Compare number by number.
    const char *expectedRest = expected.c_str(), *foundRest = found.c_str();
    while (*expectedRest && *foundRest) {
        char *expectedEnd, *foundEnd;
        const double expectedNumber = std::strtod(expectedRest, &expectedEnd),
                     foundNumber = std::strtod(foundRest, &foundEnd);
        if (expectedEnd == expectedRest || foundEnd == foundRest || std::abs(expectedNumber - foundNumber) > tolerance)
            return false;
        expectedRest = expectedEnd;
        foundRest = foundEnd;
    }
    return !*expectedRest && !*foundRest;
}
}  // namespace

ScenarioPlayer::ScenarioPlayer(const Script& script, std::filesystem::path saveFolder,
                               std::filesystem::path contentFolder)
    : script_(script), saveFolder_(std::move(saveFolder)) {
    environment_.contentFolder = std::move(contentFolder);
    environment_.saveFolder = saveFolder_;
}

/// Plays the script up to the next restart, or to its end. Updates the result with each line. If the game crashes, the
/// result then tells where.
void ScenarioPlayer::Play(Result& result) {
    RepeatSettings(result.nextLine);
    for (bool isRestart = false; !isRestart && result.nextLine < script_.lines.size();) {
        currentLine_ = &script_.lines[result.nextLine++];
        hasLineFailed_ = false;
        isRestart = currentLine_->words.front() == "restart" || currentLine_->words.front() == "kill";
        try {
            RunCommand(WithStoredValues(currentLine_->words));
        } catch (const std::exception& error) {
            Fail("", error.what());
        }
        ++(hasLineFailed_ ? result.failedLines : result.passedLines);
    }

    // Everything that fails from here on counts as one more failed line.
    hasLineFailed_ = false;
    for (const Film& film : runningFilms_)
        SavePicture(film.Image(), film.file);  // the script ended before these films were complete
    world_.reset();                            // closes the game, which may still log errors
    CollectErrors();
    ReportErrors();
    if (hasLineFailed_) ++result.failedLines;
}

/// After a restart, applies the settings of the first `lineCount` lines again, which were played before it. Preferences
/// are left out, because the game has saved them.
void ScenarioPlayer::RepeatSettings(std::size_t lineCount) {
    for (std::size_t i = 0; i < lineCount; ++i) {
        try {
            ApplySetting(script_.lines[i].words);
        } catch (const CommandError&) {  // was reported when the line was played
        }
    }
    if (lineCount > 0) preferences_.clear();
}

/// If the line is a setting for the start of the game, stores the setting and returns true.
bool ScenarioPlayer::ApplySetting(const Words& words) {
    const std::string& command = words.front();
    if (command == "screen") {
        environment_.screenWidth = static_cast<int>(ParseNumber(words, 1));
        environment_.screenHeight = static_cast<int>(ParseNumber(words, 2));
    } else if (command == "memory") {
        environment_.memoryInMegabytes = static_cast<int>(ParseNumber(words, 1));
    } else if (command == "seed") {
        seed_ = static_cast<int>(ParseNumber(words, 1));
    } else if (command == "platform") {
        environment_.platform = WordAt(words, 1);
    } else if (command == "online") {
        environment_.isOnline = true;
    } else if (command == "language") {
        language_ = WordAt(words, 1);
    } else if (command == "preference") {
        preferences_.emplace_back(WordAt(words, 1), WordAt(words, 2));
    } else {
        return false;
    }
    return true;
}

/// Replaces names such as $next by the values that the command "let" has stored.
ScenarioPlayer::Words ScenarioPlayer::WithStoredValues(Words words) const {
    for (std::string& word : words)
        for (std::size_t start = word.find('$'); start != word.npos; start = word.find('$', start)) {
            std::size_t end = start + 1;
            while (end < word.size() && std::isalpha(word[end])) ++end;
            const auto stored = storedValues_.find(word.substr(start + 1, end - start - 1));
            if (stored == storedValues_.end())
                throw CommandError("no value is stored for " + word.substr(start, end - start));
            word.replace(start, end - start, stored->second);
            start += stored->second.size();
        }
    return words;
}

/// Executes one line. The first line that is neither a setting nor the command "file" starts the game.
void ScenarioPlayer::RunCommand(const Words& words) {
    const std::string& command = words.front();
    if (!world_) {
        if (ApplySetting(words)) return;
        if (command == "file") {
            std::filesystem::copy_file(currentLine_->file.parent_path() / WordAt(words, 2),
                                       saveFolder_ / WordAt(words, 1),
                                       std::filesystem::copy_options::overwrite_existing);
            return;
        }
        StartGame();
    }
    if (const auto extra = extraCommands.find(command); extra != extraCommands.end()) return extra->second(words);
    if (const auto standard = Commands().find(command); standard != Commands().end())
        return standard->second(*this, words);
    const bool belongsBeforeStart = command == "file" || ApplySetting(words);
    throw CommandError(belongsBeforeStart ? "\"" + command + "\" must come before the start of the game"
                                          : "there is no command \"" + command + "\"");
}

/// Returns all commands that can be used while the game runs.
const std::map<std::string, ScenarioPlayer::Command>& ScenarioPlayer::Commands() {
    // For "start" and "restart": `RunCommand` starts the game before any command, and `Play` ends after "restart".
    const auto doNothing = [](ScenarioPlayer&, const Words&) {};
    static const std::map<std::string, Command> commands{
        {"start", doNothing},
        {"restart", doNothing},
        // Gives up the World without destroying it, so that the game ends as if its process was killed.
        {"kill", [](ScenarioPlayer& player, const Words&) { static_cast<void>(player.world_.release()); }},
        {"frames",
         [](ScenarioPlayer& player, const Words& words) { player.RunFrames(static_cast<int>(ParseNumber(words, 1))); }},
        {"seconds", [](ScenarioPlayer& player, const Words& words) { player.Wait(ParseNumber(words, 1)); }},
        {"until", &ScenarioPlayer::WaitUntil},
        {"leave", [](ScenarioPlayer& player, const Words&) { player.SetInBackground(true); }},
        {"return", [](ScenarioPlayer& player, const Words&) { player.SetInBackground(false); }},
        {"screen", &ScenarioPlayer::ResizeScreen},
        {"tap", [](ScenarioPlayer& player, const Words& words) { player.TouchPlace(words, &ScenarioPlayer::Tap); }},
        {"press",
         [](ScenarioPlayer& player, const Words& words) { player.TouchPlace(words, &ScenarioPlayer::PressAt); }},
        {"move", [](ScenarioPlayer& player, const Words& words) { player.TouchPlace(words, &ScenarioPlayer::MoveTo); }},
        {"release", &ScenarioPlayer::ReleaseAtPlace},
        {"drag", &ScenarioPlayer::Drag},
        {"imitate", &ScenarioPlayer::ImitateMovement},
        {"pinch", &ScenarioPlayer::Pinch},
        {"second", &ScenarioPlayer::UseSecondFinger},
        {"wheel", [](ScenarioPlayer&, const Words& words) { Input::TurnWheel(ParseNumber(words, 1)); }},
        {"back", &ScenarioPlayer::PressBack},
        {"random", &ScenarioPlayer::TouchRandomly},
        {"fight", &ScenarioPlayer::PlayBattle},
        {"home", [](ScenarioPlayer& player, const Words&) { GoToMap(player); }},
        {"alert", &ScenarioPlayer::AnswerAlert},
        {"call", &ScenarioPlayer::CallOperation},
        {"if", &ScenarioPlayer::RunIfShown},
        {"unless", &ScenarioPlayer::RunIfShown},
        {"let", &ScenarioPlayer::StoreValue},
        {"expect", &ScenarioPlayer::ExpectValue},
        {"expect-log", &ScenarioPlayer::ExpectLog},
        {"expect-sound", &ScenarioPlayer::ExpectSound},
        {"expect-alert", &ScenarioPlayer::ExpectAlert},
        {"expect-file", &ScenarioPlayer::ExpectFile},
        {"picture",
         [](ScenarioPlayer& player, const Words& words) { player.TakePicture(WordAt(words, 1), words.size() > 2); }},
        {"film", &ScenarioPlayer::StartFilm},
        {"tell", &ScenarioPlayer::PrintValue},
        {"textures", &ScenarioPlayer::PrintTextureSizes},
        {"tree", &ScenarioPlayer::PrintTree},
    };
    return commands;
}

/// Starts the game with the settings of the script.
void ScenarioPlayer::StartGame() {
    Log::Quiet(true);
    world_ = std::make_unique<World>(environment_);
    for (const auto& [key, value] : preferences_) {
        if (IsNumber(value))
            Preferences::Int(key, std::stoi(value));
        else
            Preferences::Text(key, value);
    }
    if (seed_ != 0) Chance::SetRunSeed(seed_);
    random_.seed(static_cast<unsigned>(seed_));
    if (!language_.empty() &&
        !GameQuery::SetMemberInScene("Scenes/MainScene", "LocalizationManager", "currentLanguage", language_))
        throw CommandError("there is no language \"" + language_ + "\"");
    if (!Scene::Load("Scenes/init")) throw CommandError("there is no Scenes/init.xml in the game's content");
    RunFrames(1);
}

/// Lets the game run for some frames, and takes the pictures that are due.
void ScenarioPlayer::RunFrames(int count) {
    while (count-- > 0) {
        world_->Frame(FRAME_SECONDS);
        CollectErrors();
        ++frameCount_;
        if (secondsBetweenPictures_ > 0 && !arePicturesPaused_ &&
            frameCount_ % (secondsBetweenPictures_ * FRAMES_PER_SECOND) == 0)
            TakePicture(pictureFolder_ / fmt::format("{:04}.png", frameCount_ / FRAMES_PER_SECOND));
        for (Film& film : runningFilms_) {
            film.TakeDuePicture();
            if (film.IsComplete()) SavePicture(film.Image(), film.file);
        }
        std::erase_if(runningFilms_, [](const Film& film) { return film.IsComplete(); });
    }
}

void ScenarioPlayer::Wait(float seconds) {
    constexpr float ROUNDING_ERROR = 1e-3f;  // must not add a frame
    RunFrames(static_cast<int>(std::ceil(seconds / FRAME_SECONDS - ROUNDING_ERROR)));
}

void ScenarioPlayer::StartTakingPictures(std::filesystem::path folder, int secondsBetween) {
    std::filesystem::create_directories(folder);
    pictureFolder_ = std::move(folder);
    secondsBetweenPictures_ = secondsBetween;
}

void ScenarioPlayer::TakePicture(const std::filesystem::path& file, bool isBesidePrevious) {
    const Screenshot previousPicture = std::exchange(lastPicture_, Screen::TakeScreenshot());
    if (isBesidePrevious) lastPicture_ = JoinSideBySide(previousPicture, lastPicture_);
    SavePicture(lastPicture_, file);
}

void ScenarioPlayer::SavePicture(const Screenshot& screenshot, const std::filesystem::path& file) {
    const std::string encodedPicture = file.extension() == ".jpg" ? screenshot.ToJpeg(JPG_QUALITY) : screenshot.ToPng();
    if (encodedPicture.empty() || !(std::ofstream(file, std::ios::binary) << encodedPicture))
        Fail("a picture in " + file.string(), "that it cannot be written");
}

/// "film FILE SECONDS TIMES PLACE WIDTH HEIGHT" begins to take pictures of a place, TIMES per second.
void ScenarioPlayer::StartFilm(const Words& words) {
    // The index of WIDTH: PLACE is two words (X Y) or one (OBJECT).
    const std::size_t widthIndex = words.size() == 8 ? 6 : 5;
    for (const std::size_t index : std::initializer_list<std::size_t>{2, 3, widthIndex, widthIndex + 1})
        if (ParseNumber(words, index) <= 0) throw CommandError("\"" + words[index] + "\" must be greater than 0");
    const float seconds = ParseNumber(words, 2), picturesPerSecond = ParseNumber(words, 3);
    const float framesBetweenPictures = std::max(1.0f, FRAMES_PER_SECOND / picturesPerSecond);
    const int pictureCount = static_cast<int>(std::lround(seconds * FRAMES_PER_SECOND / framesBetweenPictures));
    Film film(pictureCount, framesBetweenPictures, static_cast<int>(ParseNumber(words, widthIndex)),
              static_cast<int>(ParseNumber(words, widthIndex + 1)));
    film.file = words[1];
    if (film.file.extension() == ".jpg" && film.Image().height > MAX_JPG_HEIGHT)
        throw CommandError("the film is too tall for a JPG file; save it as PNG or take fewer pictures");
    if (widthIndex == 6)
        film.center = {ParseNumber(words, 4), ParseNumber(words, 5)};
    else if (film.followedObject = words[4]; !GameQuery::FindObject(film.followedObject))
        throw CommandError("there is no object \"" + words[4] + "\"");
    runningFilms_.push_back(std::move(film));
}

/// "until OBJECT MEMBER VALUE within SECONDS" waits until the member has the value.
void ScenarioPlayer::WaitUntil(const Words& words) {
    const float maxSeconds = ParseNumber(words, 5);
    std::string found;
    for (float waitedSeconds = 0; waitedSeconds <= maxSeconds; waitedSeconds += FRAME_SECONDS) {
        found = GameQuery::MemberValue(WordAt(words, 1), WordAt(words, 2)).value_or("nothing");
        if (ValuesMatch(WordAt(words, 3), found)) return;
        RunFrames(1);
    }
    Fail(WordAt(words, 3), found);
}

/// "if OBJECT COMMAND..." executes the command if the object is shown, "unless OBJECT COMMAND..." if it is not.
void ScenarioPlayer::RunIfShown(const Words& words) {
    const Object* object = GameQuery::FindObject(WordAt(words, 1));
    WordAt(words, 2);  // throws if the command is missing
    const bool isShown = object && object->ActiveWithParents();
    if (isShown == (words[0] == "if")) RunCommand({words.begin() + 2, words.end()});
}

/// "let NAME OBJECT MEMBER" stores the member's value. Later lines use it as $NAME.
void ScenarioPlayer::StoreValue(const Words& words) {
    const auto value = GameQuery::MemberValue(WordAt(words, 2), WordAt(words, 3));
    if (!value) return Fail(words[2] + " to have a " + words[3], "nothing of that name");
    storedValues_[words[1]] = *value;
}

/// "call OBJECT OPERATION [VALUE]" calls an operation of the object by its name.
void ScenarioPlayer::CallOperation(const Words& words) {
    Object* object = GameQuery::FindObject(WordAt(words, 1));
    if (!object || !object->ActiveWithParents())
        return Fail("\"" + words[1] + "\" to be shown", object ? "a hidden object" : "nothing of that name");
    if (!GameQuery::HasOperation(*object, WordAt(words, 2)))
        return Fail("\"" + words[1] + "\" to have the operation " + words[2], "none of that name");
    object->Call(words[2], words.size() > 3 ? Argument(words[3]) : Argument());
    RunFrames(1);
}

void ScenarioPlayer::SetInBackground(bool isInBackground) {
    Device::InBackground(isInBackground);
    RunFrames(1);
}

/// Resizes the game's window while the game runs.
void ScenarioPlayer::ResizeScreen(const Words& words) {
    Screen::Resize(static_cast<int>(ParseNumber(words, 1)), static_cast<int>(ParseNumber(words, 2)));
    RunFrames(1);
}

/// "alert BUTTON" presses a button of the open alert.
void ScenarioPlayer::AnswerAlert(const Words& words) {
    if (!Alert::Press(WordAt(words, 1)))
        Fail("an alert with the button \"" + words[1] + "\"", Alert::IsOpen() ? "another alert" : "none");
    RunFrames(1);
}

// ---- expectations

/// "expect OBJECT MEMBER VALUE" compares a value. "expect OBJECT shown" checks that the object is shown. The other
/// states are "hidden" and "gone", which means that it does not exist.
void ScenarioPlayer::ExpectValue(const Words& words) {
    const std::string& memberOrState = WordAt(words, 2);
    if (words.size() == 3 && (memberOrState == "gone" || memberOrState == "hidden" || memberOrState == "shown")) {
        const Object* object = GameQuery::FindObject(WordAt(words, 1));
        const std::string found = !object ? "gone" : object->ActiveWithParents() ? "shown" : "hidden";
        if (found != memberOrState) Fail(memberOrState, found);
        return;
    }
    const auto found = GameQuery::MemberValue(WordAt(words, 1), memberOrState);
    if (!found) return Fail(words[1] + " to have a " + memberOrState, "nothing of that name");
    if (!ValuesMatch(WordAt(words, 3), *found)) Fail(words[3], *found);
}

// "expect-log", "expect-sound" and "expect-alert" check only what is new since the same command was last executed.
void ScenarioPlayer::ExpectLog(const Words& words) {
    if (!Log::Has(WordAt(words, 1), std::exchange(checkedLogLines_, Log::LinesWritten())))
        Fail("a line in the log with \"" + words[1] + "\"", "none");
}
void ScenarioPlayer::ExpectSound(const Words& words) {
    if (!Sound::HasStarted(WordAt(words, 1), std::exchange(checkedSounds_, Sound::StartedCount())))
        Fail("the sound " + words[1], "that it has not started");
}
void ScenarioPlayer::ExpectAlert(const Words& words) {
    if (!Alert::WasShown(WordAt(words, 1), std::exchange(checkedAlerts_, Alert::ShownCount())))
        Fail("an alert that says \"" + words[1] + "\"", "none");
}

/// "expect-file NAME TEXT" checks that a file in the folder of saved games contains the text.
void ScenarioPlayer::ExpectFile(const Words& words) {
    const auto text = Files::Read(WordAt(words, 1));
    if (!text || text->find(WordAt(words, 2)) == std::string::npos)
        Fail("\"" + words[2] + "\" in " + words[1], text ? *text : "no such file");
}

// ---- touches

/// Makes a gesture at the place that the line names: an object, or X and Y. `gesture` is `Tap`, `PressAt` or `MoveTo`.
void ScenarioPlayer::TouchPlace(const Words& words, void (ScenarioPlayer::*gesture)(vec2 place)) {
    const bool isPress = gesture != &ScenarioPlayer::MoveTo;
    vec2 position(0);
    if (words.size() == 3 && IsNumber(words[1]) && IsNumber(words[2]))
        position = {ParseNumber(words, 1), ParseNumber(words, 2)};
    else if (!FindTouchPosition(WordAt(words, 1), position, isPress))
        return;
    (this->*gesture)(position);
}

/// Finds a position at which the object can be touched. If there is none, marks the line as failed and returns false.
bool ScenarioPlayer::FindTouchPosition(const std::string& objectName, vec2& position, bool isPress) {
    const std::string reason = TryFindTouchPosition(objectName, position, isPress);
    if (!reason.empty()) Fail("to touch \"" + objectName + "\"", reason);
    return reason.empty();
}

/// Finds a position at which the object can be touched. Returns the reason if there is none, or an empty text. The name
/// "any NAME" stands for any object of that name.
std::string ScenarioPlayer::TryFindTouchPosition(const std::string& objectName, vec2& position, bool isPress) {
    std::string reason = "nothing of that name";
    const bool isAnyOfSeveral = objectName.starts_with(ANY_PREFIX);
    for (const Object* object : isAnyOfSeveral ? GameQuery::FindAll(objectName.substr(ANY_PREFIX.size()))
                                               : std::vector{GameQuery::FindObject(objectName)}) {
        if (!object) break;
        std::string firstReason;  // of the best position, which tells more than those of the others
        for (const vec2 candidate : GameQuery::TouchPositions(*object)) {
            reason = WhyUntouchable(*object, position = candidate, isPress);
            if (reason.empty()) return reason;
            if (firstReason.empty()) firstReason = reason;
        }
        reason = firstReason;
    }
    return reason;
}

/// Returns the reason why the object cannot be touched at this position, or an empty text if it can. A finger that is
/// already down and only moves there may also reach an object that takes no touches.
std::string ScenarioPlayer::WhyUntouchable(const Object& object, vec2 position, bool isPress) {
    if (!object.ActiveWithParents()) return "a hidden object";
    const vec2 screen(Screen::Width(), Screen::Height());
    if (position.x < 0 || position.y < 0 || position.x > screen.x || position.y > screen.y)
        return "an object outside of the screen";
    const Object* frontObject = GameQuery::ObjectAt(position);
    // The object in front may also be a part of this object, or the other way round.
    const bool isReachable =
        frontObject && (frontObject == &object || frontObject->IsBelow(&object) || object.IsBelow(frontObject));
    const bool isCovered = frontObject && GameQuery::IsInFrontOf(*frontObject, object);
    if (isReachable || (!isPress && !isCovered)) return "";
    return frontObject ? "\"" + frontObject->Path() + "\" in its place" : "nothing to touch there";
}

/// "second COMMAND..." executes a touch command with a second finger.
void ScenarioPlayer::UseSecondFinger(const Words& words) {
    WordAt(words, 1);  // throws if the command is missing
    currentFinger_ = 1;
    RunCommand({words.begin() + 1, words.end()});
    currentFinger_ = 0;
}

void ScenarioPlayer::PressAt(vec2 position) {
    Input::Press(position, currentFinger_);
    RunFrames(1);
}
void ScenarioPlayer::MoveTo(vec2 position) {
    Input::Move(position, currentFinger_);
    RunFrames(1);
}
void ScenarioPlayer::DragTo(vec2 from, vec2 to, int frameCount) {
    PressAt(from);
    for (int i = 1; i <= frameCount; ++i)
        MoveTo(from + (to - from) * (static_cast<float>(i) / static_cast<float>(frameCount)));
}
void ScenarioPlayer::Release() {
    Input::Release(currentFinger_);
    RunFrames(1);
}
void ScenarioPlayer::ReleaseAtPlace(const Words& words) {
    if (words.size() > 1) TouchPlace(words, &ScenarioPlayer::MoveTo);
    Release();
}
void ScenarioPlayer::PressBack(const Words&) {
    Input::PressBack();
    RunFrames(2);
}
void ScenarioPlayer::Tap(vec2 position) {
    PressAt(position);
    RunFrames(static_cast<int>(TAP_SECONDS / FRAME_SECONDS));
    Release();
}

bool ScenarioPlayer::Tap(const std::string& objectName) {
    vec2 position(0);
    if (!TryFindTouchPosition(objectName, position, /*isPress=*/true).empty()) return false;
    Tap(position);
    return true;
}

/// "drag FROM TO SECONDS" drags a finger. Each of the two places is an object, or X and Y.
void ScenarioPlayer::Drag(const Words& words) {
    std::size_t wordIndex = 1;  // of the next word to read
    const auto readPlace = [&](vec2& position, bool isPress) {
        if (IsNumber(WordAt(words, wordIndex)) && words.size() > wordIndex + 1 && IsNumber(words[wordIndex + 1])) {
            position = {ParseNumber(words, wordIndex), ParseNumber(words, wordIndex + 1)};
            wordIndex += 2;
            return true;
        }
        return FindTouchPosition(words[wordIndex++], position, isPress);
    };
    vec2 from, to;
    if (!readPlace(from, /*isPress=*/true) || !readPlace(to, /*isPress=*/false)) return;
    DragTo(from, to, std::max(1, static_cast<int>(ParseNumber(words, wordIndex) / FRAME_SECONDS)));
    Release();
}

/// "imitate ONE while OTHER MEMBER VALUE" does what a tutorial shows: records how one object moves while a member of
/// the other has the value, then drags the finger along the same path.
void ScenarioPlayer::ImitateMovement(const Words& words) {
    const auto isShown = [](const Object* object) { return object && object->ActiveWithParents(); };
    const auto isExampleRunning = [&] {
        return isShown(GameQuery::FindObject(WordAt(words, 1))) && isShown(GameQuery::FindObject(WordAt(words, 3))) &&
               GameQuery::MemberValue(words[3], WordAt(words, 4)) == WordAt(words, 5);
    };
    std::vector<vec2> recordedPath;
    bool hasSeenPause = false;  // a movement that has already begun is not recorded, because its start would be missing
    for (float waitedSeconds = 0; waitedSeconds < MAX_EXAMPLE_SECONDS && (recordedPath.empty() || isExampleRunning());
         waitedSeconds += FRAME_SECONDS) {
        if (!isExampleRunning())
            hasSeenPause = true;
        else if (hasSeenPause)
            recordedPath.push_back(GameQuery::ScreenCenter(*GameQuery::FindObject(words[1])));
        RunFrames(1);
    }
    if (recordedPath.empty()) return Fail("\"" + words[1] + "\" to show a movement", "none");
    PressAt(recordedPath.front());
    for (const vec2 position : recordedPath) MoveTo(position);
    Release();
}

/// "pinch X Y GAP GAP" changes the distance between two fingers around a position, from the first gap to the second.
void ScenarioPlayer::Pinch(const Words& words) {
    constexpr int PINCH_STEPS = 15;
    const vec2 center(ParseNumber(words, 1), ParseNumber(words, 2));
    const float startGap = ParseNumber(words, 3), endGap = ParseNumber(words, 4);
    for (int i = 0; i <= PINCH_STEPS; ++i) {
        Input::PinchTo(center, startGap + (endGap - startGap) * static_cast<float>(i) / PINCH_STEPS);
        RunFrames(1);
    }
    Input::EndPinch();
    RunFrames(1);
}

/// "random N" makes N random touches.
void ScenarioPlayer::TouchRandomly(const Words& words) {
    const int touchCount = static_cast<int>(ParseNumber(words, 1));
    const auto randomBelow = [this](int below) { return static_cast<float>(random_() % static_cast<unsigned>(below)); };
    for (int i = 0; i < touchCount; ++i) {
        const vec2 position{randomBelow(Screen::Width()), randomBelow(Screen::Height())};
        // Only one action in a hundred presses the back key. Otherwise most touches would land on the title screen.
        const int action = static_cast<int>(randomBelow(100));
        if (Alert::IsOpen() && action < 50) {
            const auto buttons = Alert::Unanswered().front().buttons;
            Alert::Press(buttons[static_cast<std::size_t>(randomBelow(static_cast<int>(buttons.size())))]);
        } else if (action == 0) {
            Input::PressBack();
        } else if (action == 1) {
            Device::InBackground(true);
            RunFrames(1);
            Device::InBackground(false);
        } else if (action < 15) {
            PressAt(position);
            for (int step = 0; step < 10; ++step)
                MoveTo(vec2(randomBelow(Screen::Width()), randomBelow(Screen::Height())));
            Input::Release();
        } else {
            Tap(position);
        }
        RunFrames(static_cast<int>(randomBelow(20)));
    }
    // An open alert would block all following touches.
    while (Alert::IsOpen()) {
        Alert::Press(Alert::Unanswered().front().buttons.back());
        RunFrames(1);
    }
}

/// "fight WHO [SECONDS]" lets an automatic player of this kind fight the battle, to its end or for some seconds.
void ScenarioPlayer::PlayBattle(const Words& words) {
    const bool hasTimeLimit = words.size() > 2;
    const float maxSeconds = hasTimeLimit ? ParseNumber(words, 2) : BattleBot::MAX_BATTLE_SECONDS;
    const BattleBot::Outcome outcome =
        BattleBot(*this, BattleBot::ParsePlayerType(WordAt(words, 1)), /*seed=*/1).Play(maxSeconds);
    if (!outcome.isOver && !hasTimeLimit) throw CommandError("the battle has not ended: " + outcome.notes.back());
}

// ---- output

void ScenarioPlayer::PrintValue(const Words& words) {
    const auto value = GameQuery::MemberValue(WordAt(words, 1), WordAt(words, 2));
    std::printf("%s %s: %s\n", words[1].c_str(), words[2].c_str(), value ? value->c_str() : "nothing of that name");
}

/// Prints the memory that each texture takes, the largest last.
void ScenarioPlayer::PrintTextureSizes(const Words&) {
    std::vector<Texture*> textures = Texture::All();
    std::ranges::sort(textures, {}, &Texture::SizeInBytes);
    std::size_t totalBytes = 0;
    for (const Texture* texture : textures) {
        std::printf("%6.1f MB %s\n", static_cast<double>(texture->SizeInBytes()) / MEGABYTE, texture->Name().c_str());
        totalBytes += texture->SizeInBytes();
    }
    std::printf("%6.1f MB in all\n", static_cast<double>(totalBytes) / MEGABYTE);
}

void ScenarioPlayer::PrintTree(const Words& words) {
    if (words.size() == 1) {
        for (const Object* root : Scene::Roots()) PrintObjectTree(*root, 0);
    } else if (const Object* object = GameQuery::FindObject(words[1])) {
        PrintObjectTree(*object, 0);
    } else {
        Fail("\"" + words[1] + "\"", "nothing of that name");
    }
}

void ScenarioPlayer::PrintObjectTree(const Object& object, int depth) const {
    std::printf("%*s%s%s", depth * 2, "", object.name.c_str(), object.Active() ? "" : " (off)");
    for (const Behaviour* behaviour : object.Behaviours())
        std::printf(" [%s%s]", behaviour->Table() ? behaviour->Table()->name.c_str() : "?",
                    behaviour->Enabled() ? "" : " off");
    std::printf("\n");
    for (const Object* child : object.Children()) PrintObjectTree(*child, depth + 1);
}

/// Adds the errors that were logged since the last call to `errors_`. The log keeps only its newest lines.
void ScenarioPlayer::CollectErrors() {
    const std::size_t newLineCount = std::min(Log::LinesWritten() - collectedLogLines_, Log::Lines().size());
    collectedLogLines_ = Log::LinesWritten();
    for (auto line = Log::Lines().end() - static_cast<std::ptrdiff_t>(newLineCount); line != Log::Lines().end(); ++line)
        if (line->level == Log::Level::Error)
            ++errors_.try_emplace(line->text, Error{currentLine_, 0}).first->second.count;
}

/// Reports each logged error as a failure, unless an "expect-log" line of the script expects the error.
void ScenarioPlayer::ReportErrors() {
    for (const auto& [text, error] : errors_) {
        const bool isExpected = std::any_of(script_.lines.begin(), script_.lines.end(), [&](const Script::Line& line) {
            return line.words.front() == "expect-log" && line.words.size() > 1 && text.find(line.words[1]) != text.npos;
        });
        if (isExpected) continue;
        currentLine_ = error.firstLine;
        Fail("no errors in the log", text + " (" + std::to_string(error.count) + " times)");
    }
}

/// Marks the current line as failed, and prints what was expected and what was found. `expected` may be empty.
void ScenarioPlayer::Fail(const std::string& expected, const std::string& found) {
    hasLineFailed_ = true;
    std::printf("%s: ", currentLine_->Location().c_str());
    if (!expected.empty()) std::printf("expected %s, found ", expected.c_str());
    std::printf("%s\n", found.c_str());
}
