#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/data/DateTime.h"

class Behaviour;
class Object;

/// What the engine knows about the machine that the game runs on. Tests and scenarios set these values; the program
/// reads them from the system.
struct HostEnvironment {
    int screenWidth = 1366, screenHeight = 768;
    std::string platform = "Linux";  // name of a Device::Platform
    std::string language = "en";     // code of the user's language
    int memoryInMegabytes = 4096;
    bool isDebugBuild = false;
    bool isOnline = false;
    DateTime startDateTime = {2026, 1, 1, 12, 0, 0, 0};  // the date and time when the World is created
    std::filesystem::path contentFolder;                 // baked content, read only
    std::filesystem::path saveFolder;  // saved games and preferences; if empty, they are kept in memory
    bool hasWindow = false;            // if true, a real window with sound opens, and the calendar follows the system
};

/// The engine: all objects of the game, and its clock. Only one World can exist at a time. The whole game can be
/// started only once in a process, because its static variables outlive the World.
///
///     World world;
///     Object* door = Object::Create("Door");
///     door->Add<Door>();
///     world.Frame(0.5f);
class World {
public:
    explicit World(const HostEnvironment& environment = {});
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    /// Runs one frame. The game relies on this order. Within a step, older items run before newer ones.
    ///
    ///  1. Time advances, by a tenth of a second at most.
    ///  2. Events from outside arrive: going to the background and back, answers of alerts and services, touches, keys.
    ///  3. `OnStarted` runs for new behaviours that are on.
    ///  4. `OnFrame` runs for behaviours that were on before this step.
    ///  5. Tweens advance, and delayed calls that are due are made.
    ///  6. Sequences whose wait is over continue.
    ///  7. Animation clips advance and fire their events.
    ///  8. Colliders that begin or cease to touch each other fire their events.
    ///  9. The frame is drawn.
    /// 10. Sequences that wait for the end of the frame continue.
    /// 11. Destroyed objects are deleted. Then the next scene is loaded, if there is one.
    ///
    /// No wait ends in the frame in which it began, except a wait for the end of that frame.
    void Frame(float seconds = 1.0f / 60);
    void Frames(int count, float seconds = 1.0f / 60);
    /// Runs frames of 1/60 second until this many seconds have passed. Pausing the game does not stop the count.
    void Run(float seconds);

    /// Returns the existing World. Throws if there is none.
    static World& Current();
    const HostEnvironment& Environment() const { return environment_; }
    /// Makes `HasEnded` return true. The game calls this to quit.
    static void Quit();
    bool HasEnded() const { return hasEnded_; }
    /// Tells the game that it is being closed, so that it saves. Returns false if an alert has appeared, for example
    /// because the disk is full. The game then goes on until it is closed again.
    bool TryClose();

private:
    static bool IsOlder(const Behaviour* a, const Behaviour* b);
    void CallOnStarted();
    void CallOnFrame();
    void DeleteDestroyed();
    /// Adds all destroyed objects and behaviours, with everything below them, to the lists. Returns false if there were
    /// no new ones.
    bool CollectDestroyed(std::vector<Object*>& objects, std::vector<Behaviour*>& behaviours);

    HostEnvironment environment_;
    bool hasEnded_ = false;
};
