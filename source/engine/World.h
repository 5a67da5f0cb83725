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

    /// One frame, in the order that everything relies on.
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
