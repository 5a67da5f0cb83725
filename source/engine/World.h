#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/data/DateTime.h"

class Behaviour;
class Object;

/// Everything that the game can learn about where it runs. Tests and scenarios set it, the program asks the system.
struct Surroundings {
    int screenWidth = 1366, screenHeight = 768;
    std::string platform = "Linux";  // a name of Device::Platform
    std::string language = "en";     // the code of the one that its user reads
    int memoryInMegabytes = 4096;
    bool debugBuild = false;
    bool online = false;
    DateTime calendar = {2026, 1, 1, 12, 0, 0, 0};
    std::filesystem::path content;  // baked content, read only
    std::filesystem::path saves;    // saved games and preferences; empty: kept in memory
    bool window = false;            // a real window with sound and a running calendar
};

/// The engine: a world with its clock. There is one at a time, and one in a process, because the game's statics live
/// as long as the process.
///
///     World world;
///     Object* door = Object::Create("Door");
///     door->Add<Door>();
///     world.Frame(0.5f);
class World {
public:
    explicit World(const Surroundings& surroundings = {});
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    /// One frame, in the order that everything relies on. Within a step the older goes first.
    ///
    ///  1. Time moves on; a long frame counts as a tenth of a second.
    ///  2. News from outside: background and back, answers of alerts and services, then touches and keys.
    ///  3. `OnStarted` of those who are new and on.
    ///  4. `OnFrame` of those who were on before this step.
    ///  5. Tweens and late calls.
    ///  6. Sequences whose wait is over.
    ///  7. Clips take their next frame, and tell its event.
    ///  8. Colliders that begin or cease to touch.
    ///  9. The picture.
    /// 10. Sequences that wait for the end of the frame.
    /// 11. What was destroyed goes.
    ///
    /// Nothing that begins to wait in a frame is over in that frame, but for a wait for its end.
    void Frame(float seconds = 1.0f / 60);
    void Frames(int count, float seconds = 1.0f / 60);
    /// Frames at 60 a second until so much time has gone by.
    void Run(float seconds);

    /// The world that lives now.
    static World& Current();
    const Surroundings& Around() const { return surroundings_; }
    /// The game asked to end.
    static void Quit();
    bool Ended() const { return ended_; }
    /// Puts the game away for good. False if it has something to say to that, such as that there is no room to save: it
    /// goes on then, until it is closed once more.
    bool Close();

private:
    static bool IsOlder(const Behaviour* a, const Behaviour* b);
    void StartNewcomers();
    void StepFrames();
    void Bury();
    /// Adds those that have to go and all that belongs to them, each once. False if there is nobody new.
    bool GatherDying(std::vector<Object*>& objects, std::vector<Behaviour*>& behaviours);

    Surroundings surroundings_;
    bool ended_ = false;
};
